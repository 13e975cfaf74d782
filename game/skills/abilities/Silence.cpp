// The enemy can't attack from afar. A root on him ends.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"
#include "game/skills/passives/NumberPassives.h"

namespace Skills::Abilities::Tactical {

using ::Battles::StatusEffects::StatusEffectId;
using ::Battles::StatusEffects::AbilityStatusEffects::SilenceStatusEffect;

// Tuning for Silence, matched to its reflected _turns by name.
struct SilenceInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Silence; }
    int _turns = 3;
};

class Silence : public CastAbility {
public:
    std::string GetDescription(Who, int) const override { return Description().Get(_turns); }

protected:
    void Begin(const Who&, const Who& target) override {
        // The counterpart of Root's Begin: a root on the target is removed at once, however many
        // turns remain.
        if (const auto root = target->GetStatusEffect(StatusEffectId::Root)) root->ForceRemoveStatusEffect();
    }
    void Affect(const Who& source, const Who& target) override {
        // Returning here leaves the present silence in place, so the reduction below isn't worked
        // out again for it.
        if (::Battles::StatusEffects::KeepFor(target, StatusEffectId::Silence, _turns)) return;
        // The bonus from Suppress is read from the caster when a new silence is made and handed
        // over as a plain number. Learning more of it later doesn't change the number passed here.
        const float reduction = Passives::PassiveBonus(source, ::Skills::SkillID::Suppress);
        target->AddStatusEffect(Engine::MakeShared<SilenceStatusEffect>(source, target, reduction, _turns));
    }

private:
    int _turns = 2;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Tactical::Silence, Skills::Abilities::CastAbility)
    FIELD(_turns)
END
REFLECT(Skills::Abilities::Tactical::SilenceInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_turns)
END
