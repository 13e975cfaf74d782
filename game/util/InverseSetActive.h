#pragma once
#include "engine/object/Component.h"

namespace Util {

// For events that only know how to switch something on.
class InverseSetActive : public Engine::Component {
public:
    void SetActive(bool value);

    REFLECTED
};

}
