/*
 * Brings a rig into its male or female state. GenderMainSwitch collects the switches below it and
 * passes each call on, and every kind of switch then changes one thing: an object, a position, a
 * texture or a picture. All but the picture change within the call; that one is requested and set
 * when it arrives.
 */
#include "game/presentation/rig/GenderSwitches.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"

REFLECT(GenderSwitch, Engine::Component)
    OPERATION(ApplyMaleSpecific)
    OPERATION(ApplyFemaleSpecific)
    OPERATION(SetMaleSpecific)
    OPERATION(SetFemaleSpecific)
END
REFLECT(GenderMainSwitch, GenderSwitch)
END
REFLECT(GenderChild, GenderSwitch)
    FIELD(maleChild)
    FIELD(femaleChild)
END
REFLECT(GenderJoint, GenderSwitch)
    FIELD(localMalePosition)
    FIELD(localFemalePosition)
END
REFLECT(GenderTexture, GenderSwitch)
    FIELD(maleTexture)
    FIELD(femaleTexture)
    FIELD(_renderer)
END
REFLECT(GenderAddressableSprite, GenderSwitch)
    FIELD(maleSprite)
    FIELD(femaleSprite)
    FIELD(_spriteRenderer)
END

const std::vector<Engine::Ref<GenderSwitch>>& GenderMainSwitch::Switches() {
    // An empty list means "not searched yet", so a rig without switches is searched each time.
    // Switches added after a successful search aren't found.
    if (!_switches.empty()) return _switches;
    _switches = Owner().FindAllBelow<GenderSwitch>(true);
    // The main switch is a GenderSwitch too: in its own list it would call itself without end.
    std::erase(_switches, Engine::Ref<GenderSwitch>(this));
    return _switches;
}

void GenderMainSwitch::ApplyMaleSpecific() {
    for (const auto& each : Switches()) each->ApplyMaleSpecific();
}
void GenderMainSwitch::ApplyFemaleSpecific() {
    for (const auto& each : Switches()) each->ApplyFemaleSpecific();
}
void GenderMainSwitch::CleanUp() {
    for (const auto& each : Switches()) each->CleanUp();
}

// Either may be missing, for an object that has no counterpart.
void GenderChild::Show(const Engine::Ref<Engine::Object>& shown, const Engine::Ref<Engine::Object>& hidden) {
    if (shown) shown->SetActive(true);
    if (hidden) hidden->SetActive(false);
}

// --- textures ---

Engine::Ref<Engine::Renderer> GenderTexture::Renderer() {
    if (!_renderer) _renderer = Get<Engine::Renderer>();
    return _renderer;
}
// Written to the renderer's own material, so that others that share the original keep their
// texture. The Set operations read the shared one.
void GenderTexture::ApplyTexture(const Engine::Asset<Engine::Texture>& texture) { Renderer()->OwnMaterial().SetMainTexture(texture); }
void GenderTexture::SetMaleSpecific() { maleTexture = Renderer()->SharedMaterial()->MainTexture(); }
void GenderTexture::SetFemaleSpecific() { femaleTexture = Renderer()->SharedMaterial()->MainTexture(); }

// --- pictures ---

Engine::Ref<Engine::SpriteRenderer> GenderAddressableSprite::SpriteRenderer() {
    if (!_spriteRenderer) _spriteRenderer = Get<Engine::SpriteRenderer>();
    return _spriteRenderer;
}

void GenderAddressableSprite::OnStarted() {
    GenderSwitch::OnStarted();
    // If a state was applied before the start, _shown is already set and that choice stands.
    if (!_shown.IsValid()) LoadSprite(maleSprite.IsValid() ? maleSprite : femaleSprite);
}

void GenderAddressableSprite::OnDestroyed() {
    CleanUp();
    GenderSwitch::OnDestroyed();
}

void GenderAddressableSprite::LoadSprite(const Engine::AssetReference& reference) {
    // An invalid reference leaves the present picture, and one already asked for isn't requested
    // twice.
    if (!reference.IsValid() || reference == _shown) return;
    // Set on request, not on arrival: after a failed load the same reference is tried again only
    // after CleanUp or another picture.
    _shown = reference;
    _currentHandle.Request(reference.RuntimeKey(), {this, &GenderAddressableSprite::ApplySprite});
}

// What can't be loaded leaves what is there.
void GenderAddressableSprite::ApplySprite(Engine::Asset<Engine::Sprite> sprite) {
    if (sprite && SpriteRenderer()) SpriteRenderer()->SetPicture(std::move(sprite));
}

// Forgetting _shown matters as much as releasing the handle: otherwise LoadSprite would take the
// same picture for present and leave the renderer empty.
void GenderAddressableSprite::CleanUp() {
    _currentHandle.Release();
    _shown = {};
    if (SpriteRenderer()) SpriteRenderer()->SetPicture(nullptr);
}
