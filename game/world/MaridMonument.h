#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"

namespace World {

// A shrine: a place to rest, and to return to.
class MaridMonument : public Engine::Component {
public:
    static Engine::Ref<MaridMonument> GetLastVisitedMaridMonument() { return {}; }
    Engine::Vector3 SpawnPosition() const { return Owner().Position(); }

    REFLECTED
};

}
