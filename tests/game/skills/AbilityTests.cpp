// What each ability leaves behind, at the first use and the second.
#include "tests/game/skills/SkillTest.h"

#include "engine/object/ValueType.h"
#include "engine/scene/AssetStore.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/Signals.h"
#include "game/progression/ChallengeManager.h"
#include "game/skills/npc/ConditionalNpcAbility.h"
#include "game/skills/npc/NpcSkillSet.h"

using Battles::StatusEffects::StatusEffectId;

// Outside the fixture because the bound listener is a plain function. Whoever counts has to set it
// to 0 first.
static int Hits = 0;
static void CountHit(Character::Damage) { ++Hits; }

// Gives the player a sword in each hand and compares the effects that abilities leave on either
// side.
class AbilityTests : public SkillTest {
protected:
    AbilityTests() { Arm(HandHeldType::Sword, HandHeldType::Sword); }
    // Takes away effects and build-ups alike, so that the next case starts from nothing and its
    // first use is really the first.
    void Forget(const Who& who) {
        who->ClearAllSelfOwnedStatusEffects(false, false);
        who->ResetBuildUps();
    }
    // How many of them, and for how long the first one stays.
    static std::pair<int, int> Carries(const Who& who, StatusEffectId effect) {
        // GetStatusEffect may find none, and then the turns are given as 0.
        const auto carried = who->GetStatusEffect(effect);
        return {who->GetStatusEffectCount(effect), carried ? carried->TurnsLeft() : 0};
    }
};

TEST_F(AbilityTests, EachDoesItsWorkAndASecondUseAddsToTheFirst) {
    using Count = std::pair<int, int>;
    // Once and Twice are pairs of count and turns left. Most second uses are seen in the turns:
    // Thorns goes from 3 to 6 and stays one effect. BatSwarm adds another effect instead, two with
    // 6 turns, while Root, Silence, Setup and AbyssalResonance look the same after both uses.
    const struct {
        Skill Ability;
        StatusEffectId Effect;
        bool IsOnEnemy;
        Count Once, Twice;
    } cases[] = {
        {Skill::Root, StatusEffectId::Root, true, {1, 2}, {1, 2}},
        {Skill::Silence, StatusEffectId::Silence, true, {1, 2}, {1, 2}},
        {Skill::Setup, StatusEffectId::Setup, true, {1, -1}, {1, -1}},
        {Skill::LinkHealth, StatusEffectId::LinkHealth, true, {1, 3}, {1, 6}},
        {Skill::BatSwarm, StatusEffectId::BatSwarm, true, {1, 6}, {2, 6}},
        {Skill::Ethereal, StatusEffectId::Ethereal, false, {1, 3}, {1, 6}},
        {Skill::Afterlife, StatusEffectId::Afterlife, false, {1, 3}, {1, 6}},
        {Skill::Thorns, StatusEffectId::Thorns, false, {1, 3}, {1, 6}},
        {Skill::AbyssalResonance, StatusEffectId::AbyssalResonance, false, {1, 5}, {1, 5}},
        {Skill::Bite, StatusEffectId::Bite, false, {1, 5}, {1, 10}},
    };
    // Short frames and very long ones have to lead to the same result, so nothing may depend on a
    // moment that a frame of a third of a second skips.
    for (const double frame : {0.02, 1.0 / 3})
        for (const auto& c : cases) {
            SCOPED_TRACE(Engine::EnumName(c.Ability));
            const Who carrier = c.IsOnEnemy ? Who(Wolf()) : Who(Player);
            // Nothing is cleared between the two uses; the second has to meet what the first left
            // behind.
            for (const Count& expected : {c.Once, c.Twice}) {
                EXPECT_TRUE(Perform(Use(c.Ability, Player), frame));
                EXPECT_EQ(Carries(carrier, c.Effect), expected);
            }
            Forget(Player);
            Forget(Wolf());
        }
}

TEST_F(AbilityTests, BlowsHurtAndEndWhateverBecomesOfTheEnemy) {
    for (const Skill ability : {Skill::Smite, Skill::Ambush, Skill::Evoke, Skill::Sunlight, Skill::Bite, Skill::RegularSword}) {
        SCOPED_TRACE(Engine::EnumName(ability));
        // Makes a new instance for each call, since every ability is performed twice. The plain
        // sword blow is built by the fight itself and not by Use.
        const auto use = [&] {
            return ability == Skill::RegularSword ? Fight->GetRegularWeaponAttackInstance(Player, Wolf(), HeldInHand::Right, 0, 0, true)
                                                  : Use(ability, Player);
        };
        const int before = Wolf()->Health();
        EXPECT_TRUE(Perform(use()));
        EXPECT_LT(Wolf()->Health(), before);
        // The next blow is sure to kill, and the ability still has to come to its end. Health must
        // stop at exactly 0.
        Wolf()->SetHealth(1);
        EXPECT_TRUE(Perform(use(), 1.0 / 3));
        EXPECT_EQ(Wolf()->Health(), 0);
        // The same wolf serves for the next ability and has to be back at full health.
        Wolf()->Heal(Wolf()->MaxHealth(), true, false);
    }
}

// It strikes with plain blows, and the day's task asks for it by name.
TEST_F(AbilityTests, AKillWithSmiteIsCountedAsOne) {
    Engine::Object::Create("Tasks")->Add<Challenges::ChallengeManager>();
    // Lets the new manager have a frame before the kill it is meant to see.
    Frames(1);
    Wolf()->SetHealth(1);
    Fight->PerformAbilities({Use(Skill::Smite, Player)});
    Seconds(4);
    const auto& today = *Core::SaveManager::Instance->SaveDataDTO->dailyStats;
    // The one death is entered twice, under the ability and under the plain blow that dealt it.
    EXPECT_EQ(today.GetSkillKills(Skill::Smite), 1);
    EXPECT_EQ(today.GetSkillKills(Skill::RegularSword), 1);
}

// Six wolves, one for each pairing of three abilities and two users, because every pass destroys
// the one it fights.
class VanishingEnemyTests : public SkillTest {
protected:
    VanishingEnemyTests() : SkillTest(6) {}
};

TEST_F(VanishingEnemyTests, TheFightEndsInTheMiddleOfAnything) {
    int wolf = 0;
    for (const Skill ability : {Skill::Smite, Skill::Ambush, Skill::Bite})
        for (const bool isWolfs : {false, true}) {
            SCOPED_TRACE(Engine::EnumName(ability) + (isWolfs ? " of the wolf" : ""));
            const Who enemy = Wolf(++wolf);
            // The fight with the first wolf is already on. Each later one is started here and must
            // reach the player's turn before anything is performed.
            if (wolf > 1) {
                Fight->StartFight(Player, enemy);
                ASSERT_TRUE(WaitForPlayersTurn());
            }
            // Set by hand because the ability goes straight to the fight without the player
            // choosing it.
            Fight->PlayerHasChosenActionThisTurn = true;
            Fight->PerformAbilities({Use(ability, isWolfs ? enemy : Who(Player))});
            Seconds(0.6);
            // The wolf disappears 0.6 seconds after the ability was begun. The fight then has up
            // to ten seconds to notice and end.
            enemy->Owner().Destroy();
            for (int second = 0; second < 10 && Fight->IsBattleActive(); ++second) Seconds(1);
            ASSERT_FALSE(Fight->IsBattleActive());
            // Gives anything still running time to meet the missing wolf before the next fight
            // begins.
            Seconds(2);
        }
}

// One wolf, and a player made from the characters/Player template. The hands are armed in each
// test, as throwing empties them.
class HandTests : public SkillTest {
protected:
    HandTests() : SkillTest(1, "template: characters/Player") {}
};

TEST_F(HandTests, AThrownWeaponIsGoneForSomeTurns) {
    for (const double frame : {0.02, 1.0 / 3}) {
        Arm(HandHeldType::Sword);
        const int before = Wolf()->Health();
        EXPECT_TRUE(Perform(Use(Skill::Throw, Player), frame));
        const int lost = before - Wolf()->Health();
        EXPECT_GT(lost, 0);
        EXPECT_FALSE(Player->GetHandHeld(HeldInHand::Right));
        // The second throw still ends properly, but the wolf loses nothing more and no second
        // Recall is added.
        EXPECT_TRUE(Perform(Use(Skill::Throw, Player), frame)) << "with an empty hand";
        EXPECT_EQ(before - Wolf()->Health(), lost);
        EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::Recall), 1);
        // The hand is looked at before each tick, so it must still be empty after two of them.
        // Only the third brings the sword back.
        for (int turn = 0; turn < 3; ++turn) {
            EXPECT_FALSE(Player->GetHandHeld(HeldInHand::Right));
            Engine::StartRoutine(Player->TickStatusEffects());
            Seconds(2);
        }
        EXPECT_TRUE(Player->GetHandHeld(HeldInHand::Right));
    }
}

TEST_F(HandTests, EachTrickOfEachEnemyDoesSomethingAndEnds) {
    int tricks = 0;
    for (const std::string& key : Engine::AssetStore::Keys(typeid(Skills::Npc::NpcSkillSetScriptableObject))) {
        // Sets stored elsewhere, such as those that tests add under "test/", are left out.
        if (!key.starts_with("skillsets/")) continue;
        // A copy, so that Setup and the tricks don't work on the set held by the loaded asset.
        const auto set = Engine::LoadAsset<Skills::Npc::NpcSkillSetScriptableObject>(key)->GetSkillSetCopy();
        set->Setup(Wolf());
        for (const auto& trick : set->ComboAbilities)
            for (const double frame : {0.02, 1.0 / 3}) {
                // The trick's place in the set, taken from its address. This works because the
                // loop goes over references into the vector itself.
                SCOPED_TRACE(key + " " + std::to_string(&trick - set->ComboAbilities.data()));
                Arm(HandHeldType::Sword, HandHeldType::Sword);
                for (const Who& who : {Who(Player), Who(Wolf())}) {
                    who->ClearAllSelfOwnedStatusEffects(true, false);
                    who->ResetBuildUps();
                    // At half health both a wound and a healing show; at full health a healing
                    // would change nothing.
                    who->SetHealth(who->MaxHealth() / 2);
                }
                // A trick has to change at least one of these four numbers, or it counts as having
                // done nothing.
                const auto state = [&] {
                    return std::tuple(Player->Health(), Wolf()->Health(), Player->GetStatusEffectsCount(), Wolf()->GetStatusEffectsCount());
                };
                const auto before = state();
                EXPECT_TRUE(Perform(trick->GetAbilityInstance(), frame));
                EXPECT_NE(state(), before);
                ++tricks;
            }
    }
    // Each trick is counted once per frame length, so this asks for at least 26 of them. It also
    // keeps the test from passing when no set was found.
    EXPECT_GT(tricks, 50);
}

TEST_F(AbilityTests, AnEnemysOwnNumbersTakeThePlaceOfThePlayers) {
    int kinds = 0;
    // Goes through the override types by reflection, so a new one is tested without being named
    // here, though the total at the end has to be raised.
    for (const auto* type : Engine::Type::DerivedFrom(Engine::Type::Of<Skills::Abilities::AbilityInstanceDataOverride>())) {
        const auto own = std::dynamic_pointer_cast<Skills::Abilities::AbilityInstanceDataOverride>(type->CreateShared());
        if (!own) continue;
        SCOPED_TRACE(type->ShortName());
        const auto ability = Skills::SkillRepository::GetInstance()->GetSkill<Skills::Abilities::Ability>(own->ValidSkill());
        const auto use = ability->GetInstance(nullptr);
        use->ApplyInstanceDataOverride(own);
        // Every field of the override needs one of the same name in the ability's instance.
        // FindFrom there gives the place where the replaced value is read.
        for (const auto* number : type->Fields()) {
            const auto* replaced = Engine::Type::Of(*use).FindField(number->Name);
            EXPECT_EQ(replaced->Value, number->Value) << number->Name;
            // The cast to void* gives the start of the whole object, whatever base type the
            // pointer has. The value types are compared first because one of them reads both
            // sides.
            EXPECT_TRUE(number->Value->Equal(number->AddressIn(own.get()), replaced->AddressIn(dynamic_cast<void*>(use.Get()))));
        }
        ++kinds;
    }
    EXPECT_EQ(kinds, 15);
}

// The later of the two wins, in either order.
TEST_F(AbilityTests, ARootAndASilenceTakeEachOtherAway) {
    EXPECT_TRUE(Perform(Use(Skill::Root, Player)));
    EXPECT_TRUE(Perform(Use(Skill::Silence, Player)));
    EXPECT_FALSE(Wolf()->IsRooted());
    EXPECT_TRUE(Wolf()->IsSilenced());
    EXPECT_TRUE(Perform(Use(Skill::Root, Player)));
    EXPECT_FALSE(Wolf()->IsSilenced());
}

TEST_F(AbilityTests, AFourthSwarmFeedsTheOneThatIsTired) {
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Perform(Use(Skill::BatSwarm, Player)));
    // The second swarm now has 2 turns left while the others have more, so it is the one to be
    // fed. No fourth is added, and the 6 turns of the new use make 2 + 6 = 8.
    Wolf()->StatusEffects()[1]->SetTurnsLeft(2);
    EXPECT_TRUE(Perform(Use(Skill::BatSwarm, Player)));
    EXPECT_EQ(Wolf()->GetStatusEffectCount(StatusEffectId::BatSwarm), 3);
    EXPECT_EQ(Wolf()->StatusEffects()[1]->TurnsLeft(), 8);
}

TEST_F(AbilityTests, SunlightBringsARayForEachPlague) {
    Core::Signals::Signals::Get<Core::Signals::OnCharacterTookDamage>().AddListener(Engine::Bind<&CountHit>());
    const auto hits = [&] {
        Hits = 0;
        EXPECT_TRUE(Perform(Use(Skill::Sunlight, Player)));
        return Hits;
    };
    EXPECT_EQ(hits(), 1);
    // Two full build-ups bring two further rays: 1 + 2 = 3 hits.
    Fill(Wolf(), HandHeldMechanicType::Rend, 20);
    Fill(Wolf(), HandHeldMechanicType::Weaken, 20);
    EXPECT_EQ(hits(), 3);
}

TEST_F(AbilityTests, WhoeverIsHeldOrSilencedCanDoTheRest) {
    // Only asks whether the ability could be used; nothing is performed.
    const auto can = [&](Skill skill) {
        return Skills::SkillRepository::GetInstance()->GetSkill<Skills::Abilities::Ability>(skill)->CanUseAbility(Player, 0);
    };
    EXPECT_TRUE(can(Skill::Smite) && can(Skill::Evoke));
    EXPECT_TRUE(Perform(Use(Skill::Root, Wolf())));
    EXPECT_FALSE(can(Skill::Smite));
    EXPECT_TRUE(can(Skill::Evoke) && can(Skill::Ethereal));
    // The silence also takes away the root, so Smite is possible again while Evoke no longer is.
    EXPECT_TRUE(Perform(Use(Skill::Silence, Wolf())));
    EXPECT_TRUE(can(Skill::Smite) && can(Skill::Root));
    EXPECT_FALSE(can(Skill::Evoke));
}
