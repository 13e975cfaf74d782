#pragma once
#include "engine/routine/Tween.h"
#include "game/input/PriorityComponent.h"

#include <string>

namespace Engine {
class CanvasGroup;
class ScrollView;
class UiText;
}

namespace UI {

// A text that explains something for a while. A tap beside it, or Cancel, takes it away sooner.
class TimedLabel : public ControllerSupport::PriorityComponent {
public:
    void ShowLabel(const std::string& text);
    void Dismiss();

protected:
    void OnDisabled() override;
    void OnFrame() override;

private:
    void Hide();

    Engine::Ref<Engine::UiText> _label;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    float _fadeInTime = 0.2f, _stayTime = 4, _fadeOutTime = 0.3f;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    float _scrollSpeed = 500;

    REFLECTED
};

}
