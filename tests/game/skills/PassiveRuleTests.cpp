// Passives that change one rule each: what the same deed comes to without the skill, and with it.
#include "tests/game/skills/SkillTest.h"
#include "tests/game/skills/TunedSkills.h"

#include "engine/object/Reflect.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"
#include "game/economy/CraftingEntry.h"
#include "game/items/ConsumableType.h"
#include "game/items/ItemSet.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/abilities/AttackAbility.h"
#include "game/skills/passives/CharacterStatPassiveSkill.h"
#include "game/skills/passives/SeekerOfSets.h"
#include "game/util/Formulas.h"
#include "game/world/characters/EnemyCircleVisualisation.h"
#include "game/world/objects/LootBag.h"

#include <functional>
#include <numeric>

using Battles::StatusEffects::StatusEffectId;
using Character::CharacterStat;
using Core::Signals::Signals;
using Util::Formulas;
using Bar = HandHeldMechanicType;
using enum HandHeldType;

// Checks skills by doing the same deed twice, without the skill and with it, and comparing what
// came of it. In the two table tests a row gives the skill, its level, a function that does the
// deed and returns a number, and the change expected. Between the two measurements Rest brings
// both fighters back to one state and seeds the dice again, so that the skill is the only thing
// that differs. Where a skill works by chance, Tune first sets that chance to 1. The remaining
// tests learn skills directly and check stats, the course of a turn, loot and replaced finds.
class PassiveRuleTests : public SkillTest, protected TunedSkills {
protected:
    using Event = std::function<void()>;
    using Measure = std::function<float()>;
    // Change is read in two ways: SomeMakeSpellsAndWoundsWorse takes it as a factor (1.2 is a
    // fifth more), SomeChangeWhatADeedLeavesBehind as a difference (0 is no change). A row moved
    // from one table to the other needs a new number.
    struct Case {
        Skill Passive;
        int Level;
        Measure Tells;
        float Change;
        const char* Chance = nullptr;  // is certain here: luck plays no part
    };

    // With no critical chance of their own, the fighters can only land critical hits that a skill
    // brings about, so a factor of 1.5 in the table can be put down to that skill.
    PassiveRuleTests() {
        for (const Who& who : {Who(Player), Who(Wolf())}) who->SetCharacterStat(CharacterStat::CritChance, 0);
        Player->SetCharacterStat(CharacterStat::WeaponDamageModifier, 20);  // shares of it are told apart
        Rest();
    }

    // As before the deed, with the same luck.
    void Rest() {
        // A deed may leave effects, filled bars, wounds or spent focus on either side, so both
        // fighters are put back, not only the one who was hit. Focus is set to 50 rather than
        // filled up, which leaves room for a gain as well as a loss.
        for (const Who& who : {Who(Player), Who(Wolf())}) {
            who->ClearAllSelfOwnedStatusEffects(true, false);
            who->ResetBuildUps();
            who->Heal(who->MaxHealth(), true, false);
            who->SetCharacterStat(CharacterStat::Focus, 50);
        }
        // Some deeds change what he holds, so the sword is put back in his hand for the next one.
        Arm(Sword);
        // The same seed before each measurement gives both the same sequence of rolls, as long as
        // the skill doesn't roll more often itself.
        Battles::BattleRandom::SetSeed(4);
    }
    // A loss comes out positive: from 5000 down to 4200 gives 800. The deed must have done its
    // damage by the time it returns, so whatever works over time has to wait inside the deed.
    float WolfLoses(const Event& deed) {
        const int before = Wolf()->Health();
        deed();
        return static_cast<float>(before - Wolf()->Health());
    }
    // Takes the first consumable of this type in the repository and wraps it in a new
    // PersistentItem on each call. If there is none it throws, so that a test can't go on with an
    // empty pointer.
    static Engine::Shared<PersistentItem> Potion(ConsumableType type) {
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->ItemType == ItemType::Consumable && item->GetConsumableType() == type)
                return Engine::MakeShared<PersistentItem>(item);
        throw Engine::ArgumentError("the game has no such potion");
    }
    void Drink(ConsumableType type) { Player->ConsumeItem(Potion(type), false); }
    // The ticking is a routine and not a plain call, so time has to pass before its results can be
    // read.
    void EndTurnOf(const Who& who) {
        Engine::StartRoutine(who->TickStatusEffects());
        Seconds(2);
    }
    // A missing effect counts as 0 turns. A skill that creates an effect and one that prolongs it
    // can therefore both be written as a plain difference.
    static float Turns(const Who& who, StatusEffectId id) {
        const auto effect = who->GetStatusEffect(id);
        return effect ? static_cast<float>(effect->TurnsLeft()) : 0;
    }
    static float Count(const Who& who, StatusEffectId id) { return static_cast<float>(who->GetStatusEffectCount(id)); }
    // Only announces the end, with the outcome set just for the listeners. Both flags are cleared
    // afterwards, so the fight can go on and serve the next row.
    void FinishFight(bool hasWon) {
        Fight->PlayerWon = hasWon;
        Fight->OpponentWon = !hasWon;
        Signals::Get<Core::Signals::OnBattleFinished>().Dispatch(Fight, {});
        Fight->PlayerWon = Fight->OpponentWon = false;
    }
};

// So many times the damage.
TEST_F(PassiveRuleTests, SomeMakeSpellsAndWoundsWorse) {
    // Gives back a deed and doesn't do it yet. The inner lambda copies the skill, because the
    // parameter is gone by the time the table runs the deed.
    const auto use = [this](Skill skill) { return [=, this] { EXPECT_TRUE(Perform(Use(skill, Player))); }; };
    // Reads the upper end of the damage range and casts nothing. No roll is involved, and the
    // wolf's health plays no part.
    const auto most = [](Skill spell) {  // that it can do
        return [spell] {
            const auto& skills = *Skills::SkillRepository::GetInstance();
            return static_cast<float>(
                skills.GetSkill<Skills::Abilities::AttackAbility>(spell)->GetBaseDamageRange(Character::Player::Current()).second);
        };
    };
    const auto loses = [this](const Event& deed) { return [=, this] { return WolfLoses(deed); }; };
    // The swarm bites when the wolf's effects tick, so the wolf's turn has to end inside the deed.
    // Otherwise the loss would be read too early.
    const Measure bats = loses([&] { use(Skill::BatSwarm)(), EndTurnOf(Wolf()); });
    const Measure bleed = loses([&] { Wolf()->AddBuildup(Player, Bar::Bleed, 1000, 100); });
    const Measure poison = loses([&] { Wolf()->AddBuildup(Player, Bar::Poison, 1000, 50), EndTurnOf(Wolf()); });
    // Focus is emptied before the range is read, since the range is asked for at that moment. Rest
    // brings the 50 back afterwards.
    const Measure evokeOnEmpty = [&] { return Wolf()->SetCharacterStat(CharacterStat::Focus, 0), most(Skill::Evoke)(); };
    // Setup and Root have to be on the wolf before the blow falls. The blow has a fixed 1000, so a
    // change in the loss comes from what the skill makes of these two.
    const Measure strikeRootedInSetup = loses([&] { use(Skill::Setup)(), use(Skill::Root)(), Hurt(Player, Wolf(), 1000); });
    // An example: PoisonExpert at level 2 stands at 1.14, so a loss of 1000 without it has to be
    // about 1140 with it. The tolerance of 0.02 lets 1120 to 1160 pass.
    const Case cases[] = {
        {Skill::BareMinimum, 5, evokeOnEmpty, 2},
        {Skill::EvokeCrits, 1, loses(use(Skill::Evoke)), 1.5f, "_extraEvokeCriticalHitChancePerLevel"},
        {Skill::DenseRays, 4, most(Skill::Sunlight), 1.2f},
        {Skill::PowerfulControl, 1, most(Skill::Sunlight), 1.2f},
        {Skill::PowerfulControl, 1, most(Skill::Evoke), 1.2f},
        {Skill::ViciousSwarm, 5, bats, 1.5f},
        {Skill::BatSwarmCrits, 1, bats, 1.5f, "_extraBatSwarmCriticalHitChancePerLevel"},
        {Skill::DeeperBite, 5, most(Skill::Bite), 2},
        {Skill::BleedExpert, 5, bleed, 1.3f},
        {Skill::BleedMastery, 1, bleed, 1.5f, "_extraBleedCritChancePerPoint"},
        {Skill::PoisonExpert, 2, poison, 1.14f},
        {Skill::PoisonMastery, 1, poison, 1.5f, "_extraPoisonCritChancePerPoint"},
        {Skill::Trapped, 5, strikeRootedInSetup, 1.1f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Engine::EnumName(c.Passive));
        // Tuned before the first measurement too, so both run with the same setting and only the
        // learned level tells them apart.
        if (c.Chance) Tune(c.Passive, c.Chance, 1);
        const float without = c.Tells();
        // Rest comes before Learn: the second deed starts from the state of the first, and
        // whatever learning itself brings isn't swept away again.
        Rest();
        Learn(c.Passive, c.Level);
        // This number is the divisor below. Health is counted in whole points, and at 50 a single
        // point is already 0.02 of it, as much as the tolerance allows.
        EXPECT_GT(without, 50);
        EXPECT_NEAR(c.Tells() / without, c.Change, c.Passive == Skill::ViciousSwarm ? 0.2f : 0.02f);  // these roll anew
        Learn(c.Passive, 0);
        Rest();
    }
    // All bites of a swarm at once, after the Evoke.
    Tune(Skill::Trigger, "_chanceToTriggerBatSwarmDumpPerLevel", 1);
    Learn(Skill::Trigger);
    // The swarm has to be on the wolf before the Evoke that sets it off. With the chance at 1,
    // nothing of it may be left.
    use(Skill::BatSwarm)(), use(Skill::Evoke)();
    EXPECT_EQ(Count(Wolf(), StatusEffectId::BatSwarm), 0);
}

TEST_F(PassiveRuleTests, SomeChangeWhatADeedLeavesBehind) {
    using Skills::SkillCategory;
    const auto use = [this](Skill skill) { EXPECT_TRUE(Perform(Use(skill, Player))); };
    // Asks the formula directly, with the same 100 for each skill, so the expected changes don't
    // hang on what the skills cost in the game.
    const auto cost = [&](Skill skill, SkillCategory category) {
        return [=, this] { return static_cast<float>(Formulas::GetAbilityFocusCost(skill, category, 100, Player)); };
    };
    // The comma matters: the skill is used first, and only then are the remaining turns read.
    const auto turns = [&](Skill skill, Who who, StatusEffectId effect) { return [=] { return use(skill), Turns(who, effect); }; };
    // Gives back the health that is left, not what was lost, so a positive change in the table
    // means that he ends up healthier. Unlike the deeds above, it runs at once.
    const auto lose = [&](const Event& deed) { return deed(), static_cast<float>(Player->Health()); };
    // The result is written by hand with the dodge already decided, so no dodge chance has to be
    // rolled.
    const auto dodge = [this] {
        Util::AttackResult attack;
        attack.isDodged = true;
        Fight->PerformDodgeOrBlockFromAttackResult(Wolf(), Player, attack);
    };
    const auto fall = [this] { Player->SetHealth(0); };
    const auto rise = [&] { fall(), Player->Heal(10, true, false); };
    const auto poisoned = [this] { Player->AddBuildup(Wolf(), Bar::Poison, 10, 50); };
    // A ring with nothing but what the radius needs. With an original radius of 10, the -2.5
    // expected of Stealthy at level 5 is a quarter of it.
    const auto ring = Engine::Object::Create("Ring");
    ring->Add<Engine::CircleCollider>();
    const auto circle = ring->Add<Character::EnemyCircleVisualisation>();
    circle->SetOriginalRadius(10);

    // Rows with a change of 0 show where a skill must not reach: SpellFocus leaves the cost of a
    // physical skill alone, and ComboMastery adds 5 to the focus regained in one case of the flag
    // and nothing in the other.
    const Case cases[] = {
        {Skill::SpellFocus, 5, cost(Skill::Evoke, SkillCategory::Magical), -10},
        {Skill::SpellFocus, 5, cost(Skill::Smite, SkillCategory::Physical), 0},
        {Skill::DenseRays, 2, cost(Skill::Sunlight, SkillCategory::Magical), 10},
        {Skill::Focused, 1, cost(Skill::Smite, SkillCategory::Physical), -10},
        {Skill::ComboMastery, 5, [&] { return static_cast<float>(Formulas::GetFocusRegen(Player, true)); }, 5},
        {Skill::ComboMastery, 5, [&] { return static_cast<float>(Formulas::GetFocusRegen(Player, false)); }, 0},
        {Skill::Suppress, 5, [&] { return use(Skill::Silence), static_cast<float>(Formulas::GetFocusRegen(Wolf(), true)); }, -4},
        {Skill::RendMastery, 5, [&] { return Fill(Wolf(), Bar::Rend, 50), Formulas::GetRendCritChanceModifier(Player, Wolf()); }, 0.05f},
        {Skill::PersistentSwarm, 3, turns(Skill::BatSwarm, Wolf(), StatusEffectId::BatSwarm), 3},
        {Skill::PiercingSwarm, 1,
            [&] {
                // The swarm has to be there first, since the spear hit is to prolong it. The hit
                // is only announced through the signal and deals no damage here.
                use(Skill::BatSwarm);
                Util::AttackResult attack;
                attack.source = Player;
                attack.target = Wolf();
                attack.weapon = Weapon(Spear);
                Signals::Get<Core::Signals::OnFinalAttackResult>().Dispatch(attack);
                return Turns(Wolf(), StatusEffectId::BatSwarm);
            },
            1, "_chancePerPoint"},
        {Skill::Rerouting, 1,
            [&] {
                use(Skill::Root);
                // Two shots have to come to one more turn in all, not one each, even with the
                // chance set to 1.
                for (int i = 0; i < 2; ++i) Hurt(Player, Wolf(), 10, Type::Ranged | Type::Attack);
                return Turns(Wolf(), StatusEffectId::Root);
            },
            1, "_chancePerPoint"},
        {Skill::Hammertime, 5,
            [&] {
                Util::AttackResult attack;
                attack.weapon = Weapon(Hammer);
                attack.handHeldMechanicType = Bar::Stun;
                attack.handHeldMechanicBuildup = 20;
                // Only the step that fills the bar is run, with a buildup fixed at 20, so neither
                // the hit nor its damage can blur the difference of 0.1.
                Fight->PerformHandHeldBuildupFromAttackResult(Player, Wolf(), attack);
                return Wolf()->GetBuildupPercent(Bar::Stun);
            },
            0.1f},
        {Skill::HolySun, 1,
            [&] {
                // The wolf's death is to count as the work of Sunlight, so that has to be the
                // current ability when the health reaches 0. It is taken back right after, or
                // later deeds would count as Sunlight's too.
                Fight->CurrentAbility = Use(Skill::Sunlight, Player);
                Wolf()->SetHealth(0);
                Fight->CurrentAbility = nullptr;
                return Turns(Player, StatusEffectId::HolySun);
            },
            5},
        {Skill::CriticalSetup, 1,
            [&] {
                use(Skill::Setup);
                Util::AttackResult attack;
                attack.isCrit = true;
                attack.damage = 10;
                attack.damageSourceType = Character::DamageSourceType::Direct;
                // Passes through TakeDamage as a direct critical hit of 10, decided beforehand.
                // With the skill, one Setup more has to be left on the wolf than without it.
                Wolf()->TakeDamage(Character::Damage(attack, Player, Wolf()));
                return Count(Wolf(), StatusEffectId::Setup);
            },
            1},
        {Skill::SetupThorns, 1, [&] { return use(Skill::Setup), Turns(Player, StatusEffectId::Thorns); }, 3},
        {Skill::SwordAndShield, 1,
            [&] {
                Arm(Sword, Shield);
                Fight->PerformAbilities({Fight->GetRegularWeaponAttackInstance(Player, Wolf(), HeldInHand::Right, 0, 0, false)});
                Seconds(2);
                // Read before waiting for the next turn, because the bar may change by then. Only
                // whether there is any buildup counts, so the row doesn't depend on the amount.
                const float weakened = Wolf()->GetBuildupPercent(Bar::Weaken);
                EXPECT_TRUE(WaitForPlayersTurn());
                return weakened > 0 ? 1.0f : 0.0f;
            },
            1},

        {Skill::HealingDodge, 2, [&] { return Player->SetHealth(1000), lose(dodge); }, 1000},
        {Skill::RefreshingDodge, 5, [&] { return dodge(), static_cast<float>(Player->Focus()); }, 5},
        {Skill::DodgingDeath, 1, [&] { return lose(fall); }, 25000, "_chancePerPoint"},
        {Skill::StalwartRevive, 1, [&] { return rise(), Count(Player, StatusEffectId::StalwartRevive); }, 1},
        {Skill::SweetBlood, 1, [&] { return use(Skill::Bite), Player->SetHealth(1000), lose([&] { EndTurnOf(Player); }); }, 2000},
        {Skill::BloodFrenzyPlayer, 5,
            [&] {
                use(Skill::Bite);
                Arm(None);
                // Only calculates and hits nobody. With a base of 1000 and no critical hits, the
                // 100 expected at level 5 is a tenth of the base.
                return static_cast<float>(Formulas::GetAttackResult(Player, Wolf(),
                    {.SkillID = Skill::Smite,
                        .AbilityType = Type::Melee | Type::Attack,
                        .Weapon = {},
                        .BaseDamage = 1000,
                        .CanCrit = false})
                        .damage);
            },
            100},
        {Skill::EtherealPatience, 1,
            [&] {
                use(Skill::Ethereal);
                for (int i = 0; i < 3; ++i) EndTurnOf(Player);
                return Count(Player, StatusEffectId::EtherealPatience);
            },
            1},
        {Skill::LiveAgain, 1,
            [&] {
                float risen = 0;
                // Asks three times whether Afterlife may be used, after 0, 1 and 2 risings, which
                // are merely counted up by hand. LiveAgain has to turn exactly one more of these
                // answers into a yes.
                for (int i = 0; i < 3; ++i) {
                    if (Use(Skill::Afterlife, Player)->CanUseAbility(Player, 0)) ++risen;
                    ++Fight->TriggeredAfterlifeCharacters[Player];
                }
                // The counter belongs to the fight and Rest doesn't touch it, so without this the
                // second measurement would start at 3.
                Fight->TriggeredAfterlifeCharacters.clear();
                return risen;
            },
            1},

        {Skill::HpPotionEfficiency, 1,
            [&] { return Drink(ConsumableType::HealthPotion), Count(Player, StatusEffectId::HpPotionEfficiency); }, 1},
        {Skill::HeartyBrew, 1, [&] { return Drink(ConsumableType::HealthPotion), Count(Player, StatusEffectId::HeartyBrew); }, 1},
        {Skill::FpPotionEfficiency, 1,
            [&] { return Drink(ConsumableType::FocusPotion), Count(Player, StatusEffectId::FpPotionEfficiency); }, 1},
        {Skill::EnchantedBrew, 1, [&] { return Player->SetHealth(1000), lose([&] { Drink(ConsumableType::FocusPotion); }); }, 20000},
        {Skill::Purify, 1, [&] { return poisoned(), Drink(ConsumableType::HealthPotion), Player->GetBuildupPercent(Bar::Poison); }, -0.5f},
        {Skill::EtherealPotions, 1,
            [&] { return use(Skill::Ethereal), Drink(ConsumableType::HealthPotion), Turns(Player, StatusEffectId::Ethereal); }, 1},

        {Skill::Traveler, 5, [&] { return Player->GetMovementSpeedMultiplier(); }, 0.05f},
        {Skill::Wanderer, 5, [&] { return Player->GetMovementSpeedMultiplier(); }, 0.05f},
        {Skill::AbyssalCraft, 5, [] { return UI::Crafting::CraftingEntry::GetCraftingMultiplier(); }, 0.15f},
        {Skill::Stealthy, 5, [&] { return circle->UpdateRadius(Player->GetSkillLevel(Skill::Stealthy)), circle->Radius(); }, -2.5f},
        {Skill::Claws, 1, [&] { return Arm(None, Sword), Formulas::GetWeaponAttackDamage(Player, nullptr) > 100 ? 1.0f : 0.0f; }, 1},
        {Skill::BloodRegen, 1, [&] { return Player->SetHealth(1000), lose([&] { FinishFight(true); }); }, 20000},
        {Skill::RangedDefender, 5,
            [&] {
                Arm(None, Shield);
                Util::AttackResult attack;
                attack.target = Player;
                attack.abilityType = Type::Ranged | Type::Attack;
                Signals::Get<Core::Signals::PreCalculateAttackResult>().Dispatch(attack);
                // The chance is asked between the signal before the calculation and the one after
                // it, while the attack is still open. It is kept in a variable so that the attack
                // can be closed before returning.
                const float chance = Formulas::GetBlockChance(Wolf(), Player, false);
                Signals::Get<Core::Signals::OnFinalAttackResult>().Dispatch(attack);
                return chance;
            },
            0.1f},
        {Skill::Symbiosis, 1, [&] { return Arm(Axe), use(Skill::Evoke), Wolf()->GetBuildupPercent(Bar::Rend) > 0 ? 1.0f : 0.0f; }, 1},
        {Skill::UndyingVow, 1, [&] { return FinishFight(false), Player->GetCharacterStat(CharacterStat::SlashingDamage); }, 0.1f},
    };
    for (const auto& c : cases) {
        // Several skills have more than one row, so the row's index is added to tell a failure in
        // one from a failure in another.
        SCOPED_TRACE(Engine::EnumName(c.Passive) + " " + std::to_string(&c - cases));
        if (c.Chance) Tune(c.Passive, c.Chance, 1);
        const float without = c.Tells();
        Rest();
        Learn(c.Passive, c.Level);
        // A difference and not a ratio, since many measurements are 0 without the skill. These
        // deeds are fixed or made certain, so the tolerance only covers the rounding of floats.
        EXPECT_NEAR(c.Tells() - without, c.Change, 0.0001f);
        Learn(c.Passive, 0);
        Rest();
    }

    // With Purify only.
    Learn(Skill::Purify), Learn(Skill::PureArmor, 2), Learn(Skill::ExtendedAfterlife, 2);
    // The order counts: Afterlife has to be running and the poison in him before he drinks, or the
    // potion would have nothing to cleanse and nothing to prolong.
    use(Skill::Afterlife), poisoned(), Drink(ConsumableType::HealthPotion);
    EXPECT_EQ(Count(Player, StatusEffectId::PureArmor), 1);
    EXPECT_EQ(Turns(Player, StatusEffectId::Afterlife), 5);
}

TEST_F(PassiveRuleTests, StatsFollowThoseThatNameThem) {
    using namespace Character;
    // Levels are bought here with TryLevelUpSkill as a player would, so he needs points enough to
    // bring any one skill to its highest level.
    Player->AddExtraSkillPoints(100);
    int count = 0;
    for (const auto& skill : Skills::SkillRepository::GetInstance()->Skills()) {
        const auto* passive = dynamic_cast<const Skills::Passives::CharacterStatPassiveSkill*>(skill.Get());
        if (!passive || skill->SkillID() == Skill::Shieldstrong) continue;  // wants a shield
        SCOPED_TRACE(Engine::EnumName(skill->SkillID()));
        // All stats of a skill are noted before its first level is bought, because one skill may
        // change several of them.
        std::vector<float> before;
        for (const auto& change : passive->BaseCharacterStatModifications())
            before.push_back(Player->GetCharacterStat(change.CharacterStat));
        for (int level = 0; level < skill->MaxLevel(); ++level) EXPECT_TRUE(Player->TryLevelUpSkill(skill->SkillID()));
        for (std::size_t i = 0; i < before.size(); ++i) {
            const auto& change = passive->BaseCharacterStatModifications()[i];
            // A percentage of an ordinary stat is a share of its value, while a stat that is
            // itself a percentage simply has it added. With 0.02 a level and five levels, an armor
            // of 200 grows by 20, but a chance of 0.2 becomes 0.3.
            const bool isShare =
                change.ModificationType == ModificationType::Percentage && !CharacterStatExtensions::IsPercentage(change.CharacterStat);
            EXPECT_NEAR(Player->GetCharacterStat(change.CharacterStat) - before[i],
                change.Value * static_cast<float>(skill->MaxLevel()) * (isShare ? before[i] : 1), 0.01f);
            ++count;
        }
        // Without this the next skill would be measured on top of this one, and the points would
        // run out.
        Player->ResetSkillPoints();
    }
    // If the cast above matched nothing, the loop would pass without checking a thing. This keeps
    // the test from passing empty.
    EXPECT_GE(count, 25);
}

// These change the turn itself.
TEST_F(PassiveRuleTests, SomeChangeTheCourseOfATurn) {
    // Starts from the state of Rest, marks his choice as made, and lets a single frame pass after
    // the deed, so that what follows can be read before the turn has run on.
    const auto act = [this](const Event& deed) {
        Rest();
        Fight->PlayerHasChosenActionThisTurn = true;
        deed();
        Frames(1);
    };
    Learn(Skill::Patience, 5), Learn(Skill::IronWill, 2);
    const float armor = Player->GetCharacterStat(CharacterStat::Armor);
    act([&] { Fight->SkipTurn(); });
    // Rest leaves him at 50, so the skipped turn has to bring 5.
    EXPECT_EQ(Player->Focus(), 55);
    EXPECT_EQ(Count(Player, StatusEffectId::IronWill), 1);
    EXPECT_GE(Player->GetCharacterStat(CharacterStat::Armor), armor);
    ASSERT_TRUE(WaitForPlayersTurn());

    Tune(Skill::SpellEcho, "_percentChancePerPoint", 1);
    Learn(Skill::SpellEcho);
    act([&] { Fight->PerformAbilities({Use(Skill::BatSwarm, Player)}); });
    ASSERT_TRUE(WaitForPlayersTurn());
    EXPECT_EQ(Count(Wolf(), StatusEffectId::BatSwarm), 2) << "the second one for nothing, and no third";

    Learn(Skill::QuickHands);
    // Noted before the potion. The same number has to stand there when it is his turn again, so
    // drinking hasn't used the turn up.
    const int turn = Fight->TurnManager()->CurrentTurn;
    act([&] { Fight->ConsumeConsumable(Player, Potion(ConsumableType::HealthPotion)); });
    ASSERT_TRUE(WaitForPlayersTurn());
    EXPECT_EQ(Fight->TurnManager()->CurrentTurn, turn);

    // An Afterlife that costs nothing, and whoever rises by it sets his enemy up.
    Learn(Skill::Aegis), Learn(Skill::TheLongGame);
    Rest();
    // Set to the first turn by hand, since the fight has long moved on. The interrupters of the
    // turn's start are then run as a routine and given time.
    Fight->TurnManager()->CurrentTurn = 1;
    Engine::StartRoutine(Fight->WaitForBattleFlowInterrupters(Battles::BattlePhase::TurnStart));
    Seconds(1);
    EXPECT_EQ(Count(Player, StatusEffectId::Afterlife), 1);
    // He falls with the Afterlife already on him, and it is the interrupters at the end of the
    // turn that raise him.
    Player->SetHealth(0);
    Engine::StartRoutine(Fight->WaitForBattleFlowInterrupters(Battles::BattlePhase::TurnEnd));
    Seconds(10);
    EXPECT_GT(Player->Health(), 0);
    EXPECT_EQ(Count(Wolf(), StatusEffectId::Setup), 1);
}

TEST_F(PassiveRuleTests, AVictoryIsWorthMore) {
    // Loot needs its bags and a pool to take them from, which the bare test scene is given here
    // through a small template of its own.
    AddContent(
        "test/Hoard.yaml", "children:\n  Bags: {template: templates/LootBags}\n  Pools: {PoolManager: {_parentlessTransform: Pools}}\n");
    Engine::Instantiate(Engine::LoadAsset<Engine::Template>("test/Hoard"));
    // The field is found by its name and written in place, so the string has to follow if the
    // field is ever renamed. It must be done before the wolf dies, as the loot is settled then.
    const auto* kind = Engine::Type::Of(*Wolf()).FindField("_characterArchetype");
    *static_cast<Character::CharacterArchetype*>(kind->Address(Wolf().Get())) = Character::CharacterArchetype::Vampire;

    Tune(Skill::SeekerOfShards, "_extraChancePerPoint", 1);
    Tune(Skill::SeekerOfBloodstones, "_extraChancePerPoint", 1);
    for (const Skill skill : {Skill::SeekerOfShards, Skill::SeekerOfBloodstones, Skill::VampiricRage, Skill::Regrowth}) Learn(skill);
    // One point of health is left, so that a plain strike ends the fight by the regular way and
    // not by a signal sent by hand.
    Wolf()->SetHealth(1);
    Strike();
    // Waits second by second and stops as soon as the fight is over. The limit of 30 keeps a fight
    // that never ends from hanging the test.
    for (int second = 0; second < 30 && Fight->IsBattleActive(); ++second) Seconds(1);
    const auto bags = Engine::FindAll<World::LootBags::LootBag>();
    ASSERT_EQ(bags.size(), 1u);
    // At least, not exactly, because the bag may hold more than what the skills add.
    EXPECT_GE(bags[0]->Content().Shards, 3);
    EXPECT_GE(bags[0]->Content().Bloodstones, 1);
    EXPECT_EQ(Count(Player, StatusEffectId::VampiricRage), 1) << "for his next fight";

    Player->SetHealth(1000);
    // Just over a minute has to bring a single tenth of his full health, in whole points: with
    // 50000 he goes from 1000 to 6000.
    Seconds(61);
    EXPECT_EQ(Player->Health(), 1000 + Player->MaxHealth() / 10);
}

TEST_F(PassiveRuleTests, AFoundPieceMayBecomeOneThatIsMissing) {
    // Collects the pieces in the order of the repository, so the indices used below are positions
    // in that order.
    const auto pieces = [](const std::string& set) {
        std::vector<Engine::Shared<const Item>> found;
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->ItemSet == Engine::LoadAsset<ItemSet>("items/sets/" + set)) found.push_back(item);
        return found;
    };
    const auto own = pieces("Fencer"), other = pieces("Miller");
    // The test goes on to use the indices 0 to 2, so it has to stop here if the set has another
    // size.
    ASSERT_EQ(own.size(), 3u);
    const auto seeker = Skills::SkillRepository::GetInstance()->GetSkill<Skills::Passives::Magical::SeekerOfSets>(Skill::SeekerOfSets);
    Tune(Skill::SeekerOfSets, "_chancePerPoint", 1);
    const auto keep = [&](int piece) { Player->AddItemToInventory(own[static_cast<std::size_t>(piece)]->ID, ItemSlotType::None); };
    keep(0), keep(1);
    EXPECT_EQ(seeker->Evaluate(other[0]), other[0]) << "he hasn't learned it";
    Learn(Skill::SeekerOfSets);
    // He owns the first two pieces, so only the third is missing. That makes the outcome certain,
    // whatever the seeker picks by.
    EXPECT_EQ(seeker->Evaluate(other[0]), own[2]);
    const auto sword = Weapon(Sword)->item;
    // The set is still incomplete and the chance still 1, yet the sword has to come back as it is.
    EXPECT_EQ(seeker->Evaluate(sword), sword);
    keep(2);
    EXPECT_EQ(seeker->Evaluate(other[0]), other[0]) << "nothing is missing";
}
