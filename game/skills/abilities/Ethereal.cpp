// Blows go through him, until he attacks.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"

namespace Skills::Abilities::Defensive {

using ::Battles::StatusEffects::AbilityStatusEffects::EtherealStatusEffect;

struct EtherealInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Ethereal; }
    int _turns = 3;
    float _dodgeChance = 0.5f;
};

class Ethereal : public SelfCastAbility {
public:
    std::string GetDescription(Who, int) const override {
        // Both chances are shown in percent, the second scaled by the effect's shield multiplier:
        // a dodge chance of 0.5 reads 50.
        return Description().Get(_dodgeChance * 100, _dodgeChance * EtherealStatusEffect::ShieldMultiplier * 100, _turns);
    }

protected:
    void Affect(const Who& source, const Who& target) override {
        // A running effect is only given more turns, and the dodge chance is not passed on. A new
        // effect is made only if there was none to prolong.
        if (!::Battles::StatusEffects::Prolong(target, EtherealStatusEffect::Id, _turns))
            target->AddStatusEffect(Engine::MakeShared<EtherealStatusEffect>(source, target, _dodgeChance, _turns));
    }

private:
    int _turns = 3;
    float _dodgeChance = 0.5f;

    REFLECTED
};

}

// The base named here is CastAbility, not SelfCastAbility, because the class between them has no
// reflection of its own.
REFLECT(Skills::Abilities::Defensive::Ethereal, Skills::Abilities::CastAbility)
    FIELD(_turns)
    FIELD(_dodgeChance)
END
REFLECT(Skills::Abilities::Defensive::EtherealInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_turns)
    FIELD(_dodgeChance)
END
