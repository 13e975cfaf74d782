#pragma once

namespace World {

// The kinds of premium chests and bags.
enum class PremiumChestType {
    None = 0,
    Common,
    Rare,
    Unique,
    Mythic,
    Bloodstone,
};

}
