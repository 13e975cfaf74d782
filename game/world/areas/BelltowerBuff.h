#pragma once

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

}
