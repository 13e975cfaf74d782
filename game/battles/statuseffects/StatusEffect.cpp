#include "game/battles/statuseffects/StatusEffect.h"

#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "game/battles/StatusEffectId.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/core/LocalizationHelper.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/util/SpriteReferences.h"

namespace Battles::StatusEffects {

using ::Character::CharacterStat;

Engine::Asset<Engine::Sprite> StatusEffect::StatusEffectIcon() const {
    const auto signs = ::Util::SpriteReferences::Instance;
    return signs ? signs->GetStatusEffectSprite(static_cast<int>(StatusEffectId())) : Engine::Asset<Engine::Sprite>();
}

std::string StatusEffect::StatusEffectIconText() const { return _turnsLeft < 0 ? "" : std::to_string(_turnsLeft); }

void StatusEffect::SetupInternal() {
    if (RemoveOnSourceDeath())
        _source->AddListenerOnCharacterStatChanged(CharacterStat::Health, Engine::Bind<&StatusEffect::OnSourceHealthChanged>(this));
}

void StatusEffect::CleanUpInternal() {
    if (RemoveOnSourceDeath() && _source)
        _source->RemoveListenerOnCharacterStatChanged(CharacterStat::Health, Engine::Bind<&StatusEffect::OnSourceHealthChanged>(this));
}

void StatusEffect::OnSourceHealthChanged(CharacterStat) {
    if (_source->Health() == 0) ForceRemoveStatusEffect();
}

Engine::Routine StatusEffect::TickTurns() {
    if (_target->Health() == 0 && !CanTickWhenDead()) co_return;
    co_await TickTurnsInternal();
    if (_turnsLeft > 0 && --_turnsLeft == 0) ForceRemoveStatusEffect();
}

void StatusEffect::RemoveStatusEffect() {
    if (IsRemovable()) ForceRemoveStatusEffect();
}

void StatusEffect::ForceRemoveStatusEffect() {
    // The list may hold the last reference.
    const auto self = Engine::SharedFromThis(this);
    CleanUpInternal();
    if (_target) _target->RemoveStatusEffect(self);
}

std::string StatusEffectIdExtensions::GetLocalizedName(StatusEffects::StatusEffectId statusEffectId) {
    using enum StatusEffects::StatusEffectId;
    const std::string name = Engine::EnumName(statusEffectId);
    if (const auto own = ::Localization::LocalizationHelper::TryGetLocalizedString("StatusEffects/Name/" + name)) return *own;
    const auto skillId = Engine::EnumTypeOf<::Skills::SkillID>().Parse(name);
    const auto repository = ::Skills::SkillRepository::GetInstance();
    if (skillId && repository)
        if (const auto skill = repository->GetSkill(static_cast<::Skills::SkillID>(*skillId))) return skill->GetName();
    throw Engine::InvalidOperationError("There is no name for the status effect " + name);
}

}
