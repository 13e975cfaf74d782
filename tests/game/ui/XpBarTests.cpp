/*
 * Tests how the experience bar follows a character: it takes the value at once when the character
 * is set, counts up over frames when experience is gained later, and holds back while a talk is
 * going on. ProxyValue is the total the bar has counted to, so it lags behind XP until the count
 * ends. The fixture builds a small world from text and looks up the bar after that world has
 * settled.
 */
#include "engine/ui/Slider.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterTables.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/ui/menus/XpBar.h"
#include "tests/game/ui/InterfaceTest.h"

using ::Character::Experience;

class XpBarTests : public InterfaceTest {
protected:
    XpBarTests() {
        AddContent("dialogue/Test.dialogue", "node: Lesson\n<<add_xp 7>>\n<<wait_frames 60>>\n");
        StartWorld(1,
            "  Talks: {GameDialogueRunner: }\n  Screen: {Canvas: , children: {Bar: {template: ui/ExperienceBar}}}\n  Diver: "
            "{DungeonPlayer: }\n");
        ::Services::Instance->DialogueRunner = Find<GameDialogueRunner>();
        SettleWorld();
        _bar = Find<UI::XpBar>("Bar");
    }
    static std::string Label(const char* name) { return Thing(name)->Get<Engine::UiText>()->Text(); }

    Engine::Ref<UI::XpBar> _bar;
};

TEST_F(XpBarTests, CountsUpToWhatWasLearned) {
    const auto player = ::Character::Player::Current();
    const int second = Experience::GetCumulativeXpForLevel(2);
    player->SetXP(second - 10);
    _bar->SetCharacter(player);
    EXPECT_EQ(_bar->ProxyValue(), second - 10) << "at once";
    player->SetXP(second + 4);
    EXPECT_EQ(_bar->ProxyValue(), second - 10);
    Frames(10);
    const int between = _bar->ProxyValue();
    EXPECT_GT(between, second - 10);
    EXPECT_LT(between, second + 4);
    player->SetXP(second + 30);
    Frames(1);
    EXPECT_GE(_bar->ProxyValue(), between) << "it goes on from there";
    Frames(60);
    EXPECT_EQ(_bar->ProxyValue(), second + 30);
    // The track counts from the start of the level: second + 30 lies 30 above the threshold of
    // level 2.
    EXPECT_EQ(Find<Engine::Slider>("Track")->Value(), 30);
    EXPECT_EQ(Label("Level"), "2");
    player->SetXP(second + 31);  // the count can begin again after its end
    Frames(60);
    EXPECT_EQ(_bar->ProxyValue(), second + 31);
    ::Services::IsStarting = true;  // a save is read
    player->SetXP(second + 40);
    EXPECT_EQ(_bar->ProxyValue(), second + 40);
    ::Services::IsStarting = false;
    // Without a character the bar keeps what it showed last, so the gain to second + 50 no longer
    // reaches it.
    _bar->SetCharacter(nullptr);
    player->SetXP(second + 50);
    Frames(60);
    EXPECT_EQ(_bar->ProxyValue(), second + 40);
}

TEST_F(XpBarTests, OnlyDungeonsLeadPastTheHighestLevel) {
    // Five above the threshold of the level after the highest. The player stays at 50 with a full
    // track; the dungeon character reaches 51 with 5 on it.
    const int total = Experience::GetCumulativeXpForLevel(Experience::GetMaxLevel() + 1) + 5;
    const auto player = ::Character::Player::Current();
    player->SetXP(total);
    _bar->SetCharacter(player);
    EXPECT_EQ(Find<Engine::Slider>("Track")->Fraction(), 1);
    EXPECT_EQ(Label("Level"), "50");
    const auto diver = Find<::Character::DungeonPlayer>();
    diver->SetXP(total);
    _bar->SetCharacter(diver);
    EXPECT_EQ(Label("Level"), "51");
    EXPECT_EQ(Find<Engine::Slider>("Track")->Value(), 5);
}

TEST_F(XpBarTests, WhatATalkTaughtIsCountedAfterIt) {
    _bar->SetCharacter(::Character::Player::Current());
    ::Services::Instance->DialogueRunner->StartDialogue("Lesson");
    // The talk gives 7 and then waits 60 frames: after 50 it is still going on, after 80 it is
    // over, and the count has to finish within the 1.2 seconds that follow.
    Frames(50);
    EXPECT_EQ(::Character::Player::Current()->XP(), 7);
    EXPECT_EQ(_bar->ProxyValue(), 0);
    Frames(30);
    EXPECT_EQ(_bar->ProxyValue(), 0) << "it takes a breath";
    Seconds(1.2);
    EXPECT_EQ(_bar->ProxyValue(), 7);
}
