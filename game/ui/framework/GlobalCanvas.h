#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

#include <optional>
#include <string>

namespace Engine {
class RectTransform;
class UiText;
}
class FrameCounter;

namespace UI {

class ConfirmPopup;
class FirebaseAuthenticationPopup;
class GlobalFader;
class InputPopup;
class LoadingWindow;

// The interface that belongs to no scene: covers, the loading window, the credits, and popups that work everywhere.
class GlobalCanvas : public Engine::Component {
public:
    static Engine::Ref<GlobalCanvas> Instance;

    // A small modal window while something takes its time; without text the usual one. One hide ends all shows.
    void ShowLoadingWindow(std::optional<std::string> baseText = {});
    void HideLoadingWindow();

    // The global fader covers the game, and uncovers it. With a volume duration all sound goes along. A new fade ends the one before.
    Engine::Tween FadeOut(float duration, std::optional<float> volumeDuration = {});
    Engine::Tween FadeIn(float duration, std::optional<float> volumeDuration = {});
    // The loading screen appears, and goes. Callers wait for these, so a new one lets the one before run on.
    Engine::Tween FadeInLoadingScreen(float duration, std::optional<float> volumeDuration = {}, int useSpecificBackground = 0);
    Engine::Tween FadeOutLoadingScreen(float duration, std::optional<float> volumeDuration = {});
    bool IsCovered() const;  // by one of them, to the end of its fading

    // A long text runs once through the screen.
    Engine::Sequence ScrollText(const std::string& text, float duration);
    // 0: just below the screen, 1: just above it.
    void SetScrollTextPercent(float value);
    float GetScrollTextPercent() const { return _scrollRectPercent; }

    Engine::Ref<UI::InputPopup> InputPopup() const { return _inputPopup; }
    Engine::Ref<UI::ConfirmPopup> ConfirmPopup() const { return _confirmPopup; }
    Engine::Ref<UI::FirebaseAuthenticationPopup> FirebaseAuthenticationPopup() const { return _firebaseAuthenticationPopup; }
    Engine::Ref<::FrameCounter> FrameCounter() const { return _frameCounter; }

protected:
    void OnCreated() override;

private:
    Engine::Tween FadeGlobally(Engine::Tween fade, std::optional<float> volumeDuration, bool isOut);
    Engine::Tween FadeLoadingScreen(Engine::Tween fade, std::optional<float> volumeDuration, bool isOut);
    Engine::Tween MoveVolume(float duration, bool isOut);

    Engine::Ref<GlobalFader> _globalFader;
    Engine::Ref<Engine::UiText> _scrollText;
    Engine::Ref<Engine::RectTransform> _scrollTextRect;
    Engine::Ref<UI::InputPopup> _inputPopup;
    Engine::Ref<UI::ConfirmPopup> _confirmPopup;
    Engine::Ref<LoadingWindow> _loadingWindow;
    Engine::Ref<GlobalFader> _loadingScreen;
    Engine::Ref<UI::FirebaseAuthenticationPopup> _firebaseAuthenticationPopup;
    Engine::Ref<::FrameCounter> _frameCounter;
    float _scrollRectPercent = 0;
    Engine::Tween _loadingScreenVolume;

    REFLECTED
};

}
