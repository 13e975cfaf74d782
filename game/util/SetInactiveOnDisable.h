#pragma once
#include "engine/object/Component.h"

namespace Util {

// Once hidden, by whomever, the object stays hidden until somebody shows it on purpose.
class SetInactiveOnDisable : public Engine::Component {
protected:
    void OnDisabled() override;

    REFLECTED
};

}
