#include "engine/ui/UiText.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/LevelUpPopup.h"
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
