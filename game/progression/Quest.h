#pragma once
#include "engine/object/Asset.h"
#include "game/progression/QuestType.h"

namespace QuestSystem {

// A story that the player follows part by part.
class Quest : public Engine::AssetObject {
public:
    int id = 0;
    QuestType questType{};
};

}
