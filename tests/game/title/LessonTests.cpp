// First lessons: they point at something, hold the world while they do, and never longer.
#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/items/ItemSlotType.h"
#include "game/progression/QuestManager.h"
#include "game/title/TutorialSteps.h"
#include "tests/game/WorldTest.h"

using enum ItemSlotType;
using UI::Tutorials::TutorialBase;

class LessonTests : public WorldTest {
protected:
    // Item ids, which the first test hands to the player. The Dagger goes into the right hand and
    // the Lid into the left.
    static constexpr int Dagger = 6, Lid = 60;

    // The Words child starts inactive and is listed under _objectsToEnable, so the step itself has
    // to bring it up. A second call starts the world over, as the damaged save needs.
    void Begin() {
        StartWorld(1, "  Lesson:\n    EquipTutorialStep1: {_objectsToEnable: [Words]}\n    children: {Words: {active: false}}\n");
        SettleWorld();
    }
    static Engine::Ref<Character::Player> Player() { return Services::Instance->Player; }
    static bool IsShown() { return TutorialBase::IsShowingAny({UI::Tutorials::TutorialID::EquipStep1}); }
    // Two frames pass before the look, so a change made just before the call has time to take
    // effect. The lesson and the input lock are held to the same value: a hidden lesson that still
    // blocks input fails here as well.
    void ExpectShown(bool isShown) {
        Frames(2);
        EXPECT_EQ(IsShown(), isShown);
        EXPECT_EQ(Util::InputBlocking::ShouldBlockInput(), isShown);
    }
};

TEST_F(LessonTests, HoldTheWorldOnlyWhileTheyCanBeFollowed) {
    Begin();
    Services::Instance->QuestManager->StartQuest(1001);
    Services::Instance->QuestManager->ProgressQuest(1001, QuestSystem::QuestSolutionQuality::NotAnEnding, 3);
    const auto lesson = Engine::FindActiveByName("Lesson");
    // Off and on again sends the step through its activation once more, after the inventory has
    // changed while it lay there.
    const auto turn = [&] {
        lesson->SetActive(false);
        lesson->SetActive(true);
    };
    turn();
    ExpectShown(false);  // there is nothing to take up

    Player()->AddItemToInventory(Dagger, None);
    Player()->AddItemToInventory(Lid, None);
    turn();
    ExpectShown(true);
    lesson->SetActive(false);  // its page was closed
    ExpectShown(false);
    lesson->SetActive(true);
    ExpectShown(true);
    // Only CurrentPlayer becomes null; Services still holds Player. The signal alone must hide the
    // lesson, and opening its page again must not bring it back. The second pass restores the
    // player, and the lesson returns without a turn.
    for (const bool isBelow : {true, false}) {
        Services::Instance->CurrentPlayer = isBelow ? nullptr : Player();
        Core::Signals::Signals::Get<Core::Signals::OnCurrentPlayerChanged>().Dispatch();
        ExpectShown(!isBelow);
        turn();  // its page is opened there, too
        ExpectShown(!isBelow);
    }
    Player()->RemoveItemFromInventory(Lid);  // thrown away
    ExpectShown(false);

    Player()->AddItemToInventory(Lid, None);
    turn();
    ExpectShown(true);
    // One filled hand isn't enough: the lesson stays after the Dagger and ends with the Lid.
    Player()->EquipItem(Player()->GetItemInInventory(Dagger), HandHeldRight, true);
    ExpectShown(true);
    Player()->EquipItem(Player()->GetItemInInventory(Lid), HandHeldLeft, true);
    ExpectShown(false);
    // A closed page left the object alive and able to return. Here the reference itself is empty,
    // so the step is gone.
    EXPECT_FALSE(lesson) << "it is over for good";
}

TEST_F(LessonTests, ADamagedSaveHasNone) {
    Begin();
    Core::SaveManager::Instance->SaveDataDTO->saveFirstCreatedVersion = "1.x";
    // The changed version has to be written before the world starts again. ASSERT stops the test
    // if it wasn't, since the second start would then prove nothing.
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
    Begin();
    Services::Instance->QuestManager->StartQuest(1001);
    ExpectShown(false);
}

static void Stumble() { throw Engine::InvalidOperationError("a stumble"); }

TEST_F(LessonTests, LeaveTheScreenThoughAListenerFails) {
    Begin();
    const auto lesson = Engine::FindFirst<UI::Tutorials::EquipTutorialStep1>();
    Core::Signals::Signals::Get<Core::Signals::OnShowingTutorialsChanged>().AddListener(Engine::Bind<&Stumble>());
    ExpectError("a stumble");
    lesson->CompleteTutorialAndStartNext();
    Frames(1);
    EXPECT_FALSE(lesson);
}

TEST_F(LessonTests, TheNextOneWaitsForItsPage) {
    StartWorld(1, R"(
  Lesson: {EquipTutorialStep1: {_nextTutorialStep: Page/Next}}
  Page:
    active: false
    children:
      Next:
        OpenMapTutorialStep1: {_objectsToEnable: [Words]}
        children: {Words: {active: false}}
)");
    SettleWorld();
    const auto isNextShown = [] { return TutorialBase::IsShowingAny({UI::Tutorials::TutorialID::OpenMapTutorialStep1}); };
    // The search includes inactive objects, because the next step lies below a page that is still
    // closed.
    const auto page = Engine::FindFirst<UI::Tutorials::OpenMapTutorialStep1>(true)->Owner().Parent();
    Engine::FindFirst<UI::Tutorials::EquipTutorialStep1>()->CompleteTutorialAndStartNext();
    // Completing the first step hands over to one that can't be seen yet. Until the page opens,
    // neither the lesson nor the input lock may be there. No frames pass between these calls, so
    // the state has to be right at once.
    EXPECT_FALSE(isNextShown() || Util::InputBlocking::ShouldBlockInput());
    page->SetActive(true);
    EXPECT_TRUE(isNextShown() && Util::InputBlocking::ShouldBlockInput()) << "whatever its own conditions say";
    page->SetActive(false);
    EXPECT_FALSE(isNextShown() || Util::InputBlocking::ShouldBlockInput());
}
