#pragma once

// Items of content/items that rules name by their id.
namespace KnownItems {

inline constexpr int HealthPotion = 34, FocusPotion = 35;

}
