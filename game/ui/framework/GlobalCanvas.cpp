/*
 * Puts covers, sound, the loading window and the running credits behind one globally reachable
 * object. Each fade takes a picture tween from a GlobalFader, joins a volume tween when one is
 * asked for and there is an audio manager, and hands back the sequence. The two covers differ in
 * how they end: the global fader's sequence is named after the fader and dies with the next fade,
 * while the loading screen's has no such name and loses just its volume part. OnCreated must have
 * run before Instance is used.
 */
#include "game/ui/framework/GlobalCanvas.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/FrameCounter.h"
#include "game/core/audio/AudioManager.h"
#include "game/title/FirebaseAuthenticationPopup.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalFader.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/LoadingWindow.h"

REFLECT(UI::GlobalCanvas, Engine::Component)
    FIELD(_globalFader)
    FIELD(_scrollText)
    FIELD(_scrollTextRect)
    FIELD(_inputPopup)
    FIELD(_confirmPopup)
    FIELD(_loadingWindow)
    FIELD(_loadingScreen)
    FIELD(_firebaseAuthenticationPopup)
    FIELD(_frameCounter)
END

namespace UI {

Engine::Ref<GlobalCanvas> GlobalCanvas::Instance;

void GlobalCanvas::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void GlobalCanvas::ShowLoadingWindow(std::optional<std::string> baseText) {
    _loadingWindow->BaseText = std::move(baseText);
    // On a disabled canvas this hides the window instead of showing it, though the new text is
    // kept.
    _loadingWindow->Owner().SetActive(IsEnabled());
}

void GlobalCanvas::HideLoadingWindow() { _loadingWindow->Owner().SetActive(false); }

// The tween starts from the volume found when it runs, so a fade broken off halfway carries on
// from there. The audio manager must exist; both callers check that first.
Engine::Tween GlobalCanvas::MoveVolume(float duration, bool isOut) {
    const auto audio = ::Audio::AudioManager::Instance;
    return Engine::Tween::To(
        audio, [audio] { return audio->GetMasterVolumePercent(); }, [audio](float volume) { audio->SetMasterVolumePercent(volume); },
        isOut ? 0 : audio->MaxMasterVolumePercent(), duration);
}

Engine::Tween GlobalCanvas::FadeGlobally(Engine::Tween fade, std::optional<float> volumeDuration, bool isOut) {
    Engine::Sequence sequence;
    sequence.Append(fade);
    if (volumeDuration && ::Audio::AudioManager::Instance) sequence.Join(MoveVolume(*volumeDuration, isOut));
    // The fader's identity covers the volume too, so KillAll in FadeOut and FadeIn stops picture
    // and sound together. That call has to come before the new sequence is built, or it would end
    // the new one.
    return sequence.SetLink(&Owner()).SetIdentity(_globalFader.Get());
}

Engine::Tween GlobalCanvas::FadeOut(float duration, std::optional<float> volumeDuration) {
    Engine::Tween::KillAll(_globalFader.Get());
    return FadeGlobally(_globalFader->FadeOut(duration), volumeDuration, true);
}

Engine::Tween GlobalCanvas::FadeIn(float duration, std::optional<float> volumeDuration) {
    Engine::Tween::KillAll(_globalFader.Get());
    return FadeGlobally(_globalFader->FadeIn(duration), volumeDuration, false);
}

Engine::Tween GlobalCanvas::FadeLoadingScreen(Engine::Tween fade, std::optional<float> volumeDuration, bool isOut) {
    Engine::Sequence sequence;
    sequence.Append(fade);
    if (volumeDuration && ::Audio::AudioManager::Instance) {
        // An older, longer one would have the last word.
        _loadingScreenVolume.Kill();
        _loadingScreenVolume = MoveVolume(*volumeDuration, isOut);
        sequence.Join(_loadingScreenVolume);
    }
    return sequence.SetLink(&Owner());
}

Engine::Tween GlobalCanvas::FadeInLoadingScreen(float duration, std::optional<float> volumeDuration, int useSpecificBackground) {
    // The names cross here: the loading screen comes in when its fader fades the game out, so the
    // sound goes down with it.
    return FadeLoadingScreen(_loadingScreen->FadeOut(duration, useSpecificBackground), volumeDuration, true);
}

Engine::Tween GlobalCanvas::FadeOutLoadingScreen(float duration, std::optional<float> volumeDuration) {
    return FadeLoadingScreen(_loadingScreen->FadeIn(duration), volumeDuration, false);
}

bool GlobalCanvas::IsCovered() const { return _globalFader->Owner().IsActive() || _loadingScreen->Owner().IsActive(); }

Engine::Sequence GlobalCanvas::ScrollText(const std::string& text, float duration) {
    // The old run has to be killed first, because its OnKill hides the text object and would
    // otherwise hide the new text.
    Engine::Tween::KillAll(_scrollTextRect.Get());
    _scrollText->SetText(text);
    SetScrollTextPercent(0);
    _scrollTextRect->Owner().SetActive(true);
    Engine::Sequence sequence;
    sequence.Append(Engine::Tween::To(
        this, [this] { return GetScrollTextPercent(); }, [this](float value) { SetScrollTextPercent(value); }, 1, duration)
            .SetEase(Engine::Ease::Linear));
    sequence.OnKill({this, [this] { _scrollTextRect->Owner().SetActive(false); }});  // at its end, or when it is broken off
    sequence.SetEase(Engine::Ease::Linear).SetLink(&Owner()).SetIdentity(_scrollTextRect.Get());
    return sequence;
}

// Anchor and pivot move against each other. At 0 the text's top edge lies on the screen's bottom
// edge, at 0.5 centre lies on centre, at 1 its bottom edge lies on the top edge. The length of the
// text therefore doesn't matter. The value is stored unclamped: 1.2 is read back as 1.2 but placed
// as 1.
void GlobalCanvas::SetScrollTextPercent(float value) {
    _scrollRectPercent = value;
    const float t = std::clamp(value, 0.0f, 1.0f);
    _scrollTextRect->SetAnchors({_scrollTextRect->AnchorMin().X, t}, {_scrollTextRect->AnchorMax().X, t});
    _scrollTextRect->SetPivot({_scrollTextRect->Pivot().X, 1 - t});
    _scrollTextRect->SetAnchoredPosition({});
}

}
