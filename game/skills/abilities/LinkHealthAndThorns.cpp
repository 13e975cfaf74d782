// Two tricks of enemies that players can learn, too.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"

namespace Skills::Npc::Abilities {

using namespace ::Battles::StatusEffects::AbilityStatusEffects;
using ::Battles::StatusEffects::Prolong;
using ::Skills::Abilities::AbilityInstanceDataOverride, ::Skills::Abilities::CastAbility, ::Skills::Abilities::SelfCastAbility;

// Tuning for LinkHealthAbility: ValidSkill ties it to the LinkHealth skill, and its two fields
// bear the same names as the reflected fields of the ability.
struct LinkHealthInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::LinkHealth; }
    float _percentOfHeal = 1;
    int _turns = 3;
};

// Whatever heals the enemy heals him, too.
class LinkHealthAbility : public CastAbility {
public:
    // The share is kept as a fraction and shown as a percentage: 1 reads as 100, 0.25 would read
    // as 25.
    LinkHealthAbility() : CastAbility(0.5f, 0.5f) {}
    std::string GetDescription(Who, int) const override { return Description().Get(_percentOfHeal * 100, _turns); }

protected:
    void Affect(const Who& source, const Who& target) override {
        // A new effect is made only when Prolong returns false. Whenever it returns true, the
        // target keeps what he has and no second link is stacked on him.
        if (!Prolong(target, LinkHealthStatusEffect::Id, _turns))
            target->AddStatusEffect(Engine::MakeShared<LinkHealthStatusEffect>(source, target, _percentOfHeal, _turns));
    }

private:
    float _percentOfHeal = 1;
    int _turns = 3;

    REFLECTED
};

// Tuning for ThornsAbility, with the same field names as there.
struct ThornsInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Thorns; }
    float _percentOfDamageReflected = 1;
    int _turns = 3;
};

// Whoever hits him hurts himself.
class ThornsAbility : public SelfCastAbility {
public:
    ThornsAbility() : SelfCastAbility(0.5f) {}
    std::string GetDescription(Who, int level) const override {
        // The level multiplies the share in the text: with a share of 0.5 at level 2 the player
        // reads 100.
        return Description().Get(_percentOfDamageReflected * static_cast<float>(level) * 100, _turns);
    }

protected:
    void Affect(const Who& source, const Who& target) override {
        // Same order as for the health link: try to prolong first, and add new thorns only if that
        // returns false, so that repeated casts don't pile up.
        if (!Prolong(target, ThornsStatusEffect::Id, _turns))
            target->AddStatusEffect(Engine::MakeShared<ThornsStatusEffect>(source, target, _percentOfDamageReflected, _turns));
    }

private:
    float _percentOfDamageReflected = 1;
    int _turns = 3;

    REFLECTED
};

}

// FIELD names the members themselves, so whoever renames one in an ability or its override has to
// change it here as well.
REFLECT(Skills::Npc::Abilities::LinkHealthAbility, Skills::Abilities::CastAbility)
    FIELD(_percentOfHeal)
    FIELD(_turns)
END
REFLECT(Skills::Npc::Abilities::LinkHealthInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_percentOfHeal)
    FIELD(_turns)
END
REFLECT(Skills::Npc::Abilities::ThornsAbility, Skills::Abilities::CastAbility)
    FIELD(_percentOfDamageReflected)
    FIELD(_turns)
END
REFLECT(Skills::Npc::Abilities::ThornsInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_percentOfDamageReflected)
    FIELD(_turns)
END
