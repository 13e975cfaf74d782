/*
 * Chooses the sound of a pooled step, plays it when the step is switched on, and lets its print
 * fade before the step goes back to the pool.
 */
#include "game/presentation/Footstep.h"

#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/sound/SoundEvent.h"
#include "game/character/Player.h"
#include "game/presentation/CameraController.h"

REFLECT(Character::Footstep, Util::Pooling::PooledObject)
    FIELD(_npcSoundEvent)
    FIELD(_playerSoundEvent)
    FIELD(_imprint)
    FIELD(_fadeOutTime)
END

namespace Character {

Footstep::Footstep() {
    _returnToPoolOnDisable = false;
    _returnToPoolInSeconds = 5;
}

void Footstep::SetCharacter(const Engine::Ref<Character>& character) {
    const auto cameras = ::CameraStuff::CameraController::Instance;
    // Even the player gets his own sound only while the camera follows him; without a character or
    // a camera it is the others' sound.
    const bool isFollowed = character && cameras && cameras->Follow() == character->GetLookAtTransform();
    _currentSoundEvent = isFollowed && character == Player::Current() ? _playerSoundEvent : _npcSoundEvent;
}

void Footstep::OnEnabled() {
    // A reused print has faded to 0, so its alpha is read just once: 0.6 stays 0.6.
    if (_imprint && _imprintDefaultAlpha < 0) _imprintDefaultAlpha = _imprint->Alpha();
    if (_imprint) _imprint->SetAlpha(_imprintDefaultAlpha);
    if (_currentSoundEvent) Engine::Sound::PlayAt(_currentSoundEvent, &Owner());
    PooledObject::OnEnabled();
}

Engine::Routine Footstep::ReturnInSecondsRoutine(float seconds) {
    co_await Engine::Seconds(static_cast<double>(seconds));
    if (Lives() && _imprint) co_await Engine::FadeTo(*_imprint, 0, _fadeOutTime);
    if (Lives()) Return();
}

}
