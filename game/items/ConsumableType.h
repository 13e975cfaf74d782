/*
 * Numbers consumables from 0 to 11; one inserted midway would renumber those after it.
 */
#pragma once

// What a consumable does.
enum class ConsumableType {
    None = 0,
    HealthPotion,
    FocusPotion,
    SkillBook,
    SkillsReset,
    AfterlifeRecharge,
    LootBox,
    PrismaticPotion,
    WatchersEye,
    WitchFinger,
    MoonfangCandy,
    CursedCandyApple,
};
