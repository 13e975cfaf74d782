#include "game/character/Character.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/util/FloatExtensions.h"

REFLECT(Character::Character, Engine::Component)
END

namespace Character {

float Character::GetCharacterStat(CharacterStat stat) const {
    const auto own = _stats.find(stat);
    return own == _stats.end() ? CharacterStatExtensions::GetDefaultValue(stat) : own->second;
}

void Character::SetCharacterStat(CharacterStat stat, float value) {
    const auto [lowest, highest] = CharacterStatExtensions::GetValidRange(stat);
    value = std::clamp(value, lowest, highest);
    const bool isChange = value != GetCharacterStat(stat);
    _stats[stat] = value;
    if (isChange) CharacterStatChanged(stat);
}

int Character::MaxHealth() const { return ::Util::ExtensionMethods::FloatExtensions::RoundToInt(GetCharacterStat(CharacterStat::MaxHealth)); }
int Character::GetSkillLevel(::Skills::SkillID, bool, bool) const { return 0; }

void Character::AddListenerOnCharacterStatChanged(CharacterStat stat, Engine::Handler<CharacterStat> handler) { _statListeners[stat].Add(std::move(handler)); }
void Character::RemoveListenerOnCharacterStatChanged(CharacterStat stat, const Engine::Handler<CharacterStat>& handler) { _statListeners[stat].Remove(handler); }
void Character::CharacterStatChanged(CharacterStat stat) { _statListeners[stat].Invoke(stat); }

}
