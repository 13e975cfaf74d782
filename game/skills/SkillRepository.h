#pragma once
#include "engine/object/Asset.h"
#include "engine/object/OrderedMap.h"

namespace Skills {

enum class SkillID;

// All abilities and passives of the game.
class SkillRepository : public Engine::AssetObject {
public:
    // What every new character can do, with its level.
    Engine::OrderedMap<SkillID, int> DefaultUnlockedSkills;
    int DefaultUnlockedSkillPoints() const;
};

}
