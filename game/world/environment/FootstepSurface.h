#pragma once
#include "engine/object/Component.h"

#include <string>

namespace World {

// Says what one hears who walks on the collider beside it.
class FootstepSurface : public Engine::Component {
public:
    const std::string& FootstepTag() const { return _footstepTag; }

private:
    std::string _footstepTag;

    REFLECTED
};

}
