#pragma once
#include <string>

namespace World::Dungeons {

enum class DungeonModifier;

namespace DungeonModifierExtensions {
std::string GetLocalizedName(DungeonModifier modifier);
// What a difficulty setting adds at a level: a share, or for shields and passives the level itself.
float GetValue(DungeonModifier modifier, int level);
int GetMaxLevel(DungeonModifier modifier);
std::string GetValueText(DungeonModifier modifier, int level);  // "+25%"; "-" at level 0
}

}
