/*
 * Darkens the world around a fight and brings it back. HideFlags choose the means: an environment
 * camera that dims the surroundings while the excluded characters are on a layer of their own, or
 * the fading of single puppets. FadeOutEnvironment first sorts the characters into lists, then
 * clears the stage of what stands in front of or behind the fighters, and only then dims.
 * FadeInEnvironment undoes this from the same lists, so it relies on them being kept in between.
 * Interrupt and Resume lift the darkness for a while and restore it, guided by _isDark.
 */
#include "game/battles/BattleEnvironmentController.h"

#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/routine/Tween.h"
#include "engine/scene/Layers.h"
#include "game/battles/BattlePositionController.h"
#include "game/presentation/EnvironmentCameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/environment/DecorationGridStreamer.h"
#include "game/world/environment/FadeableBuilding.h"

#include <algorithm>

REFLECT_ENUM(Battles::BattleEnvironmentHideFlags, None, Environment, CharacterPuppets, All)

REFLECT(Battles::BattleEnvironmentController, Engine::Component)
    FIELD(_environmentCameraController)
    FIELD(_targetEnvironmentAlpha)
END

namespace Battles {

using enum BattleEnvironmentHideFlags;

// Compares bits, so a value that combines several flags answers yes to each of them.
bool BattleEnvironmentController::Hides(BattleEnvironmentHideFlags flag) const {
    return (static_cast<int>(HideFlags) & static_cast<int>(flag)) != 0;
}

void BattleEnvironmentController::FindThingsToHide(std::vector<Fighter> exclusions) {
    _charactersToExcludeFromEnvironmentHiding = std::move(exclusions);
    _charactersToFadeManually.clear();
    auto& excluded = _charactersToExcludeFromEnvironmentHiding;
    const auto npcs = ::Character::NPCManager::Instance;
    // With All the exclusions stay as given and nobody needs fading by hand. The manual list was
    // emptied above, so nothing is left of an earlier fight.
    if (HideFlags == All || !npcs) return;
    for (const auto& npc : npcs->AllNpcs()) {
        const bool isVisible = npc && npc->PuppetController() && npc->PuppetController()->IsVisible();
        if (!isVisible || std::ranges::find(excluded, Fighter(npc)) != excluded.end()) continue;
        // When only the environment is to be hidden, every other visible character joins the
        // exclusions and so stays bright. When only puppets are to be hidden, they go on the
        // manual list instead.
        if (HideFlags == Environment) excluded.push_back(npc);
        if (HideFlags == CharacterPuppets) _charactersToFadeManually.push_back(npc);
    }
}

void BattleEnvironmentController::FadeOutEnvironment(float duration, std::vector<Fighter> exclusions) {
    _isDark = true;
    FindThingsToHide(std::move(exclusions));
    // Has to follow FindThingsToHide, since ClearBystanders reads the exclusions it has just
    // filled.
    ClearStage(duration);
    if (Hides(Environment) && _environmentCameraController) {
        MoveToLayer("Battle");
        _environmentCameraController->Owner().SetActive(true);
        _environmentCameraController->Fade(_targetEnvironmentAlpha, duration);
    } else if (Hides(CharacterPuppets)) {
        FadeByHand(0, duration);
    }
}

void BattleEnvironmentController::FadeInEnvironment(float duration) {
    _isDark = false;
    RestoreStage(duration);
    // The camera and the layer are given up only when the fade is complete; doing it now would
    // make the surroundings jump to full brightness. HideFlags are read afresh here, so they must
    // be the same as when it went dark.
    if (Hides(Environment) && _environmentCameraController)
        _environmentCameraController->Fade(1, duration).OnComplete({this, &BattleEnvironmentController::OnEnvironmentIsBright});
    else if (Hides(CharacterPuppets)) FadeByHand(1, duration);
}

void BattleEnvironmentController::Interrupt() {
    // Noted before FadeInEnvironment clears _isDark, as Resume has no other way to know that it
    // was dark.
    _isInterrupted = _isDark;
    if (_isDark) FadeInEnvironment(0);
}

void BattleEnvironmentController::Resume() {
    // The flag is cleared as it is read, so a second Resume does nothing.
    if (!std::exchange(_isInterrupted, false)) return;
    // The parameter is taken by value, so the stored list is copied before FindThingsToHide
    // overwrites it.
    FadeOutEnvironment(0, _charactersToExcludeFromEnvironmentHiding);
    StartRoutine(ClearStageOnceItIsBack());
}

// Houses and people near the fight were put away while the camera was elsewhere, and return one after another.
Engine::Routine BattleEnvironmentController::ClearStageOnceItIsBack() {
    RestoreStage(0);
    co_await Engine::Frames(3);  // until the camera is back, and what it sees is wanted again
    co_await Engine::Until([] { return !::World::DecorationGridStreamer::IsBusy(); });
    // Asked again, because the fight may have ended during the wait.
    if (_isDark) ClearStage(0.3f);
}

// --- the stage ---

// What stands further up is behind him, as it should be.
static bool IsInTheWayOf(Engine::Vector2 feet, const Engine::SpriteRenderer& thing) {
    // With feet at (2, 1) the body covers 1.55 to 2.45 across and 1 to 2.5 up. A trunk at height
    // 1.4 whose picture overlaps that is in the way; one at 1.6 is above the limit of 1.5 and
    // counts as behind. Pictures that merely touch the edge do not count.
    if (thing.GetSortingLayer() != Engine::SortingLayer::Default || thing.Owner().Position().Y > feet.Y + 0.5f) return false;
    const Engine::Rect body{feet.X - 0.45f, feet.Y, 0.9f, 1.5f}, picture = thing.Bounds();
    return picture.X < body.Right() && picture.Right() > body.X && picture.Y < body.Top() && picture.Top() > body.Y;
}

static constexpr float Rest = 0.12f;  // of what was in the way

// Nobody fights inside a statue or a trunk, and nobody's legs stand between the bars of the fight.
void BattleEnvironmentController::ClearStage(float duration) {
    const auto stage = Get<BattlePositionController>();
    if (!stage || !stage->PlayerAnchor() || !stage->OpponentAnchor()) return;
    // Puts back what an earlier call dimmed, so that the alpha noted below is the true one.
    // Otherwise a full picture would be noted as 0.12 and dimmed again to 0.0144.
    RestoreStage(0);
    const Engine::Vector2 left = stage->PlayerAnchor()->Position(), right = stage->OpponentAnchor()->Position();
    for (const auto& thing : Engine::FindAll<Engine::SpriteRenderer>()) {
        if (!IsInTheWayOf(left, *thing) && !IsInTheWayOf(right, *thing)) continue;
        // Sprites of characters are left out; ClearBystanders deals with those as whole puppets.
        if (thing->Owner().FindAbove<::Character::PuppetController>()) continue;
        if (const auto building = thing->Owner().FindAbove<::World::FadeableBuilding>()) {
            building->Thin(Rest, duration);
            _clearedBuildings.push_back(building);
        } else {
            _clearedThings.push_back({thing, thing->Alpha()});
            // Scaled from its own alpha: a shadow at 0.5 goes to 0.06, and RestoreStage returns it
            // to 0.5, not to 1.
            Engine::FadeTo(*thing, thing->Alpha() * Rest, duration);
        }
    }
    // Measured from the higher of the two fighters: with feet at 1 and 1.5, bystanders from 2.7
    // upwards are dimmed.
    ClearBystanders(std::max(left.Y, right.Y) + 1.2f, duration);
}

// Those above this height reach behind the bars. An enemy may yet take part.
void BattleEnvironmentController::ClearBystanders(float height, float duration) {
    const auto npcs = ::Character::NPCManager::Instance;
    if (!npcs) return;
    for (const auto& npc : npcs->AllNpcs()) {
        const auto puppet = npc ? npc->PuppetController() : nullptr;
        const auto& excluded = _charactersToExcludeFromEnvironmentHiding;
        const bool mayFight = Engine::RefCast<::Character::Enemy>(npc) || std::ranges::find(excluded, Fighter(npc)) != excluded.end();
        if (mayFight || !puppet || !puppet->IsVisible() || npc->Owner().Position().Y < height) continue;
        puppet->Fade(Rest, duration, Engine::Ease::InOutQuad, true);
        _clearedBystanders.push_back(npc);
    }
}

void BattleEnvironmentController::RestoreStage(float duration) {
    // Each list is emptied as it is taken, so a second call finds nothing to do. Entries are
    // tested because they may have vanished since they were noted.
    for (const Thing& thing : std::exchange(_clearedThings, {}))
        if (thing.Picture) Engine::FadeTo(*thing.Picture, thing.Alpha, duration);
    for (const auto& building : std::exchange(_clearedBuildings, {}))
        if (building) building->Thin(1, duration);
    for (const Fighter& bystander : std::exchange(_clearedBystanders, {}))
        if (bystander && bystander->PuppetController()) bystander->PuppetController()->Fade(1, duration, Engine::Ease::InOutQuad, true);
}

void BattleEnvironmentController::OnEnvironmentIsBright() {
    MoveToLayer("Character");
    _environmentCameraController->Owner().SetActive(false);
}

void BattleEnvironmentController::FadeByHand(float alpha, float duration) const {
    for (const Fighter& character : _charactersToFadeManually)
        if (character && character->PuppetController()) character->PuppetController()->Fade(alpha, duration, Engine::Ease::InOutQuad, true);
}

void BattleEnvironmentController::MoveToLayer(const char* layer) const {
    const int number = Engine::Layers::Find(layer);
    for (const Fighter& character : _charactersToExcludeFromEnvironmentHiding)
        if (number >= 0 && character && character->PuppetController())
            character->PuppetController()->Owner().SetLayerWithDescendants(number);
}

}
