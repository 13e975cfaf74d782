// Whole fights, from the first growl to the loot.
#include "tests/game/battles/FightTest.h"

#include "game/core/save/SaveManager.h"

using Battles::BattlePhase;
using Character::CharacterStat;

class SingleFightTests : public FightTest {};

TEST_F(SingleFightTests, AVictoryBringsExperienceAndFreesTheWorld) {
    const int experience = Player->XP();
    const auto place = Player->Owner().Position();
    Player->SetCharacterStat(CharacterStat::MaxHealth, 200);
    Player->SetHealth(200);
    Fight->StartEnemyFight(Wolf());
    EXPECT_EQ(Fight->BattlePhase(), BattlePhase::Setup);
    EXPECT_FALSE(Core::SaveManager::Instance->CanSave());
    FightOn();
    Seconds(3);
    EXPECT_FALSE(Fight->IsBattleActive());
    EXPECT_EQ(Player->XP(), experience + 5);
    EXPECT_EQ(Wolf()->TimesKilled, 1);
    EXPECT_FALSE(Wolf()->Owner().IsActive());
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
    EXPECT_LT((Player->Owner().Position() - place).Length(), 0.5f);
}
