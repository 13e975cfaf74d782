#pragma once
#include "game/skills/passives/InstancePassive.h"

namespace Skills::Passives::Items {

// The holder's spells carry what the weapon in his right hand does, and cost more focus.
class Symbiosis : public ItemPassive<InstancePassive> {
public:
    float _extraFocusCostPerPoint = 0.2f;

protected:
    Numbers Tells(int level) const override;
    void Listen() override { On<Core::Signals::OnModifyAttackResult, &Symbiosis::OnModifyAttackResult>(); }

private:
    void OnModifyAttackResult(::Util::AttackResult attack, AttackSteps collect);
    ::Util::AttackResult ModifyAttackResult(::Util::AttackResult attack);
    // None for a hand without a weapon that has a mechanic.
    Engine::Shared<PersistentItem> Weapon() const;

    REFLECTED
};

}
