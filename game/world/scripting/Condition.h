#pragma once
#include "engine/object/Shared.h"

namespace World::ConditionalEvents {

// Something that designers can ask of the game: a quest's state, a level, the time of a visit.
class Condition : public Engine::SharedObject {
public:
    virtual bool IsMet() const = 0;
};

}
