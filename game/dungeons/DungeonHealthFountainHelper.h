#pragma once
#include "engine/object/Component.h"

namespace World {
class Chest;
}

namespace World::Dungeons {

// A fountain that heals once, as well as essence has bought it.
class DungeonHealthFountainHelper : public Engine::Component {
public:
    void HealAction();

protected:
    void OnStarted() override;

private:
    Engine::Ref<::World::Chest> _healthFountainChest;  // that beside it, if none is named

    REFLECTED
};

}
