#pragma once

namespace World::Dungeons {

enum class DungeonModifier;

namespace DungeonModifierExtensions {
// What a difficulty setting adds at a level: a share, or for shields and passives the level itself.
float GetValue(DungeonModifier modifier, int level);
int GetMaxLevel(DungeonModifier modifier);
}

}
