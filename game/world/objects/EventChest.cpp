/*
 * Shows a chest of an event, offers to open it and tells its owner by number when that happens.
 * Setup must come before Open, because it supplies the callback that Open calls. _hasBeenOpened
 * decides which root is shown and whether the offer stands, so each change to it is followed by
 * UpdateState.
 */
#include "game/world/objects/EventChest.h"

#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "game/util/FloatExtensions.h"
#include "game/world/map/GenericMapMarker.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/OfferedAction.h"

REFLECT(World::EventChest, Engine::Component)
    FIELD(_closedRoot)
    FIELD(_openedRoot)
    FIELD(_interactionTrigger)
    FIELD(_interactionText)
    FIELD(_marker)
    FIELD(_maxMarkerDistance)
    FIELD(_openRewardSound)
    FIELD(_openEnemySound)
END

namespace World {

void EventChest::OnCreated() {
    Component::OnCreated();
    _interactableAction = Engine::MakeShared<OfferedAction>(
        _interactionTrigger, _interactionText, Engine::Callback<void()>{this, &EventChest::Open}, [this] { return !_hasBeenOpened; });
    // Collected once, so renderers added later don't fade with the rest.
    _spriteRenderers = Owner().FindAllBelow<Engine::SpriteRenderer>(true);
}
void EventChest::OnEnabled() {
    Component::OnEnabled();
    _interactableAction->Start();
}
void EventChest::OnDisabled() {
    _interactableAction->Stop();
    Component::OnDisabled();
}

void EventChest::Setup(int index, bool hasBeenOpened, OnOpened onOpened) {
    _index = index;
    _hasBeenOpened = hasBeenOpened;
    _onOpened = std::move(onOpened);
    UpdateState();
    if (!_marker) return;
    // With a drawn distance of 35 and the direction (0, 1), the marker lies 35 further along Y
    // than the chest. Both draws use Engine::Random, so the random state that the caller has set
    // settles them.
    const Engine::Vector2 direction = Engine::Random::OnUnitCircle();
    const Engine::Vector2 place = Engine::Vector2(Owner().Position()) + direction * Engine::Random::Range(0.0f, _maxMarkerDistance);
    _marker->Target()->SetPosition({place.X, place.Y, 0});
}

void EventChest::Open() {
    // Set before the callback runs, so a second call reports nothing.
    if (std::exchange(_hasBeenOpened, true)) return;
    _onOpened(_index);
    _interactableAction->Refresh();
    UpdateState();
}

void EventChest::UpdateState() {
    // Both roots must be assigned, as neither is checked.
    _closedRoot->SetActive(!_hasBeenOpened);
    _openedRoot->SetActive(_hasBeenOpened);
}

void EventChest::PlayOpenSound(bool isReward) {
    if (const auto& sound = isReward ? _openRewardSound : _openEnemySound) Engine::Sound::PlayAt(sound, Owner().Position());
}

void EventChest::DOFade(float alpha, float duration) {
    const bool takesTime = ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(duration, 0);
    for (const auto& picture : _spriteRenderers) {
        // A renderer destroyed since OnCreated leaves an empty reference behind.
        if (!picture) continue;
        if (takesTime) Engine::FadeTo(*picture, alpha, duration);
        else picture->SetAlpha(alpha);
    }
}

}
