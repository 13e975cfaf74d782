// Passives as tables, one a shape: what happens, and what changes by it.
#include "tests/game/skills/SkillTest.h"

#include "game/battles/StatusEffectId.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/character/CharacterArchetype.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/skills/passives/PassiveSkill.h"
#include "game/util/Formulas.h"
#include "game/world/characters/NPC.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

using Battles::BattlePhase;
using Battles::StatusEffects::CharacterStatStatusEffect, Battles::StatusEffects::StatusEffectId;
using Character::CharacterStat;
using Core::Signals::Signals;
using Util::Formulas;
using enum HandHeldType;

// Runs passives through tables: learn one, let something happen, and read the status effect,
// health, focus or damage that comes of it. What happens is either a real deed, such as a blow or
// a filled bar, or a signal sent by hand with its outcome already written in. Most tables end a
// row with Forget, which unlearns the skill and puts both fighters back, and which fails if an
// effect is still there. Further tests cover opponents with passives of their own, fights against
// several, and whether forgotten passives are really released.
class PassiveTests : public SkillTest {
protected:
    using Event = std::function<void()>;

    // Empty hands are the starting point, so that a passive that asks for certain weapons only
    // finds those that a row puts there.
    explicit PassiveTests(int wolves = 1) : SkillTest(wolves) { Arm(None); }

    // By how much the effect changes this stat now.
    static float Change(const Who& who, StatusEffectId id, CharacterStat stat) {
        // Gives 0 if the effect is missing, if it is of another kind, or if it doesn't touch this
        // stat. A row that expects 0 is content with any of the three.
        const auto effect = Engine::SharedCast<CharacterStatStatusEffect>(who->GetStatusEffect(id));
        const auto change = effect ? effect->GetCharacterStatModification(stat) : std::nullopt;
        return change ? change->Value : 0;
    }
    // Only announces an attack as finished. Nothing is rolled and no health is lost, so a row can
    // choose freely between a dodge, a block, a critical hit and a plain one.
    void Attack(const Who& source, const Who& target, bool isDodged = false, bool isBlocked = false, bool isCrit = false) {
        Util::AttackResult attack;
        attack.source = source;
        attack.target = target;
        attack.abilityType = Skills::Abilities::MeleeAttack;
        attack.damageSourceType = Character::DamageSourceType::Direct;
        attack.isDodged = isDodged;
        attack.isBlocked = isBlocked;
        attack.isCrit = isCrit;
        Signals::Get<Core::Signals::OnFinalAttackResult>().Dispatch(attack);
    }
    // The moment at which others may hold up the turn.
    void Interrupt(int turn) {
        Fight->TurnManager()->CurrentTurn = turn;
        // Listeners may hand in routines that would hold up the turn. They are collected and not
        // started here, so a row sees only what a passive does while the signal is being sent.
        std::vector<Core::Signals::InterruptBattleFlowFunc> routines;
        Signals::Get<Core::Signals::OnInterruptBattleFlow>().Dispatch(Fight, BattlePhase::TurnStart, Core::Signals::Collector(routines));
    }
    void EndTurnOf(const Who& who) {
        // The ticking runs as a routine, so a second has to pass before its results are there.
        Engine::StartRoutine(who->TickStatusEffects());
        Seconds(1);
    }
    // The share is cut down to whole points: 0.19 of 50000 is 9500.
    void SetHealth(const Who& who, float share) { who->SetHealth(static_cast<int>(share * static_cast<float>(who->MaxHealth()))); }
    // Nothing of a forgotten passive outlives the fight.
    void Forget(Skill skill) {
        // Unlearned first, so that the passive no longer answers when bars, effects and health are
        // put back below. Otherwise it could leave a new effect while the old ones are being
        // cleared.
        Learn(skill, 0);
        for (const Who& who : {Who(Player), Who(Wolf())}) {
            who->ResetBuildUps();
            who->ClearAllSelfOwnedStatusEffects(true, false);
            // Names the skill, because an effect that outlasts the clearing would otherwise show
            // up as a puzzling failure in some later row.
            EXPECT_TRUE(who->StatusEffects().empty()) << Engine::EnumName(skill);
            who->SetHealth(who->MaxHealth());
        }
    }
};

TEST_F(PassiveTests, SomeMakeTheirHolderBetter) {
    const auto hold = [this](HandHeldType right, HandHeldType left = None) { return [=, this] { Arm(right, left); }; };
    // Rows with 0 mark the limits. DoubleDown wants two of the same weapon, so sword and dagger
    // give nothing even at level 5. LastResort holds at 0.19 of his health and is gone again at
    // 0.2. LuckyStrike grows with a critical hit and is lost with the next plain one.
    const struct {
        Skill Passive;
        int Level;
        Event Happens;
        CharacterStat Stat;
        float Change;
    } cases[] = {
        {Skill::DoubleDown, 2, hold(Sword, Sword), CharacterStat::SlashingDamage, 0.1f},
        {Skill::DoubleDown, 5, hold(Sword, Dagger), CharacterStat::SlashingDamage, 0},
        {Skill::DualMastery, 3, hold(Sword, Rapier), CharacterStat::BluntDamage, 0.15f},
        {Skill::DualMastery, 3, hold(Sword, Shield), CharacterStat::BluntDamage, 0},
        {Skill::Shieldstrong, 2, hold(None, Shield), CharacterStat::Armor, 0.08f},
        {Skill::Shieldstrong, 2, hold(Shield, Shield), CharacterStat::Armor, 0.16f},
        {Skill::Duelist, 1, hold(Sword), CharacterStat::CritDamage, 0.25f},
        {Skill::Duelist, 1, hold(Sword, Shield), CharacterStat::CritDamage, 0},
        {Skill::Fencer, 1, hold(None, Rapier), CharacterStat::DodgeChance, 0.2f},
        {Skill::Absorption, 1,
            [&] {
                // Three hits have to come to 0.03 at level 1, which is 0.01 for each, so the
                // effect has to add up and not start anew.
                for (int i = 0; i < 3; ++i) Hurt(Wolf(), Player, 5);
            },
            CharacterStat::Armor, 0.03f},
        {Skill::Vengeance, 1,
            [&] { StartTurn(1), Attack(Player, Wolf(), true), Attack(Player, Wolf(), false, true), Attack(Player, Wolf()); },
            CharacterStat::DarkDamage, 0.02f},
        {Skill::LastResort, 2, [&] { SetHealth(Player, 0.25f), SetHealth(Player, 0.19f); }, CharacterStat::DodgeChance, 0.02f},
        {Skill::LastResort, 2, [&] { SetHealth(Player, 0.19f), SetHealth(Player, 0.2f); }, CharacterStat::DodgeChance, 0},
        {Skill::LastStand, 5, [&] { SetHealth(Player, 0.1f); }, CharacterStat::Armor, 0.25f},
        {Skill::Synergy, 2,
            [&] {
                // Three different bars, each only begun, come to 0.3 at level 2, or 0.1 for each
                // kind.
                for (const auto bar : {HandHeldMechanicType::Rend, HandHeldMechanicType::Weaken, HandHeldMechanicType::Bleed})
                    Fill(Wolf(), bar, 10);
            },
            CharacterStat::PiercingDamage, 0.3f},
        {Skill::LuckyStrike, 3, [&] { Attack(Player, Wolf(), false, false, true); }, CharacterStat::CritDamage, 0.3f},
        {Skill::LuckyStrike, 3, [&] { Attack(Player, Wolf(), false, false, true), Attack(Player, Wolf()); }, CharacterStat::CritDamage, 0},
        {Skill::Snowball, 2, [&] { StartTurn(5), StartTurn(6), StartTurn(7), StartTurn(11); }, CharacterStat::HolyDamage, 0.2f},
        {Skill::WellRested, 4, [&] { Signals::Get<Core::Signals::OnPlayerRestingAtShrine>().Dispatch(); }, CharacterStat::ArcaneDamage,
            0.2f},
    };
    for (const auto& c : cases) {
        // The effect is looked up by the name of the skill, so this table only takes passives
        // whose effect has the very same name. Others belong in a table that names the effect
        // itself, as the next one does.
        const auto id = static_cast<StatusEffectId>(*Engine::EnumTypeOf<StatusEffectId>().Parse(Engine::EnumName(c.Passive)));
        SCOPED_TRACE(Engine::EnumName(c.Passive) + " " + std::to_string(&c - cases));
        Learn(c.Passive, c.Level);
        // Only after Learn, since a passive can't answer what happened before it was there.
        c.Happens();
        EXPECT_NEAR(Change(Player, id, c.Stat), c.Change, 1e-5f);
        // A row that expects 0 may well have no effect at all, so the text is looked at only if
        // there is one.
        if (const auto effect = Player->GetStatusEffect(id))
            EXPECT_EQ(effect->StatusEffectDescription().find("StatusEffects/"), std::string::npos);
        // Forget leaves his weapons alone, so he has to be disarmed separately for the next row.
        Forget(c.Passive);
        Arm(None);
    }
}

TEST_F(PassiveTests, SomeLeaveAMark) {
    const auto fill = [this](HandHeldMechanicType bar, float amount) { return [=, this] { Fill(Wolf(), bar, amount); }; };
    using Bar = HandHeldMechanicType;
    // The mark is named in each row because it may differ from the skill: LastDefiancePlayer
    // leaves LastDefiance. Rows in which nothing happens are for passives whose mark has to be
    // there as soon as they are learned.
    const struct {
        Skill Passive;
        HandHeldType Right, Left;
        Event Happens;
        bool IsOnEnemy;
        StatusEffectId Mark;
    } cases[] = {
        {Skill::AxeAndMace, Axe, Mace, fill(Bar::Rend, 30), true, StatusEffectId::AxeAndMace},
        {Skill::DaggerAndKatana, Katana, Dagger, [&] { fill(Bar::Bleed, 20)(), fill(Bar::Poison, 20)(); }, true,
            StatusEffectId::DaggerAndKatana},
        {Skill::KatanaAndRapier, None, None, fill(Bar::Bleed, 20), true, StatusEffectId::KatanaAndRapier},
        {Skill::SwordAndDagger, None, None, fill(Bar::Poison, 20), true, StatusEffectId::SwordAndDagger},
        {Skill::RendExpert, None, None, fill(Bar::Rend, 20), true, StatusEffectId::RendExpert},
        {Skill::HammerAndMace, Mace, Hammer, fill(Bar::Stun, 100), true, StatusEffectId::HammerAndMace},
        {Skill::TwinAxes, Axe, Axe, fill(Bar::Rend, 100), true, StatusEffectId::TwinAxes},
        {Skill::PiercingTrigger, None, None, fill(Bar::Penetrate, 100), false, StatusEffectId::PiercingTrigger},
        {Skill::HammerAndSpear, Hammer, Spear, [&] { StartTurn(2); }, true, StatusEffectId::HammerAndSpear},
        {Skill::SpearAndShield, Shield, Spear, [&] { StartTurn(2); }, false, StatusEffectId::SpearAndShield},
        {Skill::Counter, None, None, [&] { StartTurn(2); }, false, StatusEffectId::Counter},
        {Skill::EvasiveCounter, None, None, [&] { StartTurn(2); }, false, StatusEffectId::EvasiveCounter},
        {Skill::LuckySetup, None, None, [&] { StartTurn(2); }, false, StatusEffectId::LuckySetup},
        {Skill::HighTolerance, None, None, [&] { StartTurn(2); }, false, StatusEffectId::HighTolerance},
        {Skill::PowerfulBuildup, None, None, [&] { StartTurn(2); }, true, StatusEffectId::PowerfulBuildup},
        {Skill::Dispel, None, None, [&] { StartTurn(1); }, false, StatusEffectId::Dispel},
        {Skill::Exhaust, None, None, [&] { StartTurn(5); }, false, StatusEffectId::Exhaust},
        {Skill::Finisher, None, None, [&] { SetHealth(Wolf(), 0.1f); }, true, StatusEffectId::Finisher},
        {Skill::Opportunist, None, None, [&] { SetHealth(Wolf(), 0.1f); }, true, StatusEffectId::Opportunist},
        {Skill::LastDefiancePlayer, None, None, [&] { SetHealth(Player, 0.1f); }, false, StatusEffectId::LastDefiance},
        {Skill::FreePassage, None, None, [&] { Perform(Use(Skill::Ethereal, Player)); }, false, StatusEffectId::FreePassage},
        {Skill::GoodStart, None, None, [&] { Fight->SetBattlePhase(BattlePhase::Setup); }, false, StatusEffectId::GoodStart},
        {Skill::Backlash, None, None, [&] { Signals::Get<Core::Signals::OnBattleInit>().Dispatch(Fight); }, false,
            StatusEffectId::Backlash},
        {Skill::Rage, None, None, [] {}, false, StatusEffectId::Rage},
        {Skill::BareKnuckles, Sword, None, [] {}, false, StatusEffectId::BareKnuckles},
        {Skill::HpRegen, None, None, [] {}, false, StatusEffectId::HpRegen},
        {Skill::FpRegen, None, None, [] {}, false, StatusEffectId::FpRegen},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Engine::EnumName(c.Passive));
        // The mark may sit on either side, though it is the player who has the skill in each case.
        const Who carrier = c.IsOnEnemy ? Who(Wolf()) : Who(Player);
        Arm(c.Right, c.Left);
        // Done once without the skill, to show that the mark doesn't come from the deed alone.
        c.Happens();
        EXPECT_EQ(carrier->GetStatusEffectCount(c.Mark), 0) << "he hasn't learned it";
        // He hasn't learned it yet, so this only undoes the trial above. The bars have to be empty
        // and the health full again, or the second time nothing would be crossed: a wolf already
        // at a tenth of its health can't fall to it.
        Forget(c.Passive);
        Learn(c.Passive);
        c.Happens();
        const auto mark = carrier->GetStatusEffect(c.Mark);
        // Stops the test here, as the lines below reach through the pointer.
        ASSERT_TRUE(mark);
        EXPECT_TRUE(mark->StatusEffectIcon());
        EXPECT_EQ(mark->StatusEffectDescription().find("StatusEffects/"), std::string::npos) << mark->StatusEffectDescription();
        // The marks checked here hang on a filled bar or on low health, and have to go when these
        // are put right. The four left out don't follow that rule, nor do marks on the player
        // himself.
        if (c.IsOnEnemy && c.Passive != Skill::HammerAndSpear && c.Passive != Skill::HammerAndMace && c.Passive != Skill::TwinAxes &&
            c.Passive != Skill::PowerfulBuildup) {
            carrier->ResetBuildUps();
            carrier->SetHealth(carrier->MaxHealth());
            EXPECT_FALSE(carrier->GetStatusEffect(c.Mark)) << "what it lived on is gone";
        }
        Forget(c.Passive);
        // One row moves the fight into the setup phase and Forget doesn't undo that, so the next
        // row is given back the phase in which he decides.
        Fight->SetBattlePhase(BattlePhase::Decision);
    }
}

// His skill set says which, and each fight begins with a fresh one.
TEST_F(PassiveTests, OpponentsHaveTheirOwn) {
    const auto wolf = Engine::RefCast<Character::NPC>(Wolf());
    const auto set = Engine::MakeShared<Skills::Npc::NpcSkillSet>();
    set->PassiveSkills = {{Skill::EvasiveCounter, 2}};
    // With the skill first and without it second, so that the second round also shows that an
    // empty set takes away what the first one gave.
    for (const bool hasLearned : {true, false}) {
        wolf->SetSkillSet(hasLearned ? set : Engine::MakeShared<Skills::Npc::NpcSkillSet>());
        // Changing the set isn't relied on to change the running passives, so they are matched to
        // it here before the turn starts.
        wolf->CheckPassiveSkillInstances();
        StartTurn(2);
        EXPECT_EQ(wolf->GetStatusEffectCount(StatusEffectId::EvasiveCounter), hasLearned ? 1 : 0);
        // The wolf isn't cleaned up by Forget in this test. Left alone, the effect of the first
        // round would be counted in the second, which expects none.
        if (const auto effect = wolf->GetStatusEffect(StatusEffectId::EvasiveCounter)) effect->ForceRemoveStatusEffect();
    }
}

TEST_F(PassiveTests, WhoeverIsFoughtAgainIsAsGoodAsTheFirstTime) {
    const auto wolf = Engine::RefCast<Character::NPC>(Wolf());
    const auto set = Engine::MakeShared<Skills::Npc::NpcSkillSet>();
    set->PassiveSkills = {{Skill::Rage, 1}};
    // Leaves the fight the regular way: the choice is marked as made, the flight is set, and the
    // turn is skipped. Then it waits until the fight is over, for 30 seconds at most.
    const auto flee = [this] {
        Fight->PlayerHasChosenActionThisTurn = Fight->PlayerFleeing = true;
        Fight->SkipTurn();
        for (int second = 0; second < 30 && Fight->IsBattleActive(); ++second) Seconds(1);
    };
    // Ends the fight that the fixture began, so that both fights below start afresh with the skill
    // set already in place.
    flee();
    wolf->SetSkillSet(set);
    for (const int fight : {1, 2}) {
        SCOPED_TRACE(fight);
        Fight->StartFight(Player, wolf);
        ASSERT_TRUE(WaitForPlayersTurn());
        // Exactly one in the second fight as well: not none, as if the passive had been lost with
        // the first, and not two, as if it had been added to the old one.
        EXPECT_EQ(wolf->GetStatusEffectCount(StatusEffectId::Rage), 1);
        flee();
        EXPECT_TRUE(wolf->PassiveSkillInstances.empty()) << "between fights they hear nothing";
        EXPECT_TRUE(wolf->StatusEffects().empty());
    }
}

TEST_F(PassiveTests, SomeGiveHealthOrFocus) {
    // Takes exactly the health the wolf has left, which kills it, and then heals it fully so that
    // the fight has an opponent for the next row.
    const auto kill = [this](DamageType type = DamageType::Blunt) {
        Hurt(Player, Wolf(), Wolf()->Health(), Type::Melee | Type::Attack, type);
        Wolf()->Heal(Wolf()->MaxHealth(), true, false);
    };
    // Names for the bool column, so that a row says which of the two is to grow.
    constexpr bool Health = true, Focus = false;
    const struct {
        Skill Passive;
        int Level;
        Event Happens;
        bool IsHealth;
        int Gain;
    } cases[] = {
        {Skill::HarvestHealth, 2, [&] { kill(); }, Health, 2000},
        {Skill::BareKnuckles, 2, [&] { Hurt(Player, Wolf(), 10); }, Health, 1000},
        {Skill::AbyssalAdept, 1,
            [&] {
                // Three ranged arcane hits of 2000 have to bring 300 health in all, 100 for each,
                // which is a twentieth of its damage.
                for (int i = 0; i < 3; ++i) Hurt(Player, Wolf(), 2000, Type::Ranged | Type::Attack, DamageType::Arcane);
            },
            Health, 300},
        {Skill::Breather, 3, [&] { Interrupt(5); }, Health, 3000},
        {Skill::Breather, 3, [&] { Interrupt(7); }, Health, 0},
        {Skill::HpRegen, 1, [&] { EndTurnOf(Player); }, Health, 5000},
        {Skill::FpRegen, 1, [&] { EndTurnOf(Player); }, Focus, 5},
        {Skill::FocusShift, 3, [&] { Fill(Player, HandHeldMechanicType::Rend, 10); }, Focus, 6},
        {Skill::Harvest, 5, [&] { Perform(Use(Skill::Setup, Player)), kill(); }, Focus, 10},
        {Skill::StunFinisher, 1, [&] { Fill(Wolf(), HandHeldMechanicType::Stun, 100), kill(); }, Focus, 50},
        {Skill::StunFinisher, 1, [&] { kill(); }, Focus, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Engine::EnumName(c.Passive));
        Learn(c.Passive, c.Level);
        // Set after Learn and well below the full amount. At full health or focus the gain would
        // be cut off and couldn't be seen.
        Player->SetHealth(10000);
        Player->SetCharacterStat(CharacterStat::Focus, 50);
        c.Happens();
        // Both are checked in each row: the one that is meant has to grow by the exact gain, and
        // the other must not move at all.
        EXPECT_EQ(Player->Health() - 10000, c.IsHealth ? c.Gain : 0);
        EXPECT_EQ(Player->Focus() - 50, c.IsHealth ? 0 : c.Gain);
        Forget(c.Passive);
    }
}

TEST_F(PassiveTests, SomeMakeBlowsHarder) {
    using Bar = HandHeldMechanicType;
    // Gives back the damage that was done. As the blow starts from 100, the numbers in the table
    // read as percentages: 115 is 15 percent more.
    const auto strike = [this](HandHeldType weapon = None) {
        return Hurt(Player, Wolf(), 100, Type::Melee | Type::Attack, DamageType::Blunt, weapon);
    };
    const auto shoot = [this] { return Hurt(Player, Wolf(), 100, Type::Ranged | Type::Attack); };
    // Each function first sets up what the passive wants and then strikes, and only the blow is
    // given back. Bullseye has two rows on the same rooted wolf: the shot gets its 10 more, the
    // blow at close quarters stays at 100.
    const struct {
        Skill Passive;
        int Level;
        std::function<int()> Happens;
        int Damage;
    } cases[] = {
        {Skill::RendExpert, 5, [&] { return Fill(Wolf(), Bar::Rend, 20), strike(); }, 115},
        {Skill::Finisher, 2, [&] { return SetHealth(Wolf(), 0.1f), strike(); }, 110},
        {Skill::Bullseye, 5, [&] { return Perform(Use(Skill::Root, Player)), shoot(); }, 110},
        {Skill::Bullseye, 5, [&] { return Perform(Use(Skill::Root, Player)), strike(); }, 100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Engine::EnumName(c.Passive));
        Learn(c.Passive, c.Level);
        EXPECT_EQ(c.Happens(), c.Damage);
        Forget(c.Passive);
    }
}

// Each raises the least damage of a weapon that would do 100 without it.
TEST_F(PassiveTests, SomeAreOnlyNumbersInARule) {
    // Asks the formula for the range and takes its lower end, without striking. Bare hands are
    // passed as a null pointer, not as a weapon of type None.
    const auto least = [this](HandHeldType weapon, int charge) {
        return static_cast<float>(Formulas::GetCharacterAttackDamageRangeWithHandHeld(
            Player, weapon == None ? nullptr : Weapon(weapon).Get(), charge, 0, 100, DamageType::None)
                .first);
    };
    // Only says whether the number grows, not by how much. The rows for Charge lie on both sides
    // of its limit: 100 counts and 99 doesn't.
    const struct {
        Skill Passive;
        HandHeldType Weapon;
        int Focus;
        bool Counts;
    } cases[] = {
        {Skill::HardHitter, None, 0, true},
        {Skill::Simpleton, Mace, 0, true},
        {Skill::Simpleton, Dagger, 0, false},
        {Skill::Tormentor, Katana, 0, true},
        {Skill::Tormentor, Sword, 0, false},
        {Skill::Charge, Sword, 100, true},
        {Skill::Charge, Sword, 99, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Engine::EnumName(c.Passive));
        const float before = least(c.Weapon, c.Focus);
        Learn(c.Passive, 5);
        // Where the passive doesn't count, the comparison has to be false, so the least damage
        // must not have grown.
        EXPECT_EQ(least(c.Weapon, c.Focus) > before, c.Counts);
        Forget(c.Passive);
    }
    const int pockets = Player->GetUnlockedConsumableSlots();
    Learn(Skill::WellPrepared, 2);
    EXPECT_GT(Player->GetUnlockedConsumableSlots(), pockets);
}

TEST_F(PassiveTests, TheFirstPlagueIsDispelledWithAllThatHungOnIt) {
    Learn(Skill::Dispel);
    StartTurn(1);
    // Reports that the bar took nothing, because the effect that came with the first turn has
    // swallowed the plague. The second attempt below succeeds, which shows that the effect is used
    // up.
    EXPECT_FALSE(Fill(Player, HandHeldMechanicType::Poison, 40));
    EXPECT_EQ(Player->GetBuildupPercent(HandHeldMechanicType::Poison), 0);
    EXPECT_EQ(Player->Focus(), 60);
    EXPECT_TRUE(Fill(Player, HandHeldMechanicType::Poison, 40)) << "only the first one";
}

// Whatever has happened to him: no forgotten passive hears of the fight any more, and none stays behind.
TEST_F(PassiveTests, ForgottenOnesAreGone) {
    for (const auto& skill : Skills::SkillRepository::GetInstance()->Skills()) {
        const auto* passive = dynamic_cast<const Skills::Passives::PassiveSkill*>(skill.Get());
        // Passives that need no instance have nothing that could stay behind, as the player keeps
        // no running object for them.
        if (!passive || !passive->NeedsInstance()) continue;
        SCOPED_TRACE(Engine::EnumName(skill->SkillID()));
        Learn(skill->SkillID(), 5);
        // A weak pointer watches the instance without keeping it alive. A shared one would itself
        // be the reason that it never goes away.
        std::weak_ptr<Skills::Passives::PassiveSkill> instance = Player->PassiveSkillInstances.at(skill->SkillID()).Pointer();
        // Turns 1, 2 and 5 are those at which passives in the tables above answer. Each also
        // brings another kind of attack, in both directions: dodged in the first, blocked in the
        // second, critical in the fifth.
        for (const int turn : {1, 2, 5}) {
            StartTurn(turn);
            for (const auto& [source, target] : {std::pair<Who, Who>(Player, Wolf()), std::pair<Who, Who>(Wolf(), Player)}) {
                Attack(source, target, turn == 1, turn == 2, turn == 5);
                Hurt(source, target, 50);
                Fill(target, HandHeldMechanicType::Rend, 60);
            }
            // Low health wakes the passives that wait for it, so that their effects are among
            // those watched below.
            SetHealth(Player, 0.05f);
            Seconds(0.2);
        }
        // Gathered before Forget, since afterwards the lists are empty and there would be nothing
        // left to ask about. These pointers are weak for the same reason as the one above.
        std::vector<std::weak_ptr<Battles::StatusEffects::StatusEffect>> effects;
        for (const Who& who : {Who(Player), Who(Wolf())})
            for (const auto& effect : who->StatusEffects()) effects.emplace_back(effect.Pointer());
        Forget(skill->SkillID());
        // Routines still under way may hold on to the passive or its effects for a while, so they
        // get time to end before the pointers are checked.
        Seconds(3);
        EXPECT_TRUE(instance.expired());
        // The message is built only if the check fails, that is, if the effect still exists, so
        // lock has something to give.
        for (const auto& effect : effects) EXPECT_TRUE(effect.expired()) << Engine::EnumName(effect.lock()->StatusEffectId());
    }
}

// Starts with three wolves, of which Wolf() is the one being fought. The other two can be put
// among the waiting or the defeated.
class ManyOpponentsTests : public PassiveTests {
protected:
    ManyOpponentsTests() : PassiveTests(3) {}
};

TEST_F(ManyOpponentsTests, NumbersMatterToSome) {
    // Only announces the opponent. How many there are is read from the fight's own lists, so these
    // have to be set before each call.
    const auto appear = [&] { Signals::Get<Core::Signals::OnOpponentAppeared>().Dispatch(Fight, Wolf()); };
    for (const Skill passive : {Skill::Outnumbered, Skill::LastManStanding, Skill::FreshStart}) Learn(passive);
    appear();
    EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::Outnumbered), 0) << "one isn't many";
    // Two are waiting now besides the one who appears. That makes him outnumbered, but not yet
    // facing the last one.
    Fight->QueuedOpponents = {{Wolf(2), 1}, {Wolf(3), 2}};
    appear();
    EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::Outnumbered), 1);
    EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::LastManStanding), 0);
    EXPECT_EQ(Player->Focus(), 50);
    Fight->QueuedOpponents.clear();
    // The same two move from the waiting to the defeated, so the wolf that appears is the last.
    // Only now may LastManStanding show and the focus rise from 50 to 55.
    Fight->DefeatedOpponents = {Wolf(2), Wolf(3)};
    appear();
    EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::LastManStanding), 1);
    EXPECT_EQ(Player->Focus(), 55);
}
