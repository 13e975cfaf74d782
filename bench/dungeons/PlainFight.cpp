#include "bench/dungeons/PlainFight.h"

#include "engine/object/Random.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/Player.h"
#include "game/items/PersistentItem.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/util/Formulas.h"
#include "game/world/characters/Enemy.h"

#include <algorithm>

using Skills::Abilities::RegularWeaponAttackAbility;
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

void PlainFight::DrinkWhenWeak(const Engine::Ref<Character::Player>& player, int& health, int& potions) {
    if (potions == 0 || 3 * health >= player->MaxHealth()) return;
    --potions;
    health = player->MaxHealth();
}

PlainFight PlainFight::Between(
    const Engine::Ref<Character::Player>& player, const Engine::Ref<Character::Enemy>& enemy, int& health, int& potions) {
    PlainFight fight;
    int theirs = enemy->MaxHealth(), focus = 0, lost = 0;
    for (int turn = 1; theirs > 0 && health > 0; ++turn) {
        const bool isCombo = Battles::BattleTurnManager::IsComboTurn(turn);
        if (turn % 2 == 0) {
            const int damage = Strike(enemy, player);
            lost += std::min(damage, health);
            health -= damage;
            continue;
        }
        ++fight.Turns;
        focus = std::min(focus + Formulas::GetFocusRegen(player, isCombo), player->MaxFocus());
        if (!isCombo && potions > 0 && 3 * health < player->MaxHealth()) {
            DrinkWhenWeak(player, health, potions);
            continue;
        }
        // In a combo he strikes as often as his focus lasts.
        int blows = 1;
        if (isCombo) {
            blows = focus / RegularWeaponAttackAbility::ComboFocusCost;
            focus -= blows * RegularWeaponAttackAbility::ComboFocusCost;
        }
        for (; blows > 0; --blows) theirs -= Strike(player, enemy);
    }
    fight.IsWon = health > 0;
    fight.Cost = static_cast<float>(lost) / static_cast<float>(player->MaxHealth());
    return fight;
}
