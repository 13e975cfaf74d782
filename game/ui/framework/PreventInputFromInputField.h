#pragma once
#include "engine/object/Component.h"

namespace Engine {
class TextField;
}

namespace UI::Util {

// Keeps the player from walking while he types into the field on the same object.
class PreventInputFromInputField : public Engine::Component {
protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Report(bool isFocused);

    Engine::Ref<Engine::TextField> _inputField;
    bool _isFocused = false;

    REFLECTED
};

// Marks the field that the screen keyboard is for.
class OnScreenKeyboardHelper : public Engine::Component {
private:
    Engine::Ref<Engine::TextField> _inputField;

    REFLECTED
};

}
