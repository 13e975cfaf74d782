#pragma once
#include <string>

// What is sent of a turn in a duel: "SkipTurn", "Consume:Consumable1", "RegularWeaponAttack:Right:20" with its focus, or an ability's name.
namespace Battles::DuelAction {

inline const std::string Skip = "SkipTurn", Consume = "Consume", Attack = "RegularWeaponAttack";

}
