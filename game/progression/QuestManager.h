#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "game/progression/QuestSolutionQuality.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

namespace Backend {
class EventEntry;
}

namespace QuestSystem {

class Quest;
class QuestPart;
class QuestsInGame;
enum class QuestTag;
struct QuestReward;

// Leads the player through the quests: `Services::Instance->QuestManager->StartQuest(2001)`. Where he stands is in the save alone, so
// whatever is loaded holds. Operations may lead to others within the same call, as an automatic part that is done already moves on at
// once; each then still tells its own news, in order. Nothing here saves the game.
class QuestManager : public Engine::Component {
public:
    using QuestList = std::vector<Engine::Shared<Quest>>;

    // --- what happens to a quest ---

    // At its first part. False for one that is unknown, has no parts, is under way or over.
    bool StartQuest(int id);
    // To the next part, or to the one given, which may be an earlier one. With a quality the last part completes the quest. False, and
    // nothing changes, for a quest that isn't under way or has nowhere to go.
    bool ProgressQuest(
        int questID, QuestSolutionQuality quality = QuestSolutionQuality::NotAnEnding, std::optional<int> overrideQuestPartIdToMoveTo = {});
    // Pays what the ending of this quality promises. One that is over stays as it is.
    void CompleteQuest(int questID, QuestSolutionQuality quality);
    void CompleteQuest(const Engine::Shared<Quest>& quest, QuestSolutionQuality quality);
    // Over for good, without pay.
    void AbandonQuest(int questID);
    // As if it had never been.
    void ResetQuest(const Engine::Shared<Quest>& quest);
    static void GiveRewardsAndShowNotifs(const std::vector<QuestReward>& rewards);

    // --- questions ---

    static bool IsQuestActive(int questID);
    static bool IsQuestCompleted(int questID);  // abandoned ones, too
    static QuestSolutionQuality GetQuestSolutionQuality(int questID);
    static std::string GetQuestCompletedSolution(int questID);  // the quality's name
    static bool IsQuestPartActive(int questID, int questPartID);
    // The quest is past it, or over.
    bool IsQuestPartCompleted(int questID, int questPartID) const;
    bool AreAllQuestsWithTagCompleted(QuestTag questTag) const;
    const QuestList& Quests() const;
    Engine::Shared<Quest> GetQuest(int questID) const;  // or none
    QuestList GetActiveQuests() const;
    QuestList GetCompletedQuests() const;  // the newest first
    std::vector<Engine::Shared<QuestPart>> GetActiveQuestParts() const;
    Engine::Shared<QuestPart> GetActiveQuestPartForQuest(int questID) const;

    // --- the side quest that the map shows; main quests are always tracked ---

    void AddQuestToTracked(const Engine::Shared<Quest>& quest);
    static bool IsQuestTracked(const Engine::Shared<Quest>& quest);

    // --- for the services hub ---

    void Init();
    // Lets go on what a save left under way.
    void StartQuestParts();
    // An event's quest can be done anew once the event is over.
    void CheckEventQuests();

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnEventStateChanged(Engine::Shared<::Backend::EventEntry> entry);
    void TrackFirstActiveSideQuest();
    void Announce(const Engine::Shared<Quest>& quest, bool wholeQuest, std::initializer_list<int> parts) const;

    Engine::Asset<QuestsInGame> questsInGame;

    REFLECTED
};

}
