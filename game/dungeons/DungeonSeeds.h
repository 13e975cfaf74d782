#pragma once

// Each kind of choice below the gate is drawn from a seed of its own, so that nobody's question changes another answer. These are their
// first numbers; what is drawn several times counts on from there. Runs that were saved go on with them: add some, but never change one.
//
//     const RandomStateScope scope(dungeons->GetSeedForDepth(depth, DungeonSeeds::Doors));
namespace World::Dungeons::DungeonSeeds {

enum {
    Bells = -100,
    Die = 50,
    Roll = 60,
    SetRoll = 70,
    XpDrop = 200,
    GoldDrop = 300,
    ShardDrop = 400,
    BloodstoneDrop = 500,
    Chests = 600,
    RollLoot = 700,
    SetItem = 800,
    Talisman = 801,
    RoomType = 900,
    ClearReward = 1000,
    Scene = 1100,
    Music = 1200,
    EnemyPool = 1300,
    WeaponChest = 1400,
    Doors = 2000,
    Places = 2100,
    Enemies = 2101,
    Huur = 3000,  // in his own scene, content/dungeons/HuursNiche.yaml
};

}
