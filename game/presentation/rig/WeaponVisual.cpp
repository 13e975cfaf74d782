/*
 * Sorts, shows, drops and lights up a held weapon, which can have up to four sprite layers of its
 * own and two nested weapons as its back and front. Sorting, alpha and colliders are applied to
 * the layers first and then passed down to the sides. Throwing adds a physics body and starts a
 * routine that finally switches the physics off again. A glow is made on first use, kept for
 * later, and takes its source and depth from the main sprite, so it should be enabled after
 * sorting.
 */
#include "game/presentation/rig/WeaponVisual.h"

#include "engine/draw/ParticleSystem.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/PolygonCollider.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Template.h"
#include "game/core/Services.h"
#include "game/items/DamageType.h"
#include "game/items/ItemRepository.h"

#include <algorithm>

REFLECT_ENUM(Rig::WeaponVisualSorting, BehindHand, InHand, AboveHand, AboveHelmet)
REFLECT(Rig::WeaponVisualSpriteRendererSorting)
    FIELD(_renderer)
    FIELD(_sorting)
    FIELD(_sortingOffset)
END
REFLECT(Rig::WeaponVisualParticleSystemSorting)
    FIELD(_particleSystem)
    FIELD(_sorting)
    FIELD(_sortingOffset)
END
REFLECT(Rig::WeaponVisual, Engine::Component)
    FIELD(_behindHand)
    FIELD(_inHand)
    FIELD(_aboveHand)
    FIELD(_aboveHelmet)
    FIELD(_customSpriteSorting)
    FIELD(_customParticleSystemSorting)
    FIELD(_backFacing)
    FIELD(_frontFacing)
END

namespace Rig {

using Engine::ParticleSystem, Engine::Ref, Engine::SpriteRenderer;

void WeaponVisual::OnBuilt() {
    Component::OnBuilt();
    // A weapon with sides keeps _inHand empty, since its sides bring their own layers. Custom
    // sorting entries don't count here: with nothing but those, the renderer beside it still
    // becomes the layer in the hand.
    if (Layers().empty() && Sides().empty()) _inHand = Get<SpriteRenderer>();
}

std::vector<Ref<SpriteRenderer>> WeaponVisual::Layers() const {
    std::vector<Ref<SpriteRenderer>> layers;
    for (const auto& layer : {_behindHand, _inHand, _aboveHand, _aboveHelmet})
        if (layer) layers.push_back(layer);
    return layers;
}
std::vector<Ref<WeaponVisual>> WeaponVisual::Sides() const {
    std::vector<Ref<WeaponVisual>> sides;
    for (const auto& side : {_backFacing, _frontFacing})
        if (side) sides.push_back(side);
    return sides;
}

// --- how it is seen ---

void WeaponVisual::SetupSorting(int behindHand, int inHand, int aboveHand, int aboveHelmet) {
    const auto orderOf = [&](WeaponVisualSorting sorting, const Engine::Renderer& renderer) {
        switch (sorting) {
            case WeaponVisualSorting::BehindHand: return behindHand;
            case WeaponVisualSorting::InHand: return inHand;
            case WeaponVisualSorting::AboveHand: return aboveHand;
            case WeaponVisualSorting::AboveHelmet: return aboveHelmet;
        }
        return renderer.SortingOrder();
    };
    if (_behindHand) _behindHand->SetSortingOrder(behindHand);
    if (_inHand) _inHand->SetSortingOrder(inHand);
    if (_aboveHand) _aboveHand->SetSortingOrder(aboveHand);
    if (_aboveHelmet) _aboveHelmet->SetSortingOrder(aboveHelmet);
    // Comes after the plain layers, so an entry for a renderer that is also a layer has the last
    // word. With inHand at 20, an InHand entry with offset 3 ends at 23.
    for (const auto& [renderer, sorting, offset] : _customSpriteSorting)
        if (renderer) renderer->SetSortingOrder(orderOf(sorting, *renderer) + offset);
    for (const auto& [particles, sorting, offset] : _customParticleSystemSorting) {
        if (!particles) continue;
        // One entry covers a whole effect: all the systems found from its owner down get the same
        // order.
        for (const auto& system : particles->Owner().FindAllBelow<ParticleSystem>(true))
            system->SetSortingOrder(orderOf(sorting, *system) + offset);
    }
    for (const auto& side : Sides()) side->SetupSorting(behindHand, inHand, aboveHand, aboveHelmet);
    SwapToBackFacing();
}

// Switches whole objects, so exactly one of the two is active afterwards.
void WeaponVisual::ShowSide(bool isBack) {
    if (!_backFacing || !_frontFacing) return;
    _backFacing->Owner().SetActive(isBack);
    _frontFacing->Owner().SetActive(!isBack);
}

void WeaponVisual::SetAlpha(float alpha) {
    for (const auto& layer : Layers()) layer->SetAlpha(alpha);
    for (const auto& side : Sides()) side->SetAlpha(alpha);
}

// Equal widths keep the one found first: of 1, 3 and 3 the second wins. Null when there is no
// sprite at all, so callers have to test the result.
Ref<SpriteRenderer> WeaponVisual::GetMainSpriteRenderer() const {
    if (const auto own = Get<SpriteRenderer>()) return own;
    Ref<SpriteRenderer> widest;
    for (const auto& renderer : Owner().FindAllBelow<SpriteRenderer>(true))
        if (!widest || renderer->Bounds().Width > widest->Bounds().Width) widest = renderer;
    return widest;
}

// --- thrown away ---

void WeaponVisual::SetPhysicsEnabled(bool enabled, float mass, float secondsUntilClear) {
    // Mass is read only here, when the body is made; a later call with another mass changes
    // nothing. Disabling a weapon that never had a body doesn't give it one.
    if (!_rigidbody2D && enabled) {
        _rigidbody2D = Owner().Add<Engine::Body>();
        _rigidbody2D->SetMass(mass);
        _rigidbody2D->SetInterpolated(true);
    }
    if (_rigidbody2D) _rigidbody2D->SetSimulated(enabled);
    // Has to come before the routine, because Fall gathers its colliders at the start and must
    // find those that are added here.
    SetCollidersEnabled(enabled);
    if (enabled && Owner().IsActiveInHierarchy()) StartRoutine(Fall(secondsUntilClear));  // a sheathed one stays out of sight
}

Engine::Routine WeaponVisual::Fall(float secondsUntilClear) {
    constexpr float LongestFall = 2;
    const auto colliders = Owner().FindAllBelow<Engine::Collider>(true);
    // While every layer is excluded, the weapon can leave the hand without bumping into its
    // holder. The empty overrides after the wait undo this.
    for (const auto& collider : colliders) collider->SetLayerOverrides({.Exclude = Engine::LayerMask::Everything()});
    co_await Engine::Seconds(secondsUntilClear);
    // Tested again, since a collider may have gone during the wait.
    for (const auto& collider : colliders)
        if (collider) collider->SetLayerOverrides({});
    // The wait counts towards the limit: with 0.2 seconds until clear, the fall is watched for
    // about 1.8 more. It ends sooner once the velocity is exactly zero, which may be on the first
    // look.
    for (float passed = secondsUntilClear; passed < LongestFall && _rigidbody2D->Velocity() != Engine::Vector2();
        passed += Engine::Time::Delta())
        co_await Engine::NextFrame();
    // The mass only fills the parameter, as nothing reads it when disabling. No new routine starts
    // from here, so the fall ends with this call.
    SetPhysicsEnabled(false, _rigidbody2D->Mass());
}

// From end to end, and so narrow that an axe lies down instead of standing on its head.
static std::vector<Engine::Vector2> ShapeToFallWith(const SpriteRenderer& picture) {
    const auto outline = picture.Outline();
    if (outline.empty()) return {};
    // Makes a thin diamond from the lowest and the highest point. From (0, 0) to (0, 4) the middle
    // is (0, 2) and the side 0.2, which gives (0, 0), (0.2, 2), (0, 4) and (-0.2, 2): a tenth as
    // wide as it is high.
    const auto [low, high] = std::minmax_element(outline.begin(), outline.end(), [](auto a, auto b) { return a.Y < b.Y; });
    const Engine::Vector2 middle = (*low + *high) * 0.5f, side{0.05f * (high->Y - low->Y), 0};
    return {*low, middle + side, *high, middle - side};
}

// A layer that already has a collider, of whatever kind, keeps its shape and is merely switched. A
// missing one is made only when enabling, so the outline is worked out once for each layer.
void WeaponVisual::SetCollidersEnabled(bool enabled) {
    for (const auto& layer : Layers()) {
        const auto collider = layer->Get<Engine::Collider>();
        if (collider) collider->SetEnabled(enabled);
        else if (enabled) layer->Owner().Add<Engine::PolygonCollider>()->SetPoints(ShapeToFallWith(*layer));
    }
    for (const auto& side : Sides()) side->SetCollidersEnabled(enabled);
}

// --- glowing ---

Ref<ParticleSystem> WeaponVisual::MakeParticles(const Engine::Asset<Engine::Template>& original) const {
    // Null when there is no original to copy; both callers go on only with a real system.
    return original ? Engine::Instantiate(original, &Owner())->Get<ParticleSystem>() : nullptr;
}

void WeaponVisual::PlayParticles(ParticleSystem& particles) const {
    const auto main = GetMainSpriteRenderer();
    if (!main) return;
    particles.SetSource(main);
    // One below the main sprite puts the glow behind it: 19 for a sprite at 20. The number is
    // taken at this moment, so after sorting anew the glow has to be enabled again to follow.
    particles.SetSortingOrder(main->SortingOrder() - 1);
    particles.Play();
    // StopParticles takes back both this and the prewarming, so that a glow that was ended doesn't
    // start again by itself.
    particles.SetPlaysOnAwake(true);
    particles.SetPrewarmed(true);
}

void WeaponVisual::StopParticles(const Ref<ParticleSystem>& particles) {
    if (!particles) return;
    particles->StopEmitting();
    particles->SetPlaysOnAwake(false);
    particles->SetPrewarmed(false);
}

// Damage of other kinds gets the clear colour; the system is still made and played.
static Engine::Color ResonanceColor(DamageType damageType) {
    constexpr float Alpha = 0.1f;
    switch (damageType) {
        case DamageType::Arcane: return {90 / 255.0f, 177 / 255.0f, 205 / 255.0f, Alpha};
        case DamageType::Dark: return {176 / 255.0f, 90 / 255.0f, 205 / 255.0f, Alpha};
        case DamageType::Holy: return {205 / 255.0f, 199 / 255.0f, 90 / 255.0f, Alpha};
        default: return Engine::Color::Clear;
    }
}

void WeaponVisual::EnableAbyssalResonanceParticles(DamageType damageType) {
    // A reference to the member, so what is made below stays for the next time. If making it
    // fails, the member stays empty and the next call tries again.
    auto& particles = _abyssalResonanceParticleSystem;
    if (!particles) particles = MakeParticles(::Services::Instance->ItemRepository()->AbyssalResonanceWeaponParticles());
    if (!particles) return;
    // Set on each call, not only the first, so one system serves a weapon whose damage type
    // changes.
    particles->SetStartColor(ResonanceColor(damageType));
    PlayParticles(*particles);
}

void WeaponVisual::EnablePrismaticPotionParticles() {
    auto& particles = _prismaticPotionParticleSystem;
    if (!particles) particles = MakeParticles(::Services::Instance->ItemRepository()->PrismaticPotionParticles());
    if (particles) PlayParticles(*particles);
}

}
