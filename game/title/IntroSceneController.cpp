/*
 * Plays the intro and then loads the world. OnStarted fades the screen in, starts music and voice,
 * and runs Play, which sets the slides going and waits out a delay. With a gamepad, OnFrame turns
 * a first press into ShowSkipIntro and a later one into SkipIntro, which stops that wait. Both
 * ways end in LoadWorldScene, and the flag set there keeps a skip from starting a second load.
 */
#include "game/title/IntroSceneController.h"

#include "engine/input/InputActionMap.h"
#include "engine/object/Reflect.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/core/Analytics.h"
#include "game/core/MainThreadWatchdog.h"
#include "game/core/audio/MusicManager.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/GlobalCanvas.h"

REFLECT(UI::IntroSceneController, Engine::Component)
    FIELD(_worldScene)
    FIELD(_music)
    FIELD(_voiceOver)
    FIELD(_text1)
    FIELD(_text2)
    FIELD(_entries)
    FIELD(_skipIntroCanvasGroup)
    FIELD(_loadWorldSceneDelay)
    FIELD(_fadeOutDuration)
    OPERATION(ShowSkipIntro)
    OPERATION(SkipIntro)
END

namespace UI {

using ::Audio::MusicManager;
using ::ControllerSupport::GameInput;
using ::Util::Analytics;

static constexpr int MusicPriority = 666;
static constexpr const char* InputMap = "Intro";

void IntroSceneController::OnEnabled() {
    Component::OnEnabled();
    if (const auto map = GameInput::FindMap(InputMap)) map->Enable();
}
void IntroSceneController::OnDisabled() {
    if (const auto map = GameInput::FindMap(InputMap)) map->Disable();
    Component::OnDisabled();
}

void IntroSceneController::OnStarted() {
    Component::OnStarted();
    GlobalCanvas::Instance->FadeIn(1, 1.0f);
    _routine = StartRoutine(Play());
    if (MusicManager::Instance) MusicManager::Instance->PlayMusic(_music, MusicPriority);
    Engine::Sound::Play(_voiceOver);
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_IntroSceneWaiting);
    _skipAction = GameInput::FindAction("Intro/Skip");
}

Engine::Routine IntroSceneController::Play() {
    // The slides are started together and not awaited. Even entries write to _text1 and odd ones
    // to _text2, so two neighbours don't share a label. The delay below therefore counts from the
    // start of the intro, not from the last slide.
    for (std::size_t i = 0; i < _entries.size(); ++i) StartRoutine(Slide::Show(_entries[i], i % 2 == 0 ? _text1 : _text2));
    co_await Engine::Seconds(_loadWorldSceneDelay);
    LoadWorldScene();
}

void IntroSceneController::OnFrame() {
    Component::OnFrame();
    if (!GameInput::IsUsingGamepad() || !_skipAction || !_skipAction->WasPerformed()) return;
    // SkipIntro itself asks for full opacity. A press at 0.7 thus does nothing, while one at 0.3
    // brings the sign back.
    if (_skipIntroCanvasGroup->Alpha() > 0.5f) SkipIntro();
    else ShowSkipIntro();
}

void IntroSceneController::ShowSkipIntro() {
    if (_isLoadingWorldScene) return;
    // An earlier sequence has to go first, or its last callback would switch off the hits while
    // the new one still shows the sign. SetIdentity below is what lets this call find it.
    Engine::Tween::KillAll(_skipIntroCanvasGroup.Get());
    _skipIntroCanvasGroup->SetBlocksHits(true);
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*_skipIntroCanvasGroup, 1, 0.5f));
    // The sign takes 0.5 seconds to appear, stays for 2 and fades for 0.5. The 2 seconds in the
    // middle are the time in which SkipIntro accepts.
    sequence.AppendInterval(2);
    sequence.Append(Engine::FadeTo(*_skipIntroCanvasGroup, 0, 0.5f));
    sequence.AppendCallback({this, [this] { _skipIntroCanvasGroup->SetBlocksHits(false); }});
    sequence.SetLink(&_skipIntroCanvasGroup->Owner()).SetIdentity(_skipIntroCanvasGroup.Get());
}

void IntroSceneController::SkipIntro() {
    if (_isLoadingWorldScene || _skipIntroCanvasGroup->Alpha() < 1) return;
    _routine.Stop();
    Engine::Sound::Stop(_voiceOver);
    LoadWorldScene();
}

void IntroSceneController::LoadWorldScene() {
    // Set before the fade, which takes time: a skip during it would otherwise begin the load
    // again.
    _isLoadingWorldScene = true;
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_IntroSceneFinished);
    GlobalCanvas::Instance->FadeInLoadingScreen(_fadeOutDuration, _fadeOutDuration, 0)
        .OnComplete({this, [this] {
                         Analytics::SetSection(Analytics::SectionOverworld);
                         Analytics::LogToCrashlytics("Loading scene: world");
                         ::Util::MainThreadWatchdog::IgnoreHangsUntilSceneLoaded();
                         Engine::SceneLoader::Load(_worldScene);
                     }});
}

void IntroSceneController::OnDestroyed() {
    // The music is left running through the fade and ends with this scene. It is given back under
    // the priority it was started with.
    if (MusicManager::Instance) MusicManager::Instance->StopMusic(_music, MusicPriority);
    Component::OnDestroyed();
}

}
