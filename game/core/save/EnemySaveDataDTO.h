#pragma once

// What is remembered of an enemy of the world.
struct EnemySaveDataDTO {
    bool discovered = false, isDead = false;
    int timesKilled = 0;
};
