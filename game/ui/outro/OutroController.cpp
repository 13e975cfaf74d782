/*
 * Plays the epilogue from one main routine. Play wraps Tell, which darkens the screen, lets
 * picture and slides run beside it, waits for _showCreditsDelay, scrolls the credits and fades
 * back to the world. ReturnPlayer moves the player under cover of the black and sets IsDone; if
 * Tell fails earlier, Play calls it instead. Init must therefore have given the position before
 * that. The object destroys itself at the end, and OnDestroyed also ends credits and music when
 * the world is left early.
 */
#include "game/ui/outro/OutroController.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/TempBool.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"

#include <limits>

REFLECT(UI::OutroController, Engine::Component)
    FIELD(_backgroundReference)
    FIELD(_music)
    FIELD(_voiceOver)
    FIELD(_blackBackground)
    FIELD(_background)
    FIELD(_text1)
    FIELD(_text2)
    FIELD(_entries)
    FIELD(_fadeToBlackDuration)
    FIELD(_backgroundFadeInDelay)
    FIELD(_backgroundFadeInDuration)
    FIELD(_backgroundEndScale)
    FIELD(_backgroundFadeOutDuration)
    FIELD(_showCreditsDelay)
    FIELD(_creditsMusic)
    FIELD(_creditsText)
    FIELD(_creditsDuration)
    FIELD(_delayAfterCreditsBeforeFadeIn)
    FIELD(_fadeInDuration)
    FIELD(_thanksForPlayingLocalizedString)
END

namespace UI {

using ::Audio::MusicManager;

// Above whatever the world plays.
static constexpr int CreditsPriority = std::numeric_limits<std::int32_t>::max(), MusicPriority = CreditsPriority - 1;

void OutroController::OnStarted() {
    Component::OnStarted();
    StartRoutine(Play());
}

// Whatever goes wrong meanwhile, the player gets his world back.
Engine::Routine OutroController::Play() {
    // Held back until the player is in the world again, then thrown on, so the failure still
    // becomes known.
    std::exception_ptr error;
    try {
        co_await Tell();
    } catch (...) {
        error = std::current_exception();
    }
    // False only if Tell failed before ReturnPlayer was through. A failure during the last fades
    // doesn't move the player a second time.
    if (!IsDone) ReturnPlayer();
    Owner().Destroy();
    if (error) std::rethrow_exception(error);
}

Engine::Routine OutroController::Tell() {
    // Not awaited: the darkness spreads while picture, music and voice begin.
    Engine::FadeTo(*_blackBackground, 1, _fadeToBlackDuration);
    _handle.Request(
        _backgroundReference.RuntimeKey(), {this, [this](Engine::Asset<Engine::Sprite> picture) { _background->SetPicture(picture); }});
    StartRoutine(ShowPicture());
    if (MusicManager::Instance) MusicManager::Instance->PlayMusic(_music, MusicPriority);
    Engine::Sound::Play(_voiceOver);
    // All slides start at once, so their spacing is up to Slide. Entries 0 and 2 use _text1 and
    // entry 1 uses _text2, which lets one line go while the next one comes.
    for (std::size_t i = 0; i < _entries.size(); ++i) StartRoutine(Slide::Show(_entries[i], GetTmpText(i)));
    co_await Engine::Seconds(_showCreditsDelay);
    // The story is told. Whoever puts the game away during the credits needn't hear it again.
    if (const auto saves = ::Core::SaveManager::Instance; saves->AutoSaveEnabled()) saves->SaveData(true, false);

    if (MusicManager::Instance) {
        // Stopped with the priority it was started with, before the credits' music takes over one
        // step above.
        MusicManager::Instance->StopMusic(_music, MusicPriority);
        MusicManager::Instance->PlayMusic(_creditsMusic, CreditsPriority);
    }
    _credits = GlobalCanvas::Instance->ScrollText(_creditsText.Get(), _creditsDuration);
    co_await _credits;
    // The black still covers everything, so nobody sees the jump.
    ReturnPlayer();
    co_await Engine::Seconds(_delayAfterCreditsBeforeFadeIn);
    // ShowPicture's dimming starts about when the credits do. With the defaults it takes 90
    // seconds and this point comes after 90 + 1, but a longer dimming would still pull at the
    // opacity against the next fade.
    Engine::Tween::KillAll(_background.Get());
    Engine::FadeTo(*_background, 0, _fadeInDuration);
    // Both fades last equally long, so waiting for one is enough.
    co_await Engine::FadeTo(*_blackBackground, 0, _fadeInDuration);
    ThankPlayer();
}

Engine::Routine OutroController::ShowPicture() {
    co_await Engine::Seconds(_backgroundFadeInDelay);
    Engine::FadeTo(*_background, 1, _backgroundFadeInDuration).SetEase(Engine::Ease::InQuad);
    const Engine::Vector3 large{_backgroundEndScale, _backgroundEndScale, _backgroundEndScale};
    // Grows from the first sight of the picture to the end of its dimming. With a credits delay of
    // 60, a fade-in delay of 1 and a fade-out of 90, that is 60 - 1 + 90 = 149 seconds.
    Engine::ScaleTo(_background->Owner(), large, _showCreditsDelay - _backgroundFadeInDelay + _backgroundFadeOutDuration)
        .SetEase(Engine::Ease::InOutQuad);
    co_await Engine::Seconds(_showCreditsDelay - _backgroundFadeInDelay);
    Engine::FadeTo(*_background, 0.4f, _backgroundFadeOutDuration).SetEase(Engine::Ease::OutQuad);
}

void OutroController::ReturnPlayer() {
    const auto player = ::Services::Instance->Player;
    const auto cameras = ::CameraStuff::CameraController::Instance;
    const auto saves = ::Core::SaveManager::Instance;
    // Without damping the camera jumps along with the player instead of gliding across the world;
    // it is restored after the move.
    cameras->SetDamping(0);
    cameras->SetFollow(player->GetLookAtTransform());
    saves->SaveDataDTO->postionBeforeTeleportToMarid = {};
    player->Owner().SetPosition(_continuePosition);
    player->SetLookDirection(::Character::LookDirection::SouthEast);
    cameras->ResetDamping();
    // Only after the move, so that the save holds the new place and no longer the old return
    // position.
    if (saves->AutoSaveEnabled()) saves->SaveData(true, false);
    StopMusic();
    // Last, so that a failure further up leaves it false.
    IsDone = true;
}

void OutroController::ThankPlayer() {
    const auto interface = ::UIManager::Current();
    // Whatever the answer, the flag is set. The callback hangs on the interface because this
    // object is destroyed as soon as Tell returns.
    interface->ConfirmPopup->QueryInput(_thanksForPlayingLocalizedString.Get(),
        {interface, [](bool) { ::Util::TempBool::SetBool("ShouldShowArea6Popup", true); }}, "", ConfirmPopup::OkLocalizedString().Get());
}

void OutroController::StopMusic() {
    // There may be no music manager, for instance while everything is being torn down.
    if (!MusicManager::Instance) return;
    MusicManager::Instance->StopMusic(_music, MusicPriority);
    MusicManager::Instance->StopMusic(_creditsMusic, CreditsPriority);
}

// Whoever leaves the world during the credits takes none of them along.
void OutroController::OnDestroyed() {
    _credits.Kill();
    StopMusic();
    Component::OnDestroyed();
}

}
