#pragma once
#include "engine/routine/Tween.h"
#include "game/input/PriorityComponent.h"

#include <string>

namespace Engine {
class CanvasGroup;
class InputAction;
class ScrollView;
class UiText;
}

namespace UI {

// A text that explains something, for as long as it takes to read, and while a finger rests. A tap beside it, or any key, takes it away
// sooner.
class TimedLabel : public ControllerSupport::PriorityComponent {
public:
    void ShowLabel(const std::string& text);
    void Dismiss();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    bool ClaimsInput() const override { return !_isLeaving; }

private:
    void Hide();
    float SecondsToRead() const;

    Engine::Ref<Engine::UiText> _label;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    float _fadeInTime = 0.2f, _fadeOutTime = 0.3f;
    float _stayTime = 4;  // at least
    Engine::Ref<Engine::ScrollView> _scrollRect;
    float _scrollSpeed = 500;
    Engine::Shared<Engine::InputAction> _anyKey;
    double _isReadAt = 0;
    bool _isLeaving = false;

    REFLECTED
};

}
