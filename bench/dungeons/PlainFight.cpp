/*
 * Plays one fight as bare exchanges of blows until one side has no health left. The enemy's
 * choices and the damage formulas work on the game's shared battle controller, so an Arena puts
 * both fighters into it first and empties it when the fight is over. The player's health, potions
 * and focus are plain numbers here, while the enemy's focus lives in his own stats, where his
 * choice of abilities can find it. Odd turns are the player's, even ones the enemy's.
 */
#include "bench/dungeons/PlainFight.h"

#include "engine/object/Random.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/items/PersistentItem.h"
#include "game/skills/abilities/AbilityData.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/util/Formulas.h"
#include "game/world/characters/Enemy.h"

#include <algorithm>

using Battles::BattleController;
using Skills::Abilities::AttackAbility, Skills::Abilities::RegularWeaponAttackAbility;
using Util::Formulas;

static int Strike(const Engine::Ref<Character::Character>& source, const Engine::Ref<Character::Character>& target) {
    const auto weapon = source->GetHandHeld(HeldInHand::Right);
    const auto [least, most] = Formulas::GetCharacterAttackDamageRangeWithHandHeld(source, weapon.Get(), 0, 0, 1, DamageType::None);
    const int damage = Engine::Random::Range(least, most + 1);
    const auto result = Formulas::GetAttackResult(source, target,
        {.Weapon = weapon,
            .BaseDamage = static_cast<float>(damage),
            .DamageType = weapon ? weapon->GetDamageType() : source->GetFistDamageType()});
    return result.IsHit() ? result.damage : 0;
}

// An enemy chooses as he does in real fights, though only what strikes counts.
static int StrikeBack(const BattleController& fight) {
    const auto& enemy = fight.Opponent;
    const auto chosen = fight.ChooseForOpponent();
    // Without a choice he falls back on a plain blow, but in a combo turn an empty choice means
    // that he does no damage at all.
    if (chosen.empty() && !fight.TurnManager()->IsComboTurn()) return Strike(enemy, fight.Player);
    int damage = 0;
    for (const auto& ability : chosen) {
        // Focus is paid before the test for an attack, so abilities that don't strike cost him
        // just as much.
        enemy->SetCharacterStat(Character::CharacterStat::Focus, static_cast<float>(enemy->Focus() - ability->InstanceData()->FocusCost));
        const auto attack = Engine::SharedCast<AttackAbility>(ability);
        if (!attack) continue;
        const auto result = attack->GenerateAttackResultFromInstanceData();
        if (result.IsHit()) damage += result.damage;
    }
    return damage;
}

namespace {

// The game's rules ask the controller who fights whom, and which turn it is.
struct Arena {
    Arena(const Engine::Ref<Character::Player>& player, const Engine::Ref<Character::Enemy>& enemy) {
        // The battle's own generator takes its seed from the engine's, so one seed of the engine
        // settles the choices and rolls of a whole fight.
        Battles::BattleRandom::SetSeed(Engine::Random::Range(0, 1'000'000));
        enemy->SetupAbilities();
        Fight->Player = player;
        Fight->Opponent = enemy;
        // The same enemy object may come back for another fight, and must not bring focus left
        // over from the last one.
        enemy->SetCharacterStat(Character::CharacterStat::Focus, 0);
    }
    ~Arena() {
        Fight->Player = nullptr;
        Fight->Opponent = nullptr;
        Fight->TurnManager()->CurrentTurn = 0;
    }
    const Engine::Ref<BattleController> Fight = BattleController::PVEInstance;
};

}

void PlainFight::DrinkWhenWeak(const Engine::Ref<Character::Player>& player, int& health, int& potions) {
    // Multiplying spares the rounding of a division: of 100 health, 33 gives 99 and he drinks, 34
    // gives 102 and he doesn't.
    if (potions == 0 || 3 * health >= player->MaxHealth()) return;
    --potions;
    health = player->MaxHealth();
}

PlainFight PlainFight::Between(
    const Engine::Ref<Character::Player>& player, const Engine::Ref<Character::Enemy>& enemy, int& health, int& potions) {
    const Arena arena(player, enemy);
    PlainFight fight;
    int theirs = enemy->MaxHealth(), focus = 0, lost = 0;
    // A blow that fells the enemy ends the loop before his next turn, so he can't strike back
    // after it.
    for (int turn = 1; theirs > 0 && health > 0; ++turn) {
        arena.Fight->TurnManager()->CurrentTurn = turn;
        const bool isCombo = Battles::BattleTurnManager::IsComboTurn(turn);
        if (turn % 2 == 0) {
            enemy->SetCharacterStat(
                Character::CharacterStat::Focus, static_cast<float>(enemy->Focus() + Formulas::GetFocusRegen(enemy, isCombo)));
            const int damage = StrikeBack(*arena.Fight);
            // Only health that he still had counts as lost: a blow of 50 against 20 adds 20,
            // though health itself drops to -30.
            lost += std::min(damage, health);
            health -= damage;
            continue;
        }
        ++fight.Turns;
        focus = std::min(focus + Formulas::GetFocusRegen(player, isCombo), player->MaxFocus());
        // The test of DrinkWhenWeak is repeated because a drink takes the whole turn. In a combo
        // he never drinks.
        if (!isCombo && potions > 0 && 3 * health < player->MaxHealth()) {
            DrinkWhenWeak(player, health, potions);
            continue;
        }
        // In a combo he strikes as often as his focus lasts.
        int blows = 1;
        if (isCombo) {
            // Whole blows only: with 7 focus and a cost of 3 he would strike twice and keep 1.
            // With too little focus he doesn't strike in this turn.
            blows = focus / RegularWeaponAttackAbility::ComboFocusCost;
            focus -= blows * RegularWeaponAttackAbility::ComboFocusCost;
        }
        for (; blows > 0; --blows) theirs -= Strike(player, enemy);
    }
    fight.IsWon = health > 0;
    // Potions let this pass 1: who has 100 health, loses 70, drinks and loses 50 more has a cost
    // of 1.2.
    fight.Cost = static_cast<float>(lost) / static_cast<float>(player->MaxHealth());
    return fight;
}
