#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "game/progression/QuestEnding.h"
#include "game/progression/QuestTag.h"
#include "game/progression/QuestType.h"

#include <functional>
#include <string>
#include <vector>

namespace Backend {
enum class EventID;
}
namespace World::Actions {
class CustomAction;
}

namespace QuestSystem {

class QuestPart;

// A story that the player follows part by part, to one of its endings. How far he is stands in the save, see QuestManager.
//
// The texts are English. Other languages have theirs in table "Game", under keys that follow from the ids: "Quests/2001/Title",
// "Quests/2001/Description", "Quests/2001/Part1", "Quests/2001/Part1/Requirement1", "Quests/2001/Common" for the ending.
class Quest : public Engine::AssetObject {
public:
    Quest();

    int id = 0;
    std::string title, description;
    ::QuestSystem::QuestType questType{};
    QuestTag questTags{};
    ::Backend::EventID eventID;  // of an Event quest, which can be done again each time
    std::vector<Engine::Shared<World::Actions::CustomAction>> onReset;
    std::vector<Engine::Shared<QuestPart>> questParts;
    std::vector<QuestEnding> questEndings;
    Engine::Asset<Quest> nextQuest;  // begins when this one is over

    // For a new character: nothing has been counted yet.
    void Init();

    std::string GetTitle() const;
    std::string GetDescription() const;
    std::string GetEndingText(const QuestEnding& ending) const;
    // The first with this id or quality, or none.
    Engine::Shared<QuestPart> GetQuestPart(int partId) const;
    const QuestEnding* GetQuestEnding(QuestSolutionQuality quality) const;
    // Raises an out-of-range error for a part that it doesn't have.
    int GetQuestPartIndex(int partId) const;

    // The key of one of its texts: "Quests/2001/" and the rest.
    std::string TextKey(const std::string& name) const;
    // Every text with its key, for whoever translates or checks.
    void VisitTexts(const std::function<void(const std::string& key, const std::string& english)>& visit) const;

private:
    void CheckWriting() const;

    REFLECTED
};

}
