#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Object.h"
#include "game/input/PriorityComponent.h"

#include <string>
#include <vector>

namespace Engine {
class Image;
class Sprite;
class UiText;
}

namespace UI {

enum class ConfirmButtonStyle { Green = 0, Gray, Red };

struct ConfirmButtonStyleData {
    ConfirmButtonStyle Style = ConfirmButtonStyle::Green;
    Engine::Asset<Engine::Sprite> Image;
};

// A popup with a button to confirm and one to cancel, each with its usual caption or the caller's.
class ButtonedPopup : public ControllerSupport::PriorityComponent {
protected:
    void ShowDefaultButtons();
    // A blank caption hides its button.
    void ShowButtons(const std::string& confirmText, const std::string& cancelText, ConfirmButtonStyle confirmButtonStyle);
    bool HasConfirmButton() const;
    bool HasCancelButton() const;
    // A gamepad chooses by itself: the interface's own selection is in the way.
    static void ClearSelection();

    Engine::Ref<Engine::Object> _confirmButton, _cancelButton, _confirmIcon;

private:
    void ShowStyle(ConfirmButtonStyle style);

    Engine::Ref<Engine::Image> _confirmButtonImage;
    std::vector<ConfirmButtonStyleData> _confirmButtonStyles;
    Engine::Ref<Engine::UiText> _defaultConfirmButtonText, _defaultCancelButtonText, _customConfirmButtonText, _customCancelButtonText;

    REFLECTED
};

}
