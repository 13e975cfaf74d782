// Gear alone brings it: abyssal weapons glow, and their hits are followed by magic.
#include "engine/object/Reflect.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/CastAbility.h"

namespace Skills::Abilities::Items {

using ::Battles::StatusEffects::AbilityStatusEffects::AbyssalResonanceStatusEffect;

struct AbyssalResonanceInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::AbyssalResonance; }
    int _turns = 5;
};

class AbyssalResonance : public CastAbility {
public:
    std::string GetDescription(Who, int) const override { return Description().Get(_weaponDamagePercent * 100, _turns); }
    std::string GetBattleDescription(Who, int) const override { return BattleDescription().Get(_weaponDamagePercent * 100, _turns); }
    Engine::Shared<AbilityData> GenerateAbilityData(Who source) const override {
        const auto data = CastAbility::GenerateAbilityData(source);
        data->Target = source;
        return data;
    }

protected:
    void Affect(const Who& source, const Who& target) override {
        if (const auto running = target->GetStatusEffect<AbyssalResonanceStatusEffect>())
            running->SetTurnsLeft(std::max(running->TurnsLeft(), _turns));
        else target->AddStatusEffect(Engine::MakeShared<AbyssalResonanceStatusEffect>(source, target, _weaponDamagePercent, _turns));
    }
    void ApplyInstanceDataOverrideInternal(const Engine::Shared<AbilityInstanceDataOverride>& dataOverride) override {
        if (const auto own = Engine::SharedCast<AbyssalResonanceInstanceDataOverride>(dataOverride)) _turns = own->_turns;
    }

private:
    float _weaponDamagePercent = 0.2f;
    int _turns = 5;

    REFLECTED
};

}

REFLECT(Skills::Abilities::Items::AbyssalResonance, Skills::Abilities::CastAbility)
    FIELD(_weaponDamagePercent)
    FIELD(_turns)
END
REFLECT(Skills::Abilities::Items::AbyssalResonanceInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_turns)
END
