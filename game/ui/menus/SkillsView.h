#pragma once
#include "engine/object/Component.h"

namespace UI {

// The skill tree.
class SkillsView : public Engine::Component {
public:
    // Cancel is meant for its inspector.
    virtual bool ConsumeCloseButton() { return false; }

    REFLECTED
};

}
