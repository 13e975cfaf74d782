#pragma once
#include "engine/object/Component.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"

namespace Battles::UI {

// The weapon of one hand, to attack with. Held, the attack is charged with focus.
class BattlePlayerRegularAttackPanel : public Engine::Component {
public:
    bool _interactable = true;
    Engine::Asset<::Skills::Abilities::RegularWeaponAttackAbility> Ability;

    // What holding for so long costs, at most what the player has left.
    virtual int GetClampedFocusCostForHeldTime(float /*seconds*/, bool /*isComboTurn*/) const { return 0; }
    virtual void UpdateChargeLabel(int /*focus*/) {}
    virtual void ResetChargeLabel() {}

    REFLECTED
};

}
