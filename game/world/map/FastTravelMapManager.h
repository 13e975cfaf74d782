#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"

#include <vector>

namespace Map {

// The shrines that the player can travel to.
class FastTravelMapManager : public Engine::Component {
public:
    // Those on the map now.
    std::vector<Engine::Ref<Engine::Object>> _showing;

    REFLECTED
};

}
