#pragma once
#include "engine/object/Component.h"

namespace Util {
enum class ScreenChangeType;
}

namespace UI::Util {

// An upright phone is narrow, and the interface drawn small. What fingers are after there all the time is this much larger then; it grows
// away from its pivot.
class LargerUpright : public Engine::Component {
protected:
    void OnCreated() override;

private:
    void Adjust();
    void OnScreenChanged(::Util::ScreenChangeType /*change*/) { Adjust(); }

    float _scale = 1.6f;

    REFLECTED
};

}
