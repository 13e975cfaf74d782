/*
 * Names the blessings a bell tower can give and declares how one becomes a change of a stat.
 */
#pragma once
#include "game/character/CharacterStatModification.h"

namespace World {

// The blessing of a bell tower.
enum class BelltowerBuff {
    None = 0,
    MaxHealth,
    DodgeChance,
    BlockChance,
    WeaponDamage,
    CritChance,
};

namespace BelltowerBuffExtensions {
::Character::CharacterStatModification GetCharacterStatModification(BelltowerBuff buff);
}

}
