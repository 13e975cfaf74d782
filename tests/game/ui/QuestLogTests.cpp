// The page of quests, as the game shows it.
#include "engine/object/Object.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/ui/menus/QuestLogDetails.h"
#include "game/ui/menus/QuestLogEntry.h"
#include "game/ui/menus/QuestLogView.h"
#include "tests/game/ui/InterfaceTest.h"

using enum QuestSystem::QuestSolutionQuality;

// Quest 5 has two requirements on separate variables, so one can be met while the other stays
// open. Its four rewards name Gold twice: 20 and 30 must share an entry, which leaves three with
// XP and Item.
static constexpr const char* Quests = R"(
type: QuestsInGame
quests:
  - {id: 1, title: Road, questType: Main, questParts: [{id: 1, description: Go on}], questEndings: [{questSolutionQuality: Common}]}
  - {id: 2, title: River, questType: Main, questParts: [{id: 1}], questEndings: [{questSolutionQuality: Common}]}
  - {id: 3, title: Secret, questType: Hidden, questParts: [{id: 1}], questEndings: [{questSolutionQuality: Common, endingText: Found}]}
  - {id: 4, title: Wood, questType: Side, questParts: [{id: 1}], questEndings: [{questSolutionQuality: Common}]}
  - id: 5
    title: Cat
    questType: Side
    questParts:
      - id: 1
        hasQuestMarker: true
        description: Feed it
        questPartRequirements:
          - {id: 1, Type: YarnVariableValue, questPartRequirementData1: $fed, questPartRequirementData2: 1, requirementText: Fish}
          - {id: 2, Type: YarnVariableValue, questPartRequirementData1: $milk, questPartRequirementData2: 1, requirementText: Milk}
    questEndings:
      - questSolutionQuality: Common
        rewards: [{resourceType: Gold, amount: 20}, {resourceType: XP, amount: 5}, {resourceType: Gold, amount: 30}, {resourceType: Item, amount: 6}]
)";

class QuestLogTests : public InterfaceTest {
protected:
    QuestLogTests() {
        AddContent("quests/all.yaml", Quests);
        StartWorldWithInterface();
        SettleWorld();
        // Quests that the start of the world may have brought would add rows, and the first check
        // expects an empty page.
        Save().activeQuests->Clear();
    }
    static SaveDataDTO& Save() { return *Core::SaveManager::Instance->SaveDataDTO; }
    static Engine::Ref<QuestSystem::QuestManager> Manager() { return Services::Instance->QuestManager; }
    static Engine::Ref<CharacterView> Menu() { return UIManager::Current()->AccessView<CharacterView>(); }
    // The tab is chosen before the view opens, and the frames after it let the page fill before a
    // test reads it.
    void Open() {
        Menu()->OpenQuestsTab();
        UIManager::Current()->OpenView<CharacterView>();
        Frames(3);
    }
    void Close() {
        Menu()->CloseViaViewManager();
        Frames(3);
    }
    // Each title is followed by a space, so the expected strings end with one, and an empty log
    // gives an empty string.
    static std::string Shown() {
        std::string rows;
        for (const auto& row : Find<UI::QuestLogView>()->Owner().FindAllBelow<UI::QuestLogEntry>()) rows += row->Quest()->title + " ";
        return rows;
    }
    // Finds a text by the name of its object. A missing text and an empty one both come back as
    // "".
    static std::string Text(const char* name) {
        const auto thing = Find<UI::QuestLogDetails>()->Owner().FindAllBelow<Engine::UiText>();
        for (const auto& text : thing)
            if (text->Owner().Name() == name) return text->Text();
        return "";
    }
};

TEST_F(QuestLogTests, ShowsWhatComesNextAndWhatIsOver) {
    Open();
    EXPECT_EQ(Shown() + Text("Title"), "");
    Close();
    for (int id = 1; id <= 5; ++id) Manager()->StartQuest(id);
    // This meets the Fish requirement, while $milk stays unset and Milk stays open.
    Core::SaveManager::Instance->SetValue("$fed", 1.0f);
    Open();
    EXPECT_EQ(Shown(), "River Road Wood Cat ") << "the newest main quest first, and no secrets";
    EXPECT_EQ(Text("Title"), "River");
    TakeGamepad();
    // Three steps down from River pass Road and Wood and end on Cat, the fourth row.
    for (int i = 0; i < 3; ++i) {
        Press(Engine::PadControl::DPadDown);
        Frames(1);
    }
    EXPECT_EQ(Text("Title"), "Cat");
    EXPECT_NE(Text("Next").find("Fish<alpha=#FF></s>"), std::string::npos) << "done";
    EXPECT_NE(Text("Next").find(">Milk<"), std::string::npos);
    EXPECT_EQ(Find<UI::QuestLogDetails>()->GetRewardEntries().size(), 3u) << "all gold together";
    Close();

    Manager()->CompleteQuest(5, Common);
    // A day between the two completions gives them clearly different times, so that Secret must
    // stand before Cat.
    Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(1).Ticks());
    Manager()->CompleteQuest(3, Common);
    // Wood is given up, not completed, so it must be missing from both lists below.
    Manager()->AbandonQuest(4);
    Open();
    EXPECT_EQ(Shown(), "River Road ");
    EXPECT_EQ(Text("Title"), "River");
    Find<UI::QuestLogView>()->OpenCompleted();
    EXPECT_EQ(Shown(), "Secret Cat ") << "the latest first, and nothing that was given up";
    // With a finished quest the place of the next step holds its endingText.
    EXPECT_EQ(Text("Next"), "Found");
    Close();
    // OpenCompleted isn't called again here: the page itself must remember which list was open.
    Open();
    EXPECT_EQ(Shown() + Text("Title"), "Secret Cat Secret") << "as he left it";
}
