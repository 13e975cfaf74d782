#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

namespace Character::StateMachine {

// What a state needs to know: where to go, how long to look. Its setters give the record itself, so that it is taken from the
// pool, filled and handed over in one expression.
class StateData : public Engine::SharedObject {
public:
    virtual bool IsValid() const { return true; }
    // Takes over what a record of its own kind holds; ignores others.
    virtual void SetData(const StateData& /*copyFrom*/) {}
};

}
