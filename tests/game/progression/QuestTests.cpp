/*
 * Drives quests through the manager, the save and the signals, and checks the part each one stands
 * at, the gold paid and the order in which listeners heard of it. Open builds a world from the
 * YAML above the fixture, empties the active quests and hooks listeners that append words to one
 * shared string, which Take reads and clears. A quest moves on either by a direct call to the
 * manager or when a saved variable or a defeat meets what an automatic part asks. Tests that need
 * other quests add their own content before StartWorld and do without Open.
 */
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dialogue/YarnBridge.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/QuestEventsManager.h"
#include "tests/game/WorldTest.h"

using namespace QuestSystem;
using Core::SaveManager;
using Core::Signals::Signals;
using enum QuestSolutionQuality;

// Three quests: a side quest whose second part goes on by itself once "$fed" is 3, an automatic one that leads to it, a main quest.
static constexpr const char* Quests = R"(
type: QuestsInGame
quests:
  - id: 30
    title: Main Road
    questType: Main
    questParts: [{id: 1}, {id: 2}]
    questEndings: [{questSolutionQuality: Common}]
  - id: 10
    title: The Cat
    questType: Side
    questParts:
      - {id: 1, description: Find it}
      - id: 5
        progressMechanic: Automatic
        questPartRequirements:
          - {id: 1, Type: YarnVariableValue, questPartRequirementData1: $fed, questPartRequirementData2: 3, requirementText: "{0} of {1}"}
      - id: 3
        progressMechanic: Automatic
        questPartRequirements:
          - {id: 1, Type: KilledEnemy, questPartRequirementData1: Wolf, questPartRequirementData2: 2, requirementText: "{2} of {1} wolves"}
      - {id: 4}
    questEndings:
      - {questSolutionQuality: Common, rewards: [{resourceType: Gold, amount: 100}, {resourceType: XP, amount: 50}]}
      - {questSolutionQuality: Rare, rewards: [{resourceType: Gold, amount: 7}]}
  - id: 20
    title: Already Done
    questType: Side
    questParts: [{id: 1, progressMechanic: Automatic}, {id: 2}]
)";

class QuestTests : public WorldTest {
protected:
    // The content must be there before the world starts, and the listeners come after it has
    // settled. The last Take drops whatever was heard until then, so a test compares only its own
    // words.
    void Open(int slot = 1) {
        AddContent("quests/all.yaml", Quests);
        StartWorld(slot, "  Wolf: {NPC: {_npcID: Wolf}}\n  Arena: {BattleController: }\n");
        SettleWorld();
        Save().activeQuests->Clear();
        using World::ConditionalEvents::QuestEventsManager;
        QuestEventsManager::RegisterQuestListener(10, Engine::Bind<&QuestTests::HearQuest>());
        // One function hears every part, so the number of "part " words tells how many
        // registrations were called, not which ones.
        for (const int part : {0, 1, 5, 3, 4})
            QuestEventsManager::RegisterQuestPartListener(10, part, Engine::Bind<&QuestTests::HearPart>());
        Signals::Get<Core::Signals::QuestProgressed>().AddListener(Engine::Bind<&QuestTests::HearAll>());
        Take();
    }
    static SaveDataDTO& Save() { return *SaveManager::Instance->SaveDataDTO; }
    static Engine::Ref<QuestManager> Manager() { return Services::Instance->QuestManager; }
    // Gives 0 when the quest has no active part. That is unambiguous only as long as no part in
    // the test quests has the id 0.
    static int Part(int quest = 10) {
        const auto part = Manager()->GetActiveQuestPartForQuest(quest);
        return part ? part->id : 0;
    }
    static int Gold() { return static_cast<int>(Services::Instance->Player->GetCharacterStat(Character::CharacterStat::PrimaryCurrency)); }
    // No battle is fought: one signal goes out with the same NPC repeated as often as asked. It is
    // the first NPC found, so the scene must hold the wolf and no other.
    static void Defeat(int wolves) {
        const std::vector<Engine::Ref<Character::Character>> fallen(static_cast<std::size_t>(wolves), Engine::FindFirst<Character::NPC>());
        Signals::Get<Core::Signals::OnOpponentsDefeated>().Dispatch(Battles::BattleController::PVEInstance, fallen);
    }
    static std::string Take() { return std::exchange(heard, {}); }

private:
    static void HearQuest() { heard += "quest "; }
    static void HearPart() { heard += "part "; }
    // Asks for the part while the signal is still being dispatched. "10 at 5" therefore shows that
    // the new part was already active when listeners heard of it, and "10 at 0" that the quest was
    // already over.
    static void HearAll(Engine::Shared<Quest> quest) {
        heard += std::to_string(quest->id) + " at " + std::to_string(Part(quest->id)) + " ";
    }
    // Static because the bound listeners are static functions. It outlives a single test, which is
    // why Open ends by emptying it.
    static inline std::string heard;
};

TEST_F(QuestTests, AQuestGoesFromPartToPartToItsEnding) {
    Open();
    const auto quests = Manager();
    EXPECT_FALSE(quests->ProgressQuest(10)) << "it hasn't begun";
    EXPECT_TRUE(quests->StartQuest(10));
    EXPECT_FALSE(quests->StartQuest(10));
    EXPECT_EQ(Take(), "quest part 10 at 1 ") << "its own listeners first";
    EXPECT_EQ(Save().trackedSideQuestID, 10);

    // Set while part 1 is active, so nothing moves yet. Part 5 finds the value when it begins, and
    // its text reads "1 of 3".
    SaveManager::Instance->SetValue("$fed", 1.0f);
    EXPECT_TRUE(quests->ProgressQuest(10, Rare)) << "a quality means nothing before the last part";
    EXPECT_EQ(Part(), 5);
    EXPECT_EQ(Take(), "part part 10 at 5 ") << "the part that was left, and the new one";
    EXPECT_TRUE(quests->IsQuestPartCompleted(10, 1));
    EXPECT_FALSE(quests->IsQuestPartCompleted(10, 5));
    EXPECT_EQ(quests->GetActiveQuestPartForQuest(10)->questPartRequirements[0]->GetRequirementText(), "1 of 3");

    // 2.5 is less than 3 and must not be rounded up to it. SetValue with 3 then moves the quest
    // before it returns, as no frame passes before the check.
    SaveManager::Instance->SetValue("$fed", 2.5f);
    EXPECT_EQ(Part(), 5);
    SaveManager::Instance->SetValue("$fed", 3.0f);
    EXPECT_EQ(Part(), 3) << "by itself";

    Defeat(1);
    EXPECT_EQ(quests->GetActiveQuestPartForQuest(10)->questPartRequirements[0]->GetRequirementText(), "1 of 2 wolves");
    Defeat(1);
    EXPECT_EQ(Part(), 4);
    // Drops what the automatic steps have written, so that the comparison after the ending sees
    // that ending alone.
    Take();

    EXPECT_FALSE(quests->ProgressQuest(10)) << "nothing comes after the last part, and without an ending it doesn't end";
    // Neither a number nor an unknown word counts as an ending, so the quest stays at its last
    // part.
    for (const char* ending : {"7", "Splendid"}) YarnBridge::ProgressQuest(10, std::string(ending));
    EXPECT_EQ(Part(), 4);
    const int gold = Gold();
    EXPECT_TRUE(quests->ProgressQuest(10, Common));
    EXPECT_EQ(Gold(), gold + 100);
    EXPECT_EQ(Take(), "quest part 10 at 0 ");
    // A second ending must change nothing: the gold would otherwise stand at 107 more instead of
    // 100, the solution would be Rare and the day would count two quests.
    quests->CompleteQuest(10, Rare);
    EXPECT_EQ(Gold(), gold + 100) << "once";
    EXPECT_EQ(QuestManager::GetQuestCompletedSolution(10), "Common");
    EXPECT_TRUE(quests->IsQuestPartCompleted(10, 1));
    EXPECT_EQ(Save().dailyStats->QuestsCompleted(), 1);
}

TEST_F(QuestTests, JumpsResetsAndAbandonment) {
    Open();
    const auto quests = Manager();
    quests->StartQuest(10);
    // 9 is more than the 3 that part 5 asks for, so the one step from part 1 runs through 5 and
    // stops at 3, where no wolf has fallen yet.
    SaveManager::Instance->SetValue("$fed", 9.0f);
    EXPECT_TRUE(quests->ProgressQuest(10));
    EXPECT_EQ(Part(), 3) << "part 5 was done before it began";
    Defeat(1);
    // The third argument is the id of the part to jump to, forwards or backwards. An id the quest
    // doesn't have is refused.
    EXPECT_TRUE(quests->ProgressQuest(10, NotAnEnding, 1)) << "back to the beginning";
    EXPECT_FALSE(quests->ProgressQuest(10, NotAnEnding, 99));
    EXPECT_TRUE(quests->ProgressQuest(10, NotAnEnding, 3));
    // Part 3 asks for two wolves. If the one from before the jump still counted, this would be the
    // second and the quest would stand at 4.
    Defeat(1);
    EXPECT_EQ(Part(), 3) << "kills count from the beginning of a part";

    quests->ResetQuest(quests->GetQuest(10));
    EXPECT_FALSE(QuestManager::IsQuestActive(10));
    // Five would be more than enough for part 3, so a requirement still listening after the reset
    // would show here.
    Defeat(5);
    EXPECT_EQ(Part(), 0) << "nobody listens any more";

    const int gold = Gold();
    // The quest isn't active at this point, and still it is entered as completed, with the quality
    // Abandoned and without any pay.
    quests->AbandonQuest(10);
    EXPECT_TRUE(QuestManager::IsQuestCompleted(10)) << "abandoned is over, too";
    EXPECT_EQ(QuestManager::GetQuestSolutionQuality(10), Abandoned);
    EXPECT_EQ(Gold(), gold);
    EXPECT_TRUE(quests->StartQuest(20));
    EXPECT_EQ(Part(20), 2) << "a part that asks for nothing goes on at once";
}

TEST_F(QuestTests, OneFightCountsForOnePart) {
    AddContent("quests/all.yaml", R"(
type: QuestsInGame
quests:
  - id: 10
    questParts:
      - {id: 1, progressMechanic: Automatic, questPartRequirements: [{Type: KilledEnemy, questPartRequirementData1: Wolf, questPartRequirementData2: 1}]}
      - {id: 2, progressMechanic: Automatic, questPartRequirements: [{Type: KilledEnemy, questPartRequirementData1: Wolf, questPartRequirementData2: 1}]}
      - {id: 3}
)");
    StartWorld(1, "  Wolf: {NPC: {_npcID: Wolf}}\n  Arena: {BattleController: }\n");
    SettleWorld();
    Manager()->StartQuest(10);
    // The quest moves on during the dispatch, so part 2 begins while the first fight is still
    // being announced. Its requirement must not hear that same signal, or the quest would already
    // be at 3.
    Defeat(1);
    EXPECT_EQ(Part(), 2);
    Defeat(1);
    EXPECT_EQ(Part(), 3);
}

TEST_F(QuestTests, NothingIsCountedFurtherThanANumberGoes) {
    constexpr int Most = std::numeric_limits<int>::max();
    Open();
    Manager()->StartQuest(10);
    Manager()->ProgressQuest(10, NotAnEnding, 3);
    (*Save().activeQuests->Find(10)->DefeatedEnemies)[Character::NpcID::Wolf] = Most;
    // The saved count already stands at the greatest int, and one more signed step would be
    // undefined behaviour. The day's count of finished quests is put to the same test below.
    Defeat(1);
    Save().dailyStats->SetQuestsCompleted(Most);
    Manager()->CompleteQuest(10, Common);
    EXPECT_EQ(Save().dailyStats->QuestsCompleted(), Most);
}

// A template because the two signals carry different types, and a listener has to take exactly
// what its signal sends.
template <class News>
static void Stumble(News) {
    throw Engine::InvalidOperationError("a stumble");
}

TEST_F(QuestTests, TheStoryGoesOnThoughAListenerFails) {
    AddContent("quests/next.yaml", "type: Quest\nid: 2\nquestParts: [{id: 1}]\n");
    AddContent("quests/all.yaml", R"(
type: QuestsInGame
quests:
  - id: 1
    nextQuest: quests/next
    questParts:
      - {id: 1, progressMechanic: Automatic, questPartRequirements: [{Type: KilledEnemy, questPartRequirementData1: Wolf, questPartRequirementData2: 1}]}
      - {id: 2}
    questEndings: [{questSolutionQuality: Common, rewards: [{resourceType: Gold, amount: 100}]}]
  - {id: 2, questParts: [{id: 1}]}
)");
    StartWorld(1, "  Wolf: {NPC: {_npcID: Wolf}}\n  Arena: {BattleController: }\n");
    SettleWorld();
    Manager()->StartQuest(1);
    // Added only after quest 1 has started, so that its start is not among the errors expected
    // below.
    Signals::Get<Core::Signals::QuestPartRequirementCompletionChanged>().AddListener(
        Engine::Bind<&Stumble<Engine::Shared<QuestPartRequirement>>>());
    Signals::Get<Core::Signals::QuestProgressed>().AddListener(Engine::Bind<&Stumble<Engine::Shared<Quest>>>());
    for (int i = 0; i < 4; ++i) ExpectError("a stumble");  // a wolf, the second part, the end, the next quest
    Defeat(1);
    EXPECT_EQ(Part(1), 2);
    const int gold = Gold();
    // The listener throws during this call too, yet the ending returns true, pays its 100 gold and
    // starts the quest named as the next one.
    EXPECT_TRUE(Manager()->ProgressQuest(1, Common));
    EXPECT_EQ(Gold(), gold + 100);
    EXPECT_EQ(Part(2), 1);
}

TEST_F(QuestTests, ASaveKeepsWhatTheGameNoLongerKnows) {
    Open();
    Manager()->StartQuest(10);
    (*Save().activeQuests)[777] = {2};
    (*Save().activeQuests)[30] = {99};
    (*Save().completedQuests)[778] = {Common, 1};
    // Saved with a quest nobody knows (777), a known one at a part it doesn't have (30 at 99) and
    // an unknown completed one (778). The world that starts next reads them back.
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    StartWorld();
    EXPECT_FALSE(Manager()->IsQuestPartCompleted(30, 1)) << "what stands in the world asks at once";
    SettleWorld();
    EXPECT_EQ(Part(), 1);
    EXPECT_EQ(Part(30), 1) << "a part that is gone: from the beginning";
    // Only 10 and 30 are counted. The manager leaves 777 and 778 out of its answers, while the
    // save still holds them.
    EXPECT_EQ(Manager()->GetActiveQuests().size(), 2u);
    EXPECT_TRUE(Manager()->GetCompletedQuests().empty());
    EXPECT_TRUE(Save().activeQuests->Contains(777) && Save().completedQuests->Contains(778)) << "for a later version";
}
