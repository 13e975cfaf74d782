#pragma once

namespace World {

enum class RewardType;

// A chest of the world, or one of the kinds that dungeons fill anew.
enum class ChestType { None = 0, DungeonCustom, DungeonGoldChest, DungeonGoldBag, DungeonBloodpot, DungeonBloodstoneGeode };

namespace ChestTypeExtensions {
bool IsDungeonChest(ChestType chestType);
// What is mostly in it; None where a designer says so.
RewardType GetPrimaryRewardType(ChestType chestType);
}

}
