#pragma once
#include "engine/object/Component.h"

namespace Engine {
class CanvasGroup;
class ShineEffect;
class UiText;
}

// One kind of notice: its frame, text and shine.
class NotificationEntry : public Engine::Component {
public:
    Engine::Ref<Engine::UiText> titleText;
    Engine::Ref<Engine::CanvasGroup> canvasGroup;

protected:
    void OnEnabled() override;

private:
    Engine::Ref<Engine::ShineEffect> _shine;

    REFLECTED
};
