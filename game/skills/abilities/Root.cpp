// Holds the enemy's feet: he can't strike from near. A silence on him ends.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"

namespace Skills::Abilities::Tactical {

using ::Battles::StatusEffects::StatusEffectId;
using ::Battles::StatusEffects::AbilityStatusEffects::RootStatusEffect;

// Tuning for Root; its _turns has the same name as the reflected field there.
struct RootInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Root; }
    int _turns = 2;
};

class Root : public CastAbility {
public:
    Root() : CastAbility(0.2f, 0.5f) {}
    std::string GetDescription(Who, int) const override { return Description().Get(_turns); }
    // The battle text is the ability's own description followed by whatever DescribePassive
    // returns for Bullseye and this character.
    std::string GetBattleDescription(Who character, int) const override {
        return BattleDescription().Get(_turns) + DescribePassive(character, ::Skills::SkillID::Bullseye);
    }

protected:
    void Begin(const Who&, const Who& target) override {
        // Silence is removed outright, whatever turns it has left. The Silence ability does the
        // same to a root, so casting one replaces the other.
        if (const auto silence = target->GetStatusEffect(StatusEffectId::Silence)) silence->ForceRemoveStatusEffect();
    }
    void Affect(const Who& source, const Who& target) override {
        // KeepFor is asked first with the turns of this cast, 2 by default. Only when it returns
        // false is a new root made, so a target already held doesn't collect several.
        if (!::Battles::StatusEffects::KeepFor(target, StatusEffectId::Root, _turns))
            target->AddStatusEffect(Engine::MakeShared<RootStatusEffect>(source, target, _turns));
    }
    bool FinishesMovement() const override { return false; }

private:
    int _turns = 2;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Tactical::Root, Skills::Abilities::CastAbility)
    FIELD(_turns)
END
REFLECT(Skills::Abilities::Tactical::RootInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_turns)
END
