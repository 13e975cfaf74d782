#pragma once

namespace Character {

// What a player may choose at a level-up.
enum class CharacterLevelUpImprovement {
    None = 0,
    MaxHealth,
    MaxDamage,
    Armor,
    PrimaryCurrencyDrop,
    ExperienceDrop,
    MaxFocus,
    DodgeChance,
    CritChance,
    FocusRegen,
};

}
