#pragma once

// Relics that change the wearer himself.
enum class AppearanceType {
    None = 0,
    Hair,
    Beard,
    FaceTattoo,
};
