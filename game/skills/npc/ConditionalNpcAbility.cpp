/*
 * Decides whether an enemy may use an ability now and creates it against his present opponent,
 * which both need the owner stored by Setup.
 */
#include "game/skills/npc/ConditionalNpcAbility.h"

#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/skills/abilities/Ability.h"
#include "game/skills/npc/BattleCondition.h"
#include "game/skills/npc/NpcAbilityData.h"

#include <algorithm>

REFLECT(Skills::Npc::ConditionalNpcAbility, Engine::SharedObject)
    FIELD(_abilityData)
    FIELD(_probability)
    FIELD(_maxUses)
    FIELD(_conditions)
END

namespace Skills::Npc {

void ConditionalNpcAbility::Setup(Engine::Ref<::Character::Character> owner) {
    _owner = owner;
    // Otherwise uses from an earlier fight would count against _maxUses.
    _timesUsed = 0;
}

bool ConditionalNpcAbility::CanUse() const {
    using ::Skills::Abilities::HasAllFlags;
    // A _maxUses below 1 sets no limit; with 2, the third use is refused.
    if (!_abilityData || _probability < 1 || (_maxUses >= 1 && _timesUsed >= _maxUses)) return false;
    const auto type = _abilityData->AbilityType();
    // Refused only if the type has all the flags of MeleeAttack, so a melee ability that isn't an
    // attack passes.
    if (_owner->IsRooted() && HasAllFlags(type, ::Skills::Abilities::MeleeAttack)) return false;
    if (_owner->IsSilenced() && HasAllFlags(type, ::Skills::Abilities::RangedAttack)) return false;
    const auto opponent = ::Battles::BattleController::Instance->GetOpponentTo(_owner);
    // No conditions means yes; the first that fails ends the search.
    return std::ranges::all_of(_conditions, [&](const auto& condition) { return condition->Evaluate(_owner, opponent); });
}

Engine::Shared<::Skills::Abilities::Ability> ConditionalNpcAbility::GetAbilityInstance() const {
    return _abilityData->CreateAbilityInstance(_owner, ::Battles::BattleController::Instance->GetOpponentTo(_owner));
}

}
