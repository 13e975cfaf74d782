#pragma once

namespace Backend {

// What a live event changes.
enum class EventModifierType {
    None = 0,
    ExtraEssence,
    AbyssalWeaponDropChance,
};

}
