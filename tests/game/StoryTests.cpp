// The main line of the story, from the first step to the credits, played in the real world.
#include "game/character/NpcID.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/progression/QuestManager.h"
#include "tests/game/PlayerByHimself.h"

using Character::NpcID;
using Quests = QuestSystem::QuestManager;

class StoryTests : public PlayerByHimself {
protected:
    void ExpectPart(int quest, int part) {
        Until(
            "quest " + std::to_string(quest) + ", part " + std::to_string(part), [=] { return Quests::IsQuestPartActive(quest, part); },
            60);
    }
    void ExpectEnd(int quest) {
        Until("the end of quest " + std::to_string(quest), [=] { return Quests::IsQuestCompleted(quest); }, 60);
    }

    void ALightInTheWindow() {
        TalkTo("Milena");
        ExpectPart(1001, 1);
        TalkTo("Ludwig");
        ExpectPart(1001, 2);
        UseAt({4.7f, 0.7f});  // the pipe
        ExpectPart(1001, 3);
        TalkTo("Ludwig");
        Equip(6, ItemSlotType::HandHeldRight);
        Equip(60, ItemSlotType::HandHeldLeft);
        TalkTo("Ludwig");
        ExpectPart(1001, 5);
        UseAt({-11.6f, 3});   // the bakery
        UseAt({606, -3.2f});  // its cellar
        Hunt(NpcID::DuraruruvuRat, 3);
        ExpectPart(1001, 6);
        UseAt({631.4f, 4.2f});
        UseAt({600, -4});
        TalkTo("Milena");
        ExpectEnd(1001);
    }

    void WhatMends() {
        TalkTo("Agnes");
        ExpectPart(1002, 2);
        Hunt(NpcID::Wolf, 3);
        ExpectPart(1002, 3);
        UseAt({-88, 35.4f});  // the den
        Hunt(NpcID::WolfMother);
        ExpectPart(1002, 4);
        UseAt({680, -6.5f});
        TalkTo("Agnes", {"agnes-quest-11"});
        ExpectEnd(1002);
    }

    void ThreeKnocks() {
        TalkTo("Bertram");
        ExpectPart(1003, 2);
        UseAt({93, 1.6f});  // Blackwin's house
        TalkTo("Blackwin", {"blackwin-08"});
        ExpectPart(1003, 3);
        UseAt({790, -6.5f});
        TalkTo("Alaric");
        ExpectEnd(1003);
    }

    void TheFourthKnock() {
        TalkTo("Claes");
        ExpectPart(1004, 2);
        GoTo({0, 3});
        ExpectPart(1004, 3);
        UseAt({-11.6f, 2.9f});  // the door with a candle beside it
        ExpectEnd(1004);
        Until("the world goes on", &PlayerByHimself::IsFree, 300);
    }
};

TEST_F(StoryTests, TheMainLineCanBePlayedToItsEnd) {
    Begin();
    ALightInTheWindow();
    WhatMends();
    ThreeKnocks();
    TheFourthKnock();
    PrintFights();
}
