#include "engine/ui/UiText.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/PanelFitter.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/menus/SkillsView.h"
#include "game/ui/menus/SkillsViewEntry.h"
#include "game/ui/menus/SkillsViewInspector.h"
#include "tests/game/ui/InterfaceTest.h"

#include <set>

class GrowthPageTests : public InterfaceTest {
protected:
    GrowthPageTests() {
        StartWorldWithInterface();
        SettleWorld();
        Player().SetXP(Character::Experience::GetCumulativeXpForLevel(2));
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static UI::LevelUpPopup& Popup() { return *Services::Instance->UIManager()->LevelUpPopup; }
    static auto Cards() { return Popup().Owner().FindAllBelow<UI::LevelUpPopupEntry>(true); }
    static std::vector<Character::CharacterLevelUpImprovement> Dealt() {
        std::vector<Character::CharacterLevelUpImprovement> dealt;
        for (const auto& card : Cards()) dealt.push_back(card->CharacterLevelUpImprovement());
        return dealt;
    }
};

TEST_F(GrowthPageTests, WhoHesitatesFindsTheSameCardsAgain) {
    Popup().Open();
    const auto first = Dealt();
    ASSERT_EQ(std::set(first.begin(), first.end()).size(), 3u) << "three different ones";
    Popup().Close();
    Popup().Open();
    EXPECT_EQ(Dealt(), first);
}

TEST_F(GrowthPageTests, TwoFingersTakeOneCardAndTheLastChoiceLeadsToTheSkills) {
    Popup().Open();
    Frames(2);
    Cards()[0]->OnClick();
    Cards()[1]->OnClick();
    EXPECT_EQ(Player().UnspentLevelUpImprovements(), 1);
    Seconds(1.5);
    EXPECT_TRUE(Popup().Owner().IsActive()) << "the second level has its own cards";
    Cards()[1]->OnClick();
    Seconds(1.5);
    EXPECT_EQ(Player().UnspentLevelUpImprovements(), 0);
    EXPECT_FALSE(Popup().Owner().IsActive());
    EXPECT_TRUE(Services::Instance->UIManager()->AccessView<CharacterView>()->IsOpen());
}

// Then only health, damage and armour are left.
TEST_F(GrowthPageTests, WhoHasAllOfTheRestChoosesAmongTheThreeMainOnes) {
    using enum Character::CharacterLevelUpImprovement;
    const std::set<Character::CharacterLevelUpImprovement> main{MaxHealth, MaxDamage, Armor};
    for (const auto kind : {PrimaryCurrencyDrop, ExperienceDrop, MaxFocus, DodgeChance, CritChance, FocusRegen})
        Player().LevelUpImprovements[kind] = Character::CharacterLevelUpImprovementExtensionMethods::GetMaxAmount(kind);
    Popup().Open();
    auto dealt = Dealt();
    EXPECT_EQ(std::set(dealt.begin(), dealt.end()), main);
    --Player().LevelUpImprovements[MaxFocus];
    Popup().Open();
    dealt = Dealt();
    EXPECT_EQ(dealt[1], MaxFocus);
    EXPECT_TRUE(main.contains(dealt[2]) && dealt[2] != dealt[0]);
}

TEST_F(GrowthPageTests, UprightTheTreeAndWhatItTellsTakeTurns) {
    Engine::Screen::SetOrientation(Engine::ScreenOrientation::Portrait);
    Engine::Screen::Simulate(Engine::Screen::Device{1080, 2400, {}, Engine::DeviceOrientation::Portrait});
    const auto menu = Services::Instance->UIManager()->AccessView<CharacterView>();
    menu->OpenSkillsTab();
    menu->Open();
    Frames(2);
    const auto page = Find<UI::SkillsView>();
    const auto panels = page->Owner().FindBelow<UI::Util::PanelFitter>()->Owner().Children();
    const auto shows = [&](bool tree, bool text) { return panels.at(0)->IsActive() == tree && panels.at(1)->IsActive() == text; };
    EXPECT_TRUE(shows(true, false));
    panels.at(0)->FindBelow<UI::SkillsViewEntry>()->InspectSkill();
    Seconds(0.5);
    EXPECT_TRUE(shows(false, true));
    page->Inspector()->Close();
    Seconds(0.5);
    EXPECT_TRUE(shows(true, false));
    TakeGamepad();
    Frames(1);
    EXPECT_TRUE(shows(true, true)) << "a pad walks from skill to skill and reads on the way";
}
