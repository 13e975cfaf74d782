#include "game/character/Character.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/util/FloatExtensions.h"

REFLECT(Character::Character, Engine::Component)
END

namespace Character {

float Character::GetCharacterStat(CharacterStat stat) const { return CharacterStatExtensions::GetDefaultValue(stat); }
int Character::MaxHealth() const { return ::Util::ExtensionMethods::FloatExtensions::RoundToInt(GetCharacterStat(CharacterStat::MaxHealth)); }
int Character::GetSkillLevel(::Skills::SkillID, bool, bool) const { return 0; }

}
