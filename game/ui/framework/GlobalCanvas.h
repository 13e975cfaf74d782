#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

#include <optional>
#include <string>

namespace UI {

class ConfirmPopup;

// The interface that belongs to no scene: covers, the loading window, and popups that work everywhere.
class GlobalCanvas : public Engine::Component {
public:
    static Engine::Ref<GlobalCanvas> Instance;

    Engine::Ref<UI::ConfirmPopup> ConfirmPopup() const { return _confirmPopup; }
    // The loading screen covers the picture, or uncovers it. No tween: nobody has to wait.
    Engine::Tween FadeInLoadingScreen(float duration, std::optional<float> volumeDuration = {}, int background = -1);
    Engine::Tween FadeOutLoadingScreen(float duration, std::optional<float> volumeDuration = {});
    // A small modal window while something takes its time. One hide ends all shows.
    void ShowLoadingWindow(const std::string& baseText = "");
    void HideLoadingWindow();
    static void Init();

protected:
    void OnCreated() override;

private:
    Engine::Ref<UI::ConfirmPopup> _confirmPopup;

    REFLECTED
};

}
