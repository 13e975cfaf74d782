#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <string>
#include <vector>

namespace QuestSystem {

class Quest;

// All quests of the game, by rising id. It finds them by itself: each is a file `Quest.yaml` in a folder of its own below `_folder`.
class QuestsInGame : public Engine::AssetObject {
public:
    const std::vector<Engine::Shared<Quest>>& Quests() const { return quests; }
    Engine::Shared<Quest> GetQuestById(int id) const;  // or none

private:
    void ValidateQuestsInGame() const;
    void Collect();

    std::vector<Engine::Shared<Quest>> quests;
    std::string _folder;

    REFLECTED
};

}
