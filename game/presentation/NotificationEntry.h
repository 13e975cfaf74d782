#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

namespace Engine {
class CanvasGroup;
class Image;
class ShineEffect;
class UiText;
}

// One kind of notice: its frame, text, shine and icon.
class NotificationEntry : public Engine::Component {
public:
    Engine::Ref<Engine::UiText> titleText;
    Engine::Ref<Engine::CanvasGroup> canvasGroup;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Engine::Ref<Engine::ShineEffect> _shine;
    Engine::Ref<Engine::Image> shinyIcon;  // appears turning
    Engine::Tween _shinyIconSequence;

    REFLECTED
};
