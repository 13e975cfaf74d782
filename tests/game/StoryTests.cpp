// The story, played in the real world: the main line from the first step to the credits, and what lies beside it.
#include "engine/animate/Animator.h"
#include "engine/dialogue/OptionView.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/object/DateTime.h"
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonManager.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/NotificationEntry.h"
#include "game/presentation/PuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/outro/OutroController.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/CollectionExtensions.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/EndingCutscene.h"
#include "game/world/scripting/InteractableAction.h"
#include "game/world/scripting/PostAlaricBattleCutscene.h"
#include "tests/game/PlayerByHimself.h"

using Character::NpcID;
using Quests = QuestSystem::QuestManager;

// The chapters of the main line are methods: each talks, hunts or walks, then waits for the quest
// part that must follow, so a break shows at the step where it happened. They build on one another
// and need the character as the chapter before left him. Side quests run in the middle of a
// chapter: ThePoliteFrog and Honey within WhatMends, StoriesThatEndWell within ThreeKnocks.
class StoryTests : public PlayerByHimself {
protected:
    // Upright the answers reach furthest up: whoever speaks and he himself still show their faces above them.
    void ExpectFacesAboveAnswers() {
        using namespace Engine;
        Screen::SetAllowedSides({});
        Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
        // The hook stays set for the rest of the test, so one call covers each question that he
        // meets from then on. It looks up the line, the camera and the player anew each time,
        // because a new Begin may have replaced them.
        LooksAtQuestion = [this] {
            Seconds(1.5);
            const auto line = Services::Instance->DialogueRunner->CurrentLine();
            const auto camera = CameraStuff::CameraController::Instance->RealCamera();
            const Rect picture = camera->PixelArea();
            // Becomes the top edge of the highest answer on the screen, and stays 0, the lower
            // edge, when none is active. Hidden answers are left out, or a row from an earlier
            // question could count.
            float covered = 0;
            for (const auto& answer : FindAll<OptionView>())
                if (answer->Owner().IsActiveInHierarchy())
                    covered = std::max(covered, RectTransform::Of(answer->Owner())->WorldBounds().Top());
            ++Questions;
            // Both are checked, himself and the one who speaks. A line may have no speaker in the
            // world, or one without a puppet; such a one has no face to look for and is passed
            // over.
            for (const Ref<Character::Character>& who : {Ref<Character::Character>(Services::Instance->CurrentPlayer),
                     Ref<Character::Character>(GameDialogueRunner::FindSpeaker(line.Speaker).Npc)}) {
                if (!who || !who->PuppetController()) continue;
                // Only 0.88 of the puppet's bounds counts as its height, and the face as the part
                // from 0.58 of that upwards. With bounds 2 high the height is 1.76: the point 1.02
                // above the feet must lie over the answers, and the point 1.76 above them under
                // the picture's upper edge.
                const Vector3 feet = who->Owner().Position(), height{0, 0.88f * who->PuppetController()->GetBounds(true).Height};
                EXPECT_GT(camera->WorldToScreen(feet + height * 0.58f).Y, covered) << who->Owner().Name() << ": " << line.Text();
                EXPECT_LT(camera->WorldToScreen(feet + height).Y, picture.Top()) << who->Owner().Name() << ": " << line.Text();
            }
        };
    }
    // How often the hook has looked. Without it, a test in which no question ever came up would
    // pass just as well.
    int Questions = 0;

    // Waits instead of asking once, since a part may follow only some time after the talk or the
    // fight that brings it. If it doesn't come within 60 seconds of the game, Until fails the test
    // and names quest and part.
    void ExpectPart(int quest, int part) {
        Until(
            "quest " + std::to_string(quest) + ", part " + std::to_string(part), [=] { return Quests::IsQuestPartActive(quest, part); },
            60);
    }
    // Being in the dungeon isn't enough: he must be free as well, or the next step would run into
    // whatever still goes on at his arrival.
    void GoBelow() {
        UseAt({44, -28.6f});
        Until("he is below", [] { return World::Dungeons::DungeonManager::IsInDungeon() && IsFree(); });
    }
    void LookBelow() {
        using World::Dungeons::DungeonManager;
        GoBelow();
        // The run is paused, not finished, so a later call goes on with the same one. The tests
        // about Huur count on that: such a return has to count as a descent too.
        DungeonManager::Instance->PauseDungeon();
        Until("he is back", [] { return !DungeonManager::IsInDungeon() && IsFree(); });
    }
    void ExpectEnd(int quest) {
        Until("the end of quest " + std::to_string(quest), [=] { return Quests::IsQuestCompleted(quest); }, 60);
        // A quest may be closed with the solution "Abandoned" as well, and that is not the end
        // which is wanted here. It is only noted as a failure, so the story goes on and shows what
        // else breaks.
        EXPECT_NE(Quests::GetQuestCompletedSolution(quest), "Abandoned") << quest;
    }

    // Whoever has lost against him comes back stronger.
    void Challenge(const std::string& name, std::vector<std::string> answers, int quest, int part) {
        // A won fight moves the quest on and so ends the loop; a lost one leaves the part active
        // and leads to another try. From level 16 he would try at 16, 17, 18, 19 and 20 at the
        // least, then stop. Losing all five isn't reported here: the ExpectPart after it does
        // that. If the part isn't active at the start, nothing happens at all.
        for (int attempt = 0; attempt < 5 && Quests::IsQuestPartActive(quest, part); ++attempt) {
            if (attempt > 0) GrowTo(Services::Instance->Player->Level() + 1);
            Rest();
            TalkTo(name, answers);
        }
    }

    // The numbers of the parts are names, not an order: quest 1001 goes through 1, 2, 7, 3, 5 and
    // 6. Whoever adds a part must follow the quest's own way and not count upwards.
    void ALightInTheWindow() {
        TalkTo("Milena");
        ExpectPart(1001, 1);
        TalkTo("Ludwig");
        ExpectPart(1001, 2);
        UseAt({4.2f, 1});  // the pipe
        ExpectPart(1001, 7);
        TalkTo("Ludwig");
        ExpectPart(1001, 3);
        TalkTo("Ludwig");
        ExpectPart(1001, 5);
        Hunt(NpcID::DuraruruvuRat, 3);
        ExpectPart(1001, 6);
        TalkTo("Milena");
        ExpectEnd(1001);
    }

    // The box holds item 460, as WhatAQuestNeedsIsFoundAgain shows. He has to accept Pelle's
    // request before he looks there, and the named answers decide how the quest goes on where
    // there are several to choose from.
    void ThePoliteFrog() {
        TalkTo("Pelle", {"pelle-accept"});
        TalkTo("Agnes");
        UseAt({0.6f, 4.1f});  // the muddy box
        TalkTo("Pelle", {"pelle-truth"});
        ExpectEnd(2001);
    }

    void Honey() {
        TalkTo("Darmin", {"darmin-04", "darmin-07"});
        ExpectPart(2003, 1);
        Hunt(NpcID::MurderousBeekeeper);
        ExpectPart(2003, 2);
        TalkTo("Darmin", {"darmin-11"});
        ExpectEnd(2003);
    }

    // Quest 1002 stands at part 2 while he helps the frog, and at part 3 during Honey, whose own
    // waits ask for quest 2003 only. So both side quests are also played beside an open main
    // quest, and the wait after the wolves shows that the first hasn't disturbed it.
    void WhatMends() {
        TalkTo("Agnes");  // he learns to brew
        TalkTo("Agnes");
        ExpectPart(1002, 2);
        TalkTo("Agnes");
        ThePoliteFrog();
        Hunt(NpcID::Wolf, 3);
        ExpectPart(1002, 3);
        Honey();
        Hunt(NpcID::WolfMother);
        ExpectPart(1002, 4);
        TalkTo("Agnes", {"agnes-quest-11"});
        ExpectEnd(1002);
    }

    void StoriesThatEndWell() {
        // The first two ids are those that lead to quest 2006 in AGraveByCandlelight. Here they
        // are merely answered on the way, and nothing waits for that quest; the later ids belong
        // to the talk about 2002.
        TalkTo("Bertram", {"bertram-ask-grave", "bertram-give", "bertram-quest-90", "bertram-quest-10"});
        ExpectPart(2002, 1);
        Hunt(NpcID::Ghost1, 3);
        ExpectPart(2002, 2);
        TalkTo("Bertram", {"bertram-quest-17"});
        ExpectEnd(2002);
    }

    // Quest 1003 has to be at part 2 before the side quest begins, and still be there afterwards:
    // Challenge tries only while that part is active.
    void ThreeKnocks() {
        TalkTo("Bertram");
        ExpectPart(1003, 2);
        StoriesThatEndWell();
        GoTo({790, -3});  // Blackwin's house
        Challenge("Blackwin", {"blackwin-08"}, 1003, 2);
        ExpectPart(1003, 3);
        Rest();
        TalkTo("Alaric");
        ExpectEnd(1003);
    }

    void TheFourthKnock() {
        Challenge("Claes", {}, 1004, 1);
        ExpectPart(1004, 2);
        GoTo({0, 3});
        ExpectPart(1004, 3);
        GoTo({-11.6f, 3.1f}, 0.2f);  // as near to the door as one gets: whatever the button offers there counts
        // The button may offer something only a moment after he has arrived. Pressing it before
        // that would do nothing for the quest, and the wait for its end would run out.
        Until("a door, a candle", [] { return IsFree() && !UIManager::Current()->InteractableActions().empty(); });
        UIManager::Current()->InteractPressed();
        ExpectEnd(1004);
        // After the quest's end come the closing scene and its credits, which take longer than the
        // 60 seconds that Until grants by itself.
        Until("the world goes on", &PlayerByHimself::IsFree, 300);
    }
};

// One character goes through all four chapters, so levels, things and quests carry over as they do
// in the game. The order can't be changed, and a chapter can't be left out.
TEST_F(StoryTests, TheMainLineCanBePlayedToItsEnd) {
    WaitsToBeShown = true;
    Begin();
    ExpectFacesAboveAnswers();
    ALightInTheWindow();
    WhatMends();
    ThreeKnocks();
    TheFourthKnock();
    PrintFights();
}

TEST_F(StoryTests, WhatAQuestNeedsIsFoundAgain) {
    Begin();
    Until("his first steps are done", &PlayerByHimself::IsFree, 200);
    const auto player = Services::Instance->Player;
    // StartQuest opens the quest at its first part, then ProgressQuest sets it to the part that is
    // named. Jumping to part 3 leaves out the talk in which Ludwig gives his things; the two talks
    // below must make up for it. Other tests use the same two steps to begin in the middle of a
    // story.
    Services::Instance->QuestManager->StartQuest(1001);
    Services::Instance->QuestManager->ProgressQuest(1001, QuestSystem::QuestSolutionQuality::NotAnEnding, 3);
    TalkTo("Ludwig");  // nothing that he gave is left
    TalkTo("Ludwig");
    EXPECT_TRUE(player->HasWeaponsEquippedInBothHands());

    const Engine::Vector2 box{0.6f, 4.1f};
    TalkTo("Agnes");
    TalkTo("Pelle", {"pelle-accept"});
    UseAt(box);
    // He must have had the thing before it is taken away, or finding it afterwards would not show
    // that the box gives it a second time. Hence ASSERT here and EXPECT at the end.
    ASSERT_TRUE(player->HasItemInInventory(460));
    player->RemoveItemFromInventory(460);
    TalkTo("Pelle");
    UseAt(box);
    EXPECT_TRUE(player->HasItemInInventory(460));
}

TEST_F(StoryTests, WhoStopsAfterHisTrainingGoesOnFromThere) {
    Begin();
    Until("his first steps are done", &PlayerByHimself::IsFree, 200);
    Services::Instance->QuestManager->StartQuest(1001);
    Services::Instance->QuestManager->ProgressQuest(1001, QuestSystem::QuestSolutionQuality::NotAnEnding, 3);
    TalkTo("Ludwig");
    TalkTo("Ludwig");
    ExpectPart(1001, 5);
    // Nothing is saved by hand before this. The game must have kept the part and the weapons by
    // itself, otherwise the two checks below fail.
    Begin();  // with what was saved
    EXPECT_TRUE(Quests::IsQuestPartActive(1001, 5));
    EXPECT_TRUE(Services::Instance->Player->HasWeaponsEquippedInBothHands());
}

TEST_F(StoryTests, WhoStopsAfterAFightOfTheStoryHasWonIt) {
    BeginAt(16);
    // The experience is read before Begin, which replaces the player with the one from the save.
    // An equal number afterwards means that the reward of the fight was neither lost nor given a
    // second time.
    const auto expectKept = [this](int quest, int part) {
        const int experience = Services::Instance->Player->XP();
        Begin();  // with what was saved
        EXPECT_TRUE(Quests::IsQuestPartActive(quest, part)) << quest;
        EXPECT_EQ(Services::Instance->Player->XP(), experience);
    };
    Services::Instance->QuestManager->StartQuest(1003);
    Services::Instance->QuestManager->ProgressQuest(1003, QuestSystem::QuestSolutionQuality::NotAnEnding, 2);
    GoTo({790, -3});  // Blackwin's house
    Challenge("Blackwin", {"blackwin-08"}, 1003, 2);
    ExpectPart(1003, 3);
    Wait(5);
    expectKept(1003, 3);

    // Quest 1004 is started by hand while 1003 stands at part 3, so he needn't meet Alaric before
    // he can fight Claes.
    Services::Instance->QuestManager->StartQuest(1004);
    Challenge("Claes", {}, 1004, 1);
    ExpectPart(1004, 2);
    expectKept(1004, 2);
}

TEST_F(StoryTests, AGraveByCandlelight) {
    BeginAt(8);
    // Quest 2006 isn't started by hand: it has to come of the talk and of the grave. The check
    // makes sure that it wasn't active from the beginning.
    EXPECT_FALSE(Quests::IsQuestActive(2006));
    Services::Instance->Player->SetPrimaryCurrency(1);
    TalkTo("Bertram", {"bertram-ask-grave", "bertram-give"});
    UseAt({38.6f, -10.2f});
    ExpectEnd(2006);
}

// Goes through every requirement of every quest that asks for a kill, beats whoever of that kind
// is there already, and then sets the quest to that part. Enough of them must come back, or the
// part must count as done. New quests are covered without a change here, as long as they use the
// two requirement types below.
TEST_F(StoryTests, WhoeverIsWantedIsThereThoughHeWasBeatenBefore) {
    using enum QuestSystem::QuestPartRequirementType;
    BeginAt(12);
    const auto quests = Services::Instance->QuestManager;
    // Beaten ones may still be in the manager's list, so only those active in the world count. The
    // result is a list of its own, which lets the loop below despawn enemies while it goes through
    // them.
    const auto find = [](NpcID kind) {
        std::vector<Engine::Ref<Character::NPC>> there;
        for (const auto& npc : Character::NPCManager::Instance->AllNpcs())
            if (npc && npc->NpcID() == kind && npc->Owner().IsActiveInHierarchy()) there.push_back(npc);
        return there;
    };
    int hunts = 0;
    for (const auto& quest : quests->Quests())
        for (const auto& part : quest->questParts)
            for (const auto& requirement : part->questPartRequirements) {
                if (requirement->Type != KilledEnemy && requirement->Type != KilledEnemyGlobal) continue;
                // The first text of a requirement names the kind, the second holds the number. If
                // that is "3" and two are there, the wait goes on until a third appears or the
                // part is no longer active.
                const auto kind = GameExtensions::ParseEnumFromString<NpcID>(requirement->questPartRequirementData1);
                for (const auto& npc : find(kind))
                    if (const auto enemy = Engine::RefCast<Character::Enemy>(npc)) {  // others fight only whom they have spoken to
                        // Defeat comes before despawning: an enemy who is merely gone would not be
                        // one who was beaten before, and that is the case to test.
                        enemy->OnDefeat();
                        enemy->ForceDespawn();
                    }
                quests->StartQuest(quest->id);
                // The first part is active as soon as the quest starts, so only later ones have to
                // be set.
                if (part != quest->questParts[0])
                    quests->ProgressQuest(quest->id, QuestSystem::QuestSolutionQuality::NotAnEnding, part->id);
                Until(quest->title + ", part " + std::to_string(part->id),
                    [&] {  // or it counts that he did it before
                        return find(kind).size() >= std::stoul(requirement->questPartRequirementData2) ||
                            !Quests::IsQuestPartActive(quest->id, part->id);
                    });
                ++hunts;
            }
    // If no requirement matched, the loops would run through without checking anything; this makes
    // that a failure.
    EXPECT_GT(hunts, 0);
}

TEST_F(StoryTests, WhoBeatTheBeekeeperBeforeHeHeardOfHimFreesTheBees) {
    BeginAt(8);
    Services::Instance->QuestManager->StartQuest(2003);
    auto& save = *Core::SaveManager::Instance->SaveDataDTO;
    (*save.defeatedEnemies)[NpcID::MurderousBeekeeper] = 1;  // as older saves have it: the quest still looks for him
    // Begin reads the save, so the count has to be written there first. It goes in after
    // StartQuest, and so the quest has begun without knowing of the defeat and must find out as it
    // loads.
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
    Begin();
    ExpectPart(2003, 2);
    TalkTo("Darmin", {"darmin-11"});
    ExpectEnd(2003);
}

TEST_F(StoryTests, HuurWritesDownWhoComesBack) {
    BeginAt(8);
    LookBelow();  // what he has seen before he was asked doesn't count; that he goes on with the same run later does
    TalkTo("Huur", {"huur-05", "huur-07"});
    ExpectPart(2004, 2);
    TalkTo("Huur", {"huur-07"});
    EXPECT_TRUE(Quests::IsQuestPartActive(2004, 2)) << "he hasn't been below yet";
    LookBelow();
    // No answer has to be named any more: after the second descent this talk alone must end the
    // quest.
    TalkTo("Huur");
    ExpectEnd(2004);
}

TEST_F(StoryTests, HuurBelievesWhoWentBelowBeforeAnUpdate) {
    BeginAt(8);
    LookBelow();
    const auto quests = Services::Instance->QuestManager;
    quests->StartQuest(2004);
    quests->ProgressQuest(2004, QuestSystem::QuestSolutionQuality::NotAnEnding, 2);
    // Written after the quest was set to part 2, so that it replaces whatever was noted then. With
    // 0 noted and one descent made, that one counts as new, though he made it before the quest
    // began.
    Core::SaveManager::Instance->SetValue("$descentsBeforeHuursErrand", 0.0f);
    TalkTo("Huur");
    ExpectEnd(2004);
}

TEST_F(StoryTests, HuursNoticeIsEnoughToGoBelowForHim) {
    BeginAt(8);
    // Here the quest begins without a talk, so Huur hasn't sent him. The descent that follows must
    // count all the same, and the first talk with Huur must already be the last.
    Services::Instance->QuestManager->StartQuest(2004);
    LookBelow();
    TalkTo("Huur");
    ExpectEnd(2004);
}

// Where no talk does, a notice says once how it goes on; nobody is sent after one whom he has beaten already.
TEST_F(StoryTests, SideQuestsSayWhatComesNext) {
    BeginAt(8);
    const auto quests = Services::Instance->QuestManager;
    const auto goOn = [&](int quest, int part) {
        quests->StartQuest(quest);
        quests->ProgressQuest(quest, QuestSystem::QuestSolutionQuality::NotAnEnding, part);
    };
    // Compares the whole text, and only of notices that are on the screen; one that is hidden but
    // still exists doesn't count as told.
    const auto isTold = [](const std::string& words) {
        return std::ranges::any_of(Engine::FindAll<NotificationEntry>(),
            [&](const auto& notice) { return notice->Owner().IsActiveInHierarchy() && notice->titleText->Text() == words; });
    };
    const auto ratigor = World::BrutalManager::Instance->WorldBrutals().front().Brutal;
    const std::string hunt = quests->GetQuest(2024)->questParts.back()->GetDescription();
    // With one kill noted, part 3 has nothing left to ask for and the quest must end by itself.
    // For 20 seconds its words are looked for each second, because a notice that came and went
    // would escape a single look at the end.
    ratigor->TimesKilled = 1;
    goOn(2024, 3);
    ExpectEnd(2024);
    for (int second = 0; second < 20; ++second, Wait(1)) EXPECT_FALSE(isTold(hunt));
    // Both have to be taken back before quest 2024 is used again below: with the kill still noted,
    // part 3 would end at once and nobody would be told of the hunt.
    ratigor->TimesKilled = 0;
    quests->ResetQuest(quests->GetQuest(2024));

    for (const auto& [quest, part] : {std::pair(2001, 2), {2002, 2}, {2003, 2}, {2024, 2}}) {
        goOn(quest, part);
        const std::string words = quests->GetActiveQuestPartForQuest(quest)->GetDescription();
        Until(words, [&] { return isTold(words); });
    }

    // The trophies lie over all notices: he is told as he leaves them.
    Services::Instance->Player->Owner().SetPosition({840, 0, 0});
    // He must stand in the room before the quest goes on, or the notice would come at once. The
    // way out at {840, -6} is the one that AWayBetweenTheStonesLeadsBelowTheStarAndBack takes as
    // well.
    Wait(1);
    goOn(2024, 3);
    for (int second = 0; second < 20; ++second, Wait(1)) EXPECT_FALSE(isTold(hunt));
    UseAt({840, -6});
    Until(hunt, [&] { return isTold(hunt); });
}

TEST_F(StoryTests, OnlyANewcomerBelowIsToldThatHeKnowsNothing) {
    BeginAt(8);
    GoBelow();
    const auto label = UIManager::Current()->HUD->Owner().ChildByName("Unsorted/Level Up/Button/New Skill");
    const auto lesson = label->ChildByName("Lesson Below/Words");
    EXPECT_TRUE(lesson->IsActiveInHierarchy());
    // Experience is added in tens until the first level is reached, so the test needn't know how
    // much that takes. While Until runs, he chooses his improvement himself.
    const auto diver = Services::Instance->CurrentPlayer;
    while (diver->Level() < 1) diver->SetXP(diver->XP() + 10);
    Until("he has chosen what he grows by", [&] { return diver->UnspentLevelUpImprovements() == 0 && label->IsActiveInHierarchy(); });
    // Asks for the lesson's own switch. IsActiveInHierarchy would also be false if only something
    // above it were hidden, and the lesson could then come back with its parent.
    EXPECT_FALSE(lesson->IsActive());
}

TEST_F(StoryTests, ThePumpkinsMarryEachYear) {
    // The clock is set before the world begins, so he enters it in the season already. In each
    // round 20 days lead from 26 October to 15 November, when the season is over, and 346 more to
    // 27 October of the next year: 366 in all.
    Clock.SetUtcTicks(Engine::DateTime(2024, 10, 26).Ticks());
    BeginAt(1);
    const auto backend = Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
    Wait(1);  // it signs in
    backend->GetClientBootstrapData({}, {});
    const Engine::Vector2 garden{-4.9f, -6.5f};
    for (int year = 0; year < 2; ++year) {
        UseAt(garden);
        ExpectPart(2005, 1);
        TalkTo("Agnes");
        // He comes to the garden too early on purpose: with only Agnes told, the part must stay as
        // it is.
        UseAt(garden);
        EXPECT_TRUE(Quests::IsQuestPartActive(2005, 1)) << "Bertram knows of nothing";
        TalkTo("Bertram");
        UseAt(garden);
        ExpectEnd(2005);
        Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(20).Ticks());
        // The end of the season has to take back the completed quest, or it could not begin again
        // in the second year.
        Until("the season is over", [] { return !Quests::IsQuestCompleted(2005); });
        Clock.SetUtcTicks(Engine::DateTime::UtcNow().AddDays(346).Ticks());
        Wait(5);
    }
}

TEST_F(StoryTests, WhoKnocksAtTheOakIsAnswered) {
    BeginAt(12);
    for (int visit = 1; visit <= 2; ++visit) {  // he is soon at home again
        UseAt({-86, 0.2f});
        // The notes keep all fights of the test, so there must be one against the Tenant after the
        // first visit and two after the second. A visit without a fight, or with two, shows at
        // once.
        EXPECT_EQ(std::ranges::count(Fights(), "Tenant", &FightNote::Opponent), visit);
    }
}

TEST_F(StoryTests, AWayBetweenTheStonesLeadsBelowTheStarAndBack) {
    BeginAt(8);
    Services::Instance->QuestManager->StartQuest(2024);
    Services::Instance->QuestManager->ProgressQuest(2024, QuestSystem::QuestSolutionQuality::NotAnEnding, 2);
    const Engine::Vector2 stones{-50.2f, 31.1f}, wayOut{840, -6};
    UseAt(stones);
    // The stones and the room lie about 890 apart, so a distance below 1 here, and below 2 on the
    // way back, can't come of merely walking up to the stones.
    EXPECT_LT(Engine::Vector2::Distance(Place(), {840, -4.7f}), 1);
    UseAt(wayOut);
    EXPECT_LT(Engine::Vector2::Distance(Place(), stones), 2);
}

TEST_F(StoryTests, NobodyIsLostWhoIsTornFromTheSceneAfterAlaric) {
    BeginAt(8);
    const auto quests = Services::Instance->QuestManager;
    quests->StartQuest(1003);
    quests->ProgressQuest(1003, QuestSystem::QuestSolutionQuality::NotAnEnding, 3);
    const auto scene = Engine::FindFirst<World::Cutscenes::PostAlaricBattleCutscene>();
    // The same scene is started and stopped six times, so whatever one round leaves behind also
    // gets in the way of the next.
    for (const double moment : {1.0, 3.5, 6.0, 8.5, 11.0, 16.0}) {
        SCOPED_TRACE(moment);
        scene->StartCutscene();
        Wait(moment);
        // If the scene were over already, stopping it would test nothing; each moment has to fall
        // within its course.
        ASSERT_TRUE(scene->IsRunning());
        scene->StopCutscene();
        Until("the world is his again", &PlayerByHimself::IsFree);
        // The HUD counts how often it was hidden. Only 0 shows that each hiding was taken back,
        // also when the scene was stopped between the two.
        EXPECT_EQ(UIManager::Current()->HUD->HideHudCounter(), 0);
        EXPECT_FALSE(Services::Instance->Player->PuppetController()->FrontAnimator()->GetBool(Util::AnimatorStrings::Kneel));
        // Depending on the moment, the quest may have gone on or not. Alaric must be there exactly
        // as long as part 3 wants him: missing, he would block the quest, and left over, he would
        // stand there twice in the story.
        EXPECT_EQ(static_cast<bool>(Character::NPCManager::Instance->FindClosestEnabledNPC("Alaric", {}, false)),
            Quests::IsQuestPartActive(1003, 3));
        EXPECT_FALSE(Character::NPCManager::Instance->FindClosestEnabledNPC("Auberon", {}, false));
    }
    ExpectPart(1003, 4);
    TalkTo("Milena");
    ExpectEnd(1003);
}

TEST_F(StoryTests, ASceneThatFailsOrLosesItsWorldLeavesNothingBehind) {
    BeginAt(8);
    for (const double moment : {2.0, 9.0})
        for (const bool fails : {true, false}) {
            SCOPED_TRACE(testing::Message() << moment << (fails ? " fails" : " is left"));
            // Looked up in each round, because Begin and the loading of another scene replace the
            // world and the scene with it.
            const auto scene = Engine::FindFirst<World::Cutscenes::PostAlaricBattleCutscene>();
            scene->StartCutscene();
            Wait(moment);
            ASSERT_TRUE(scene->IsRunning());
            if (fails) {
                // The error is announced before its cause: Auberon is taken away while the scene
                // still needs him.
                ExpectError("none was used");
                Character::NPCManager::Instance->FindClosestEnabledNPC("Auberon", {}, false)->Owner().Destroy();
            } else {
                Engine::SceneLoader::Load("StartScene");
                Engine::SceneLoader::FinishAll();
                Begin();
            }
            // Being free isn't all: a scene that broke off must not leave saving blocked either.
            Until("the world is his again", [] { return IsFree() && Core::SaveManager::Instance->CanSave(); });
            EXPECT_EQ(UIManager::Current()->HUD->HideHudCounter(), 0);
            // Auberon was destroyed in this world, so the next round needs a new one. In the other
            // case Begin has run already.
            if (fails) Begin();
        }
}

TEST_F(StoryTests, NobodyIsLostWhoIsTornFromTheCredits) {
    BeginAt(1);
    const auto scene = Engine::FindFirst<World::Cutscenes::EndingCutscene>();
    const auto credits = UI::GlobalCanvas::Instance->Owner().ChildByName("Credits")->ChildByName("Text");
    // The two moments lie on either side of 30: after 2 seconds there are no credits and no new
    // save yet, after 40 there must be both.
    for (const double moment : {2.0, 40.0}) {
        SCOPED_TRACE(moment);
        Services::Instance->NotificationsManager->AddNotification("900 XP", UI::NotificationType::Rewards);
        const int saves = Core::SaveManager::Instance->SaveDataDTO->saveCount;
        scene->StartCutscene();
        Wait(moment);
        ASSERT_TRUE(scene->IsRunning());
        EXPECT_EQ(credits->IsActive(), moment > 30);
        EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->saveCount > saves, moment > 30) << "he has seen the end";
        EXPECT_TRUE(Services::Instance->NotificationsManager->Owner().ChildByName("Plain")->IsActive()) << "it is read afterwards";
        scene->StopCutscene();
        Wait(0.2);
        Until("the world is his again", &PlayerByHimself::IsFree);
        EXPECT_FALSE(Engine::FindFirst<UI::OutroController>());
        EXPECT_FALSE(credits->IsActive());
        EXPECT_EQ(UIManager::Current()->HUD->HideHudCounter(), 0);
    }
}

TEST_F(StoryTests, TheMarketsPeopleAreGoodForMoreThanWares) {
    BeginAt(8);
    TalkTo("Joren", {"market-walk-with-me-for"});
    const auto joren = Character::NPCManager::Instance->FindClosestEnabledNPC("Joren", {}, false);
    // Noted before Joren sets out. The places below are measured from here, and at the end he has
    // to be back within 1 of it.
    const Engine::Vector2 fire = joren->Owner().Position();
    GoTo(fire + Engine::Vector2(7, 0));
    Wait(2);
    // He has gone 7 away from the fire. Had Joren stayed there, more than 6 would lie between
    // them, so less than 4 means that he came along.
    EXPECT_LT(Engine::Vector2::Distance(joren->Owner().Position(), Place()), 4);
    for (const auto& [place, use] : {std::pair(Engine::Vector2(14.8f, 4.2f), "Rest"), {Engine::Vector2(12.1f, 3.2f), "Read"}}) {
        GoTo(fire + place, 0.3f);
        Wait(2);  // until he has caught up
        const auto& offers = UIManager::Current()->InteractableActions();
        ASSERT_FALSE(offers.empty()) << use;
        EXPECT_EQ(offers.back()->GetLabel(), use);
    }
    TalkTo("Joren", {"market-go-back-to-your"});
    EXPECT_LT(Engine::Vector2::Distance(joren->Owner().Position(), fire), 1);

    const auto player = Services::Instance->Player;
    // With a single point of health left, only a night that heals him fully makes the two numbers
    // equal.
    player->SetHealth(1);
    TalkTo("Tamsin", {"market-09", "market-may-i-sleep-here"});
    EXPECT_EQ(player->Health(), player->MaxHealth());
    EXPECT_FALSE(player->IsRestingAtShrine());
}

TEST_F(StoryTests, UprightNobodysFaceIsBehindTheAnswers) {
    BeginAt(8);
    ExpectFacesAboveAnswers();
    for (const std::string name : {"Milena", "Ludwig", "Agnes", "Pelle", "Darmin", "Bertram", "Huur", "Joren", "Tamsin"})
        TalkTo(name, {"market-13"});
    // The checks themselves sit in the hook, so the test has to prove that enough questions were
    // asked at all.
    EXPECT_GT(Questions, 10);
}
