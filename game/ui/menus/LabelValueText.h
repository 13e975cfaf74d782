#pragma once
#include "engine/object/Component.h"

namespace Engine {
class UiText;
}

namespace UI {

// A name and its value side by side. With one text only, that one shows both.
class LabelValueText : public Engine::Component {
public:
    void Setup(const std::string& label, const std::string& value);
    Engine::Ref<Engine::UiText> Label() const { return _label; }
    Engine::Ref<Engine::UiText> Value() const { return _value; }

private:
    Engine::Ref<Engine::UiText> _label, _value;

    REFLECTED
};

}
