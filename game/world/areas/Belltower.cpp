/*
 * Plays the scene of a ringing bell and gives the player its buff. RingBell asks first if another
 * buff would be lost, then starts RingToTheEnd, which runs Ring and afterwards calls EndScene,
 * even when Ring throws. Ring takes its pace from the animation: the handler passes the animator's
 * events up to the tower, and WaitForSwing waits for them. OnDisabled calls EndScene too, so each
 * of its steps has to bear being run when there is nothing left to undo.
 */
#include "game/world/areas/Belltower.h"

#include "engine/animate/Animator.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/RendererTweens.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonSeeds.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/world/areas/BelltowerBuff.h"

REFLECT(World::Belltower, Engine::Component)
    FIELD(_animator)
    FIELD(_afterImageAnimator)
    FIELD(_afterImageDelay)
    FIELD(_lookAtTransform)
    FIELD(_lightRay)
    FIELD(_lightParticles)
    FIELD(_buff)
    OPERATION(RingBell)
    OPERATION(AdvanceRingBellRoutine)
END
REFLECT(World::BelltowerAnimatorEventsHandler, Engine::Component)
    OPERATION(Advance)
END

namespace World {

using ::Character::Player;
using CameraStuff::CameraController, CameraStuff::CameraPresetID;

Belltower::Belltower() : _buff(BelltowerBuff::None) {}

void BelltowerAnimatorEventsHandler::Advance() {
    // The handler may sit on an object below the tower, so the tower is looked for upwards.
    const auto tower = Owner().FindAbove<Belltower>();
    if (tower && IsActiveAndEnabled()) tower->AdvanceRingBellRoutine();
}

// --- who rings it ---

void Belltower::SetIsRinging(bool isRinging) {
    _isRinging = isRinging;
    ::Core::Signals::Signals::Get<::Core::Signals::OnBelltowerRingingChanged>().Dispatch(this);
}

void Belltower::RingBell() {
    if (_isRinging) return;
    // The draw has to come before the comparison below, which needs the buff that this ring will
    // give.
    if (Dungeons::DungeonManager::IsInDungeon()) DrawBuff();
    const BelltowerBuff current = Player::Current()->BelltowerBuff;
    // With no buff, or the same one, he has nothing to lose and isn't asked.
    if (current == BelltowerBuff::None || current == _buff) {
        StartRoutine(RingToTheEnd());
        return;
    }
    using ::Localization::LocalizationHelper;
    ::UIManager::Current()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("Belltower/ConfirmRing"),
        {this,
            [this](bool confirmed) {
                if (confirmed) StartRoutine(RingToTheEnd());
            }},
        LocalizationHelper::GetLocalizedString("Belltower/Ring"), ::UI::ConfirmPopup::CancelLocalizedString().Get());
}

// One that he doesn't have; the same for the same depth of a run.
void Belltower::DrawBuff() {
    const auto run = Dungeons::DungeonManager::Instance;
    std::vector<BelltowerBuff> candidates;
    // Starts at 1 to leave out None.
    for (int buff = 1; buff <= static_cast<int>(BelltowerBuff::CritChance); ++buff)
        if (static_cast<BelltowerBuff>(buff) != Player::Current()->BelltowerBuff) candidates.push_back(static_cast<BelltowerBuff>(buff));
    // The seed holds for this scope alone. As the buff he has is not among the candidates, the
    // same seed can lead to another result when he comes with another buff.
    const ::Util::RandomStateScope random(run->GetSeedForDepth(run->CurrentDungeonDepth(), ::World::Dungeons::DungeonSeeds::Bells));
    _buff = candidates[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(candidates.size())))];
}

// --- the scene ---

void Belltower::TakeScreen() {
    _input.Block();
    _hud.Hide();
    if (const auto camera = CameraController::Instance) {
        _hasCamera = true;
        // Remembered before the glide changes it, for GiveCameraBack.
        _cameraTarget = camera->Follow();
        camera->DOFollow(_lookAtTransform, 1);
        // A smaller size shows less of the world, so this moves in closer.
        camera->DOOrthographicSize(camera->GetOrthographicSize() - 1, 1);
    }
}

void Belltower::GiveCameraBack() {
    const auto camera = CameraController::Instance;
    // The flag is cleared on the first call. Ring gives the camera back by itself, and the call
    // from EndScene then does nothing, instead of starting the glide again.
    if (!std::exchange(_hasCamera, false) || !camera) return;
    camera->DOFollow(_cameraTarget, 1);
    // Goes to the preset's size and doesn't add the 1 back, so a zoom that was broken off halfway
    // leaves no difference behind.
    camera->DOOrthographicSize(camera->GetCameraPreset(CameraPresetID::Main).OrthographicSize(), 1);
}

// Also of one that is broken off: the player has his screen and his camera again.
void Belltower::EndScene() {
    GiveCameraBack();
    _input.Release();
    _hud.Show();
    ShowLight(false);
    if (_afterImageAnimator) _afterImageAnimator->Owner().SetActive(false);
    // A tower that is disabled while silent sends no signal.
    if (_isRinging) SetIsRinging(false);
}

void Belltower::OnDisabled() {
    if (::Services::Instance) EndScene();  // else the world has ended around him
    Component::OnDisabled();
}

void Belltower::ShowLight(bool isOn) {
    if (_lightRay) _lightRay->Owner().SetActive(isOn);
    if (_lightParticles) _lightParticles->Owner().SetActive(isOn);
}

// The movement tells when; one that has nothing to say is over at its end.
Engine::Routine Belltower::WaitForSwing() {
    constexpr double LongestSwing = 4;
    const double end = Engine::Time::Now() + LongestSwing;
    co_await Engine::Until([this, end] { return _advanceRingBellRoutine || Engine::Time::Now() >= end; });
    // Used up here, so that the next wait needs an event of its own.
    _advanceRingBellRoutine = false;
}

Engine::Routine Belltower::RingToTheEnd() {
    // The error is kept aside so that EndScene runs on both ways out, and is thrown on afterwards.
    std::exception_ptr error;
    try {
        co_await Ring();
    } catch (...) {
        error = std::current_exception();
    }
    EndScene();
    if (error) std::rethrow_exception(error);
}

Engine::Routine Belltower::Ring() {
    // An event left over from an earlier ring would end the first swing at once.
    _advanceRingBellRoutine = false;
    SetIsRinging(true);
    TakeScreen();
    if (_afterImageAnimator) _afterImageAnimator->Owner().SetActive(true);
    if (_animator) _animator->Play("RingBell");
    // The after-image plays the same movement, late by this delay.
    co_await Engine::Seconds(_afterImageDelay);
    if (_afterImageAnimator) _afterImageAnimator->Play("RingBell");
    // Without any events this takes 3 times 4 = 12 seconds, and the scene still goes on.
    for (int swing = 0; swing < 3; ++swing) co_await WaitForSwing();

    // Has to be read before the buff is set below; after that it would always be false.
    const bool isNew = Player::Current()->BelltowerBuff != _buff;
    if (isNew) {
        ShowLight(true);
        if (_lightRay) {
            // Starts out invisible, so that the ray fades in and doesn't flash up.
            _lightRay->SetAlpha(0);
            Engine::FadeTo(*_lightRay, 1, 0.5f);
        }
    }
    co_await Engine::Seconds(0.2f);
    // A scene broken off before this point gives no buff; one broken off later leaves him with it.
    Player::Current()->SetBelltowerBuff(_buff);
    co_await Engine::Seconds(0.5f);

    GiveCameraBack();
    // As long as the camera's glide back takes, so he can't act before the view has returned to
    // him.
    co_await Engine::Seconds(1);
    _input.Release();
    _hud.Show();
    // The bell swings a fourth time while he is already free to walk.
    co_await WaitForSwing();
    Engine::Tween fade;
    if (isNew && _lightParticles) _lightParticles->StopEmitting();
    if (isNew && _lightRay) fade = Engine::FadeTo(*_lightRay, 0, 1);
    co_await Engine::Seconds(_afterImageDelay);
    if (_afterImageAnimator) _afterImageAnimator->Owner().SetActive(false);
    // EndScene switches the light off right after this, which would cut a longer fade short.
    // Without a new buff or a ray there is no fade to wait for.
    if (fade.Exists()) co_await fade;
}

}
