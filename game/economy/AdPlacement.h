#pragma once

namespace Ads {

// Where the player may watch an advertisement for a reward.
enum class AdPlacement {
    None = 0,
    FarseerBarrel,
    FarseerBarrelHUD,
    ShopGold,
    ForgeBoost,
    ShopGoldDungeon,
    DungeonDiceReroll,
};

}
