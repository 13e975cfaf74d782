#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Ref.h"

#include <string>
#include <vector>

namespace Character {
class Character;
}
namespace Skills::Abilities {
class Ability;
}

namespace Battles::UI {

// How the player has his abilities dealt.
enum class BattleAbilitySorting {
    Focus = 0,
    Alphabetical,
    Usage,
    Custom,
};

namespace BattleAbilitySortingExtensions {

using AbilityList = std::vector<Engine::Asset<::Skills::Abilities::Ability>>;

std::string GetLocalizedName(BattleAbilitySorting sorting);
// Equal ones by their cost. A way that doesn't exist counts as Focus.
void SortAbilities(BattleAbilitySorting sorting, AbilityList& abilities, const Engine::Ref<::Character::Character>& character);
// All that he can do, in the order that the save keeps.
AbilityList GetSortedAbilities(const Engine::Ref<::Character::Character>& character);

}

}
