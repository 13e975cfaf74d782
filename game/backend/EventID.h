#pragma once

namespace Backend {

// The live events that the game knows.
enum class EventID {
    None = 0,
    DungeonsUpdate,
    AbyssalPhaseWeekend,
    AbyssalEvent,
    AbyssalWeaponDropChance,
    HalloweenEvent,
};

}
