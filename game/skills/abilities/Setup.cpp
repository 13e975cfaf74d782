/*
 * Marks the enemy with a SetupStatusEffect that carries the extra damage, and gives the caster
 * thorns if he has learned SetupThorns. The thorns' strength and length come from that passive,
 * not from this ability.
 */
#include "game/skills/abilities/Setup.h"

#include "engine/object/Reflect.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"

REFLECT(Skills::Abilities::Tactical::Setup, Skills::Abilities::CastAbility)
    FIELD(_extraDamageModifier)
END

namespace Skills::Abilities::Tactical {

struct SetupInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Setup; }
    float _extraDamageModifier = 1;
};

using namespace ::Battles::StatusEffects::AbilityStatusEffects;

// The modifier is a multiple of the hit, shown in percent: 1.5 reads as 150.
std::string Setup::GetDescription(Who, int) const { return Description().Get(_extraDamageModifier * 100); }

std::string Setup::GetBattleDescription(Who character, int) const {
    return BattleDescription().Get(_extraDamageModifier * 100) + DescribePassive(character, ::Skills::SkillID::Harvest);
}

void Setup::Affect(const Who& source, const Who& target) {
    // AddTo takes the target first and the source second, the reverse of Affect's own order.
    SetupStatusEffect::AddTo(target, source, _extraDamageModifier);
    if (source->GetSkillLevel(::Skills::SkillID::SetupThorns) > 0) GrowThorns(source);
}

void Setup::GrowThorns(const Who& source) {
    const auto passive = SkillRepository::GetInstance()->GetSkill<Passives::Items::SetupThorns>(::Skills::SkillID::SetupThorns);
    if (const auto thorns = source->GetStatusEffect<ThornsStatusEffect>()) {
        // Running thorns are only ever lengthened: if the passive gives 3 turns, 1 left becomes 3,
        // while 5 left stays 5. A count of 0 or below is left alone. Either way no second effect
        // is added and the passive's name isn't shown.
        if (thorns->TurnsLeft() > 0 && thorns->TurnsLeft() < passive->_turns) thorns->SetTurnsLeft(passive->_turns);
        return;
    }
    source->AddStatusEffect(Engine::MakeShared<ThornsStatusEffect>(source, source, passive->_percentOfDamageReflected, passive->_turns));
    ::Battles::DamageNumbersManager::DoNameMiddle(passive->GetName());
}

}

REFLECT(Skills::Abilities::Tactical::SetupInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_extraDamageModifier)
END
