// Gear alone brings it: abyssal weapons glow, and their hits are followed by magic.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"

namespace Skills::Abilities::Items {

using ::Battles::StatusEffects::AbilityStatusEffects::AbyssalResonanceStatusEffect;

// Only the duration can be replaced; the share of weapon damage stays that of the ability.
struct AbyssalResonanceInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::AbyssalResonance; }
    int _turns = 5;
};

class AbyssalResonance : public SelfCastAbility {
public:
    // The share is kept as a fraction and shown in percent: 0.2 becomes 20.
    std::string GetDescription(Who, int) const override { return Description().Get(_weaponDamagePercent * 100, _turns); }
    std::string GetBattleDescription(Who, int) const override { return BattleDescription().Get(_weaponDamagePercent * 100, _turns); }

protected:
    void Affect(const Who& source, const Who& target) override {
        // A new effect is made only when KeepFor returns false for this target; otherwise the
        // target is left with what it has.
        if (!::Battles::StatusEffects::KeepFor(target, AbyssalResonanceStatusEffect::Id, _turns))
            target->AddStatusEffect(Engine::MakeShared<AbyssalResonanceStatusEffect>(source, target, _weaponDamagePercent, _turns));
    }

private:
    float _weaponDamagePercent = 0.2f;
    int _turns = 5;

    REFLECTED
};

}

// The name _turns must stay the same in both registrations, because the override finds the
// ability's field by its name.
REFLECT(Skills::Abilities::Items::AbyssalResonance, Skills::Abilities::CastAbility)
    FIELD(_weaponDamagePercent)
    FIELD(_turns)
END
REFLECT(Skills::Abilities::Items::AbyssalResonanceInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_turns)
END
