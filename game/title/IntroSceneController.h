#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "game/ui/framework/Slide.h"

#include <string>
#include <vector>

namespace Engine {
class CanvasGroup;
class InputAction;
class SoundEvent;
}

namespace UI {

using IntroSceneEntry = Slide;

// What a new character is told before he sees the world: pictures and words in their time. Whoever knows them skips the rest, with
// a second press.
class IntroSceneController : public Engine::Component {
public:
    // For the screen's controls and the pad.
    void ShowSkipIntro();
    // Only once the sign that says so is fully there.
    void SkipIntro();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    Engine::Routine Play();
    void LoadWorldScene();

    std::string _worldScene;
    Engine::Asset<Engine::SoundEvent> _music, _voiceOver;
    Engine::Ref<Engine::UiText> _text1, _text2;  // in turn
    std::vector<IntroSceneEntry> _entries;
    Engine::Ref<Engine::CanvasGroup> _skipIntroCanvasGroup;
    float _loadWorldSceneDelay = 0, _fadeOutDuration = 5;
    Engine::Shared<Engine::InputAction> _skipAction;
    bool _isLoadingWorldScene = false;
    Engine::RoutineHandle _routine;

    REFLECTED
};

}
