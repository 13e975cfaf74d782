#pragma once

// What a redeemed code grants.
enum class RedeemType {
    GOLD = 0,
    LEVEL,
    ITEM,
    SHARDS,
    BLOODSTONES,
    WORLDMOVE = 6,
    LOGTOCRASHLYTICS,
    RELINK,
    BRUTALSTREAK,
    ESSENCE,
};
