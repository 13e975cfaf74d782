/*
 * Sets up a fight that stands still in the player's turn and gives tests the means to change one
 * thing at a time. Learn and Arm prepare the player, StartTurn moves the fight on, Hurt and Fill
 * act on a target directly, and Use followed by Perform runs a real ability frame by frame. All of
 * them work on the same player, wolf and fight, so what one call changes is still there for the
 * next.
 */
#pragma once
#include "engine/object/Loop.h"
#include "engine/object/Enum.h"
#include "engine/routine/Routine.h"
#include "game/battles/BattlePhase.h"
#include "game/character/Damage.h"
#include "game/character/ModificationType.h"
#include "game/items/DamageType.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/items/HandHeldType.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"
#include "tests/game/battles/FightTest.h"

// The player before a wolf that takes a lot, in the middle of his first turn. Nobody does anything until the test says so.
class SkillTest : public FightTest {
protected:
    using Who = Engine::Ref<Character::Character>;
    using Skill = Skills::SkillID;
    using Type = Skills::Abilities::AbilityType;

    // The order matters: the limits are raised before health is filled up to them, and all this
    // happens before the fight starts. Focus is set last, so that it is 50 whatever the start of
    // the fight did to it. Without a chance to dodge, neither side escapes a blow by that luck.
    explicit SkillTest(int wolves = 1, const std::string& hero = {}) : FightTest(wolves, hero) {
        using enum Character::CharacterStat;
        Player->SetCharacterStat(DodgeChance, 0);
        for (const Who& each : {Who(Player), Who(Wolf())}) {
            each->SetCharacterStat(MaxHealth, 100000);
            each->SetCharacterStat(MaxFocus, 100);
            each->SetHealth(each->MaxHealth());
        }
        Wolf()->SetCharacterStat(DodgeChance, 0);
        Fight->StartFight(Player, Wolf());
        EXPECT_TRUE(WaitForPlayersTurn());
        Player->SetCharacterStat(Focus, 50);
        Wolf()->SetCharacterStat(Focus, 50);
    }

    // At level 0 he forgets it.
    void Learn(Skill skill, int level = 1) {
        // The level is written straight into the item skills, with no points spent and no item
        // worn. Passive skills have instances of their own, so they must be checked again after
        // each change.
        if (level > 0) Player->ItemSkills[skill] = level;
        else Player->ItemSkills.Remove(skill);
        Player->CheckPassiveSkillInstances();
    }
    // None: an empty hand.
    void Arm(HandHeldType right, HandHeldType left = HandHeldType::None) {
        Arm(ItemSlotType::HandHeldRight, right);
        Arm(ItemSlotType::HandHeldLeft, left);
    }
    // Takes the first equipment of that type that belongs to no set, so that no set comes into
    // play. Each call makes a new item, and a type without a match throws instead of handing out
    // null.
    Engine::Shared<PersistentItem> Weapon(HandHeldType type) const {
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->ItemType == ItemType::Equipment && item->GetHandHeldType() == type && !item->ItemSet)
                return Engine::MakeShared<PersistentItem>(item);
        throw Engine::ArgumentError("the game has no such weapon");
    }
    // The start of that turn, as everybody hears it, and the decision in it.
    void StartTurn(int number) {
        // The number must be set before the phases change, because whoever hears TurnStart may
        // already read it.
        Fight->TurnManager()->CurrentTurn = number;
        Fight->SetBattlePhase(Battles::BattlePhase::TurnStart);
        Fight->SetBattlePhase(Battles::BattlePhase::Decision);
    }
    // What it really cost him.
    int Hurt(const Who& source, const Who& target, int value, Type type = Type::Melee | Type::Attack,
        DamageType damageType = DamageType::Blunt, HandHeldType weapon = HandHeldType::None) {
        // Goes past abilities and hands the damage to the target itself. The result is the value
        // TakeDamage gives back, which may differ from the one put in.
        Util::AttackResult attack;
        attack.abilityType = type;
        attack.damageSourceType = Character::DamageSourceType::Direct;
        attack.damageType = damageType;
        attack.damage = value;
        if (weapon != HandHeldType::None) attack.weapon = Weapon(weapon);
        return target->TakeDamage(Character::Damage(attack, source, target)).Value;
    }
    // The buildup is put down to the target's opponent in the fight, so the target must be taking
    // part in it.
    int Fill(const Who& target, HandHeldMechanicType mechanic, float amount) {
        return target->AddBuildup(Fight->GetOpponentTo(target), mechanic, 0, amount);
    }
    // Performs it now, in as many frames as it takes. False: it doesn't end.
    bool Perform(const Engine::Shared<Skills::Abilities::Ability>& ability, double frame = 0.02) {
        // The clock moves before each frame, so the routine sees time pass at every step. The
        // limit is 20 seconds of game time, not real time: about 1000 frames at 0.02, or 40 at
        // 0.5.
        const auto run = Engine::StartRoutine(ability->PerformAbilityRoutine());
        for (double passed = 0; passed < 20 && run.IsRunning(); passed += frame) {
            Clock.Advance(frame);
            Engine::Loop::RunFrame();
        }
        return !run.IsRunning();
    }
    // Only prepares the ability for its source; nothing happens until it is given to Perform.
    Engine::Shared<Skills::Abilities::Ability> Use(Skill skill, const Who& source) const {
        const auto ability = Skills::SkillRepository::GetInstance()->GetSkill<Skills::Abilities::Ability>(skill);
        return ability->GetInstance(ability->GenerateAbilityData(source));
    }

private:
    // What was worn is taken off and then also removed from the inventory, so that arming again
    // and again doesn't fill it up. With None the slot simply stays empty.
    void Arm(ItemSlotType slot, HandHeldType type) {
        if (const auto worn = Player->GetInventoryItemInSlot(slot)) {
            Player->UnequipItem(worn, false, false);
            Player->RemoveItemFromInventory(worn);
        }
        if (type != HandHeldType::None) Player->AddPersistentItemToInventory(Weapon(type), slot);
    }
};
