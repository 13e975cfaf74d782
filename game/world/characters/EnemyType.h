#pragma once

namespace Character {

// How much of an opponent an enemy is.
enum class EnemyType { None = 0, Normal, Boss, Brutal };

// Whether an enemy is there. Who is to go waits until nobody looks.
enum class EnemySpawnState { Spawned = 0, Despawning, Despawned };

}
