#pragma once
#include "engine/object/Component.h"

namespace UI {

// Shows what somebody says.
class CustomLineView : public Engine::Component {
public:
    // The player wants to go on.
    virtual void UserRequestedAdvance() {}

    REFLECTED
};

}
