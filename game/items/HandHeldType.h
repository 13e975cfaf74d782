#pragma once

// What is held in a hand.
enum class HandHeldType {
    None = 0,
    Sword,
    Dagger,
    Spear,
    Hammer,
    Axe,
    Shield,
    Rapier,
    Mace,
    Katana,
};
