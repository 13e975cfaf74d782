#pragma once
#include "engine/object/Component.h"

namespace Engine {
class UiText;
}

namespace UI {

// How far an item was forged: the number in a drop of blood, beside its picture. The last level has a drop of its own.
class BloodLevel : public Engine::Component {
public:
    // Shows nothing before the first level.
    void Show(int level);

private:
    Engine::Ref<Engine::Object> _backgroundBase, _backgroundMax;
    Engine::Ref<Engine::UiText> _text;

    REFLECTED
};

}
