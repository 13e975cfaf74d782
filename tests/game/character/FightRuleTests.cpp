/*
 * Pins down the numbers of a fight: armor, attack rolls, damage, healing, status effects, buildups
 * and focus. Two unarmed fighters stand against each other, the hero as the source of blows and
 * buildups and the foe as the one who bears them. Blows take effect at once, while effects work
 * and count down only when a turn ends, so tests apply something, end a turn and look at the foe
 * again. Luck comes from seeded generators, whose state the tests compare.
 */
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/Damage.h"
#include "game/character/ModificationType.h"
#include "game/core/signals/AttackSignals.h"
#include "game/items/DamageType.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/items/HeldInHand.h"
#include "game/items/PersistentItem.h"
#include "game/util/Formulas.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using namespace Battles::StatusEffects;
using namespace Battles::StatusEffects::BuildupStatusEffects;
using Character::CharacterStat;
using Character::Damage;
using Character::DamageSourceType;
using Character::ModificationType;
using Util::Formulas;

namespace {

// Has bare hands and a fixed fist damage of 10, so that no item's values enter the results.
class Fighter : public Character::Character {
public:
    float GetFistDamage() const override { return 10; }
    Engine::Shared<PersistentItem> GetHandHeld(::HeldInHand, bool) const override { return {}; }
};

// Notes at which of its carrier's turns it works.
class Curse : public StatusEffect {
public:
    // The carrier stands for both characters that the base class asks for.
    Curse(Engine::Ref<::Character::Character> target, int turns) : StatusEffect(target, target, turns) {}
    ::Battles::StatusEffects::StatusEffectId StatusEffectId() const override { return ::Battles::StatusEffects::StatusEffectId::Death; }
    ::Battles::StatusEffects::StatusEffectType StatusEffectType() const override {
        return ::Battles::StatusEffects::StatusEffectType::Negative;
    }
    std::string StatusEffectName() const override { return ""; }
    std::string StatusEffectDescription() const override { return ""; }
    bool IsRemovable() const override { return !IsStubborn; }
    bool DoNotCleanUpAtDeath() const override { return IsStubborn; }
    // A stubborn curse can't be removed and also survives its carrier's death.
    bool IsStubborn = false;
    std::string Icons;

protected:
    Engine::Routine TickTurnsInternal() override {
        // Noted while the effect works, so the digits show how many turns were left at that
        // moment.
        Icons += StatusEffectIconText();
        co_return;
    }
};

}

REFLECT(Fighter, Character::Character)
END

class FightRuleTests : public WorldTest {
protected:
    FightRuleTests() {
        Hero = Engine::Object::Create("Hero")->Add<Fighter>();
        Foe = Engine::Object::Create("Foe")->Add<Fighter>();
        Frames(2);
        // Otherwise he might dodge now and then, and the expected numbers would depend on luck.
        Foe->SetCharacterStat(CharacterStat::DodgeChance, 0);
    }
    // The ticking is a routine that spreads over time, so the clock has to run on before anything
    // can be checked.
    void EndTurn() {
        Engine::StartRoutine(Foe->TickStatusEffects());
        Seconds(0.6);
    }
    Damage Hurt(int value) { return Foe->TakeDamage({DamageSourceType::Direct, DamageType::Blunt, value, Hero, Foe}); }

    Engine::Ref<Fighter> Hero, Foe;
};

TEST_F(FightRuleTests, ArmorTakesAPartOfEachBlow) {
    // The first 30 points take one percent each, but then armor is worth less and less: 80 points
    // take about half, and even 20050 let 40 of 100 through.
    for (const auto& [armor, damage] : {std::pair(0.0f, 100.0f), {30, 70}, {80, 49.97f}, {20050, 40}}) {
        Foe->SetCharacterStat(CharacterStat::Armor, armor);
        EXPECT_NEAR(Formulas::GetDamageWithArmorAndResistances(Hero, Foe, 100, DamageType::Blunt, false, true, true), damage, 0.01f)
            << armor;
    }
    // The armor of the last row is still on him, and a penetration of 50 halves it: 20050 / 2 =
    // 10025.
    Foe->AddBuildup(Hero, HandHeldMechanicType::Penetrate, 0, 50);
    EXPECT_FLOAT_EQ(Formulas::GetCharacterArmor(Foe), 10025);
}

TEST_F(FightRuleTests, AnAttackDrawsOneNumberForEachThingThatMayHappen) {
    // Full resistance would leave nothing of the blow, yet the result is 1. A critical chance of 1
    // makes the outcome certain, although the number is still drawn.
    Foe->SetCharacterStat(CharacterStat::BluntResistance, 1);
    Hero->SetCharacterStat(CharacterStat::CritChance, 1);
    // How many things may happen: nothing, only a critical hit, or dodging, blocking and a
    // critical hit. The same number of draws from the same seed gives the state to expect; one
    // draw more or less would shift all luck that follows.
    for (const int allowed : {0, 1, 3}) {
        Engine::Random::Seed(7);
        for (int i = 0; i < allowed; ++i) Engine::Random::Value();
        const auto expected = Engine::Random::State();
        Engine::Random::Seed(7);
        Formulas::Attack attack;
        attack.BaseDamage = 40;
        attack.CanDodge = attack.CanBlock = allowed > 1;
        attack.CanCrit = allowed > 0;
        const auto result = Formulas::GetAttackResult(Hero, Foe, attack);
        EXPECT_EQ(Engine::Random::State(), expected);
        EXPECT_TRUE(result.IsHit());
        EXPECT_EQ(result.isCrit, allowed > 0);
        EXPECT_EQ(result.damage, 1) << "a hit always hurts a little";
    }
}

TEST_F(FightRuleTests, FightsHaveTheirOwnLuck) {
    const auto roll = [] {
        // Two scopes at once, because nested ones must neither restart the fight's sequence nor
        // lose the game's.
        const Battles::BattleRandom::Scope outer, inner;
        return Engine::Random::Value();
    };
    Engine::Random::Seed(1);
    const float next = Engine::Random::Value();
    // Back to the same seed, so that the first draw after both rolls shows whether they touched
    // the game's own generator.
    Engine::Random::Seed(1);
    Battles::BattleRandom::SetSeed(42);
    const float first = roll(), second = roll();
    EXPECT_EQ(Engine::Random::Value(), next) << "the rest of the game doesn't notice";
    Battles::BattleRandom::SetSeed(42);
    EXPECT_EQ(roll(), first);
    // A draw outside the fight must not shift the second roll either.
    Engine::Random::Value();
    EXPECT_EQ(roll(), second);
}

TEST_F(FightRuleTests, DeathComesOnceAndTakesMostEffectsAlong) {
    const auto curse = Engine::MakeShared<Curse>(Foe, -1), stubborn = Engine::MakeShared<Curse>(Foe, -1);
    stubborn->IsStubborn = true;
    Foe->AddStatusEffect(curse);
    Foe->AddStatusEffect(stubborn);
    Foe->AddBuildup(Hero, HandHeldMechanicType::Rend, 0, 30);
    // The whole blow is reported, although he had only 100 health to lose.
    EXPECT_EQ(Hurt(130).Value, 130);
    EXPECT_EQ(Foe->Health(), 0);
    EXPECT_THAT(Foe->StatusEffects(), testing::ElementsAre(stubborn));
    EXPECT_EQ(Foe->GetBuildupPercent(HandHeldMechanicType::Rend), 0);
    // The dead take no new buildup.
    EXPECT_FALSE(Foe->AddBuildup(Hero, HandHeldMechanicType::Rend, 0, 30));
    // The second argument decides whether the dead can be healed. Without it he gets 0, with it he
    // stands up with 20, and after that 200 points fill only the missing 80.
    EXPECT_EQ(Foe->Heal(20, false, true), 0);
    EXPECT_EQ(Foe->Heal(20, true, true), 20);
    EXPECT_EQ(Foe->Heal(200, false, true), 80);
}

TEST_F(FightRuleTests, EffectsWorkBeforeTheyCountDown) {
    const auto curse = Engine::MakeShared<Curse>(Foe, 3);
    Foe->AddStatusEffect(curse);
    // Two turns more than the curse lasts, to show that it doesn't work again after its end.
    for (int turn = 0; turn < 5; ++turn) EndTurn();
    EXPECT_EQ(curse->Icons, "321");
    EXPECT_EQ(Foe->GetStatusEffectsCount(), 0);

    const auto fear = Engine::MakeShared<CharacterStatStatusEffect>(Hero, Foe, StatusEffectId::GenericCharacterStatModification,
        StatusEffectType::Negative,
        CharacterStatStatusEffect::Modifications{
            {CharacterStat::MaxHealth, ModificationType::Additive, -40}, {CharacterStat::MaxHealth, ModificationType::Additive, 5}},
        1);
    Foe->AddStatusEffect(fear);
    // The sum of both changes would leave 65. It is 60, so of the two on the same stat only the
    // -40 counts.
    EXPECT_EQ(Foe->MaxHealth(), 60);
    EXPECT_EQ(Foe->Health(), 60);
    EndTurn();
    EXPECT_EQ(Foe->MaxHealth(), 100);
}

TEST_F(FightRuleTests, AFullWoundBurstsWithTheMeanOfAllBlows) {
    Foe->AddBuildup(Hero, HandHeldMechanicType::Bleed, 2, 50);
    EXPECT_EQ(Foe->GetCharacterStat(CharacterStat::Bleed), 50);
    EXPECT_EQ(Foe->Health(), 100);
    // 50 + 70 passes 100 and the wound bursts. The mean of 2 and 4 is 3, and 5 times that is 15.
    Foe->AddBuildup(Hero, HandHeldMechanicType::Bleed, 4, 70);
    EXPECT_EQ(Foe->Health(), 100 - 15) << "5 times the weapons' damage";
    EXPECT_FALSE(Foe->GetBuildupStatusEffect(HandHeldMechanicType::Bleed));
}

TEST_F(FightRuleTests, PoisonHurtsMoreTheFullerItIs) {
    Foe->AddBuildup(Hero, HandHeldMechanicType::Poison, 20, 50);
    EndTurn();
    EXPECT_EQ(Foe->Health(), 100 - 11);
    // Poison fades by itself, here from 50 to 48.45 in one turn.
    EXPECT_NEAR(Foe->GetCharacterStat(CharacterStat::Poison), 48.45f, 0.001f);
    Foe->SetHealth(0);
    EndTurn();
    EXPECT_EQ(Foe->GetCharacterStat(CharacterStat::Poison), 0);
}

TEST_F(FightRuleTests, AFullStunWaitsUntilItHasCostATurn) {
    Foe->AddBuildup(Hero, HandHeldMechanicType::Stun, 0, 120);
    ASSERT_TRUE(Foe->IsStunned(true));
    EndTurn();
    // It was filled with 120 but counts as full at 1, and it stays full because no turn has been
    // lost to it yet.
    EXPECT_EQ(Foe->GetBuildupPercent(HandHeldMechanicType::Stun), 1);
    // Says by hand what a lost turn would say; only then does the end of the turn empty it.
    Foe->GetStatusEffect<StunnedStatusEffect>()->SetHasTriggered(true);
    EndTurn();
    EXPECT_EQ(Foe->GetBuildupPercent(HandHeldMechanicType::Stun), 0);
    EXPECT_FALSE(Foe->IsStunned(true));
    Foe->AddBuildup(Hero, HandHeldMechanicType::Stun, 0, 100);
    EXPECT_TRUE(Foe->IsStunned(true)) << "once more";
}

TEST_F(FightRuleTests, FocusIsPaidByTheTimeABlowIsHeld) {
    EXPECT_EQ(Formulas::GetFocusCostForRegularAttackHoldTime(0.25f, false), 15);
    EXPECT_EQ(Formulas::GetFocusCostForRegularAttackHoldTime(0.25f, true), 20);
    EXPECT_EQ(Formulas::GetFocusRegen(Hero, false), 8);
    EXPECT_EQ(Formulas::GetFocusRegen(Hero, true), 24);
    // Without a weapon the fists count: 10, give or take 3.
    EXPECT_EQ(Formulas::GetCharacterAttackDamageRangeWithHandHeld(Hero, nullptr, 0, 0, 1, DamageType::None), std::pair(7, 13));
}
