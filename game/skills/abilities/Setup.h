#pragma once
#include "game/skills/abilities/CastAbility.h"

namespace Skills::Abilities::Tactical {

// The next direct hit on the enemy hurts him once more.
class Setup : public CastAbility {
public:
    Setup() : CastAbility(0, 0.5f) {}
    float ExtraDamageModifier() const { return _extraDamageModifier; }  // so many times the hit
    std::string GetDescription(Who character, int level) const override;
    std::string GetBattleDescription(Who character, int level) const override;

protected:
    void Affect(const Who& source, const Who& target) override;

private:
    static void GrowThorns(const Who& source);

    float _extraDamageModifier = 1.5f;

    REFLECTED
};

}
