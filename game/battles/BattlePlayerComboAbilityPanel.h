#pragma once
#include "engine/object/Component.h"
#include "game/skills/abilities/Ability.h"

namespace Battles::UI {

// One ability in the list of the turn panels.
class BattlePlayerComboAbilityPanel : public Engine::Component {
public:
    bool _interactable = true;
    Engine::Asset<::Skills::Abilities::Ability> Ability;  // none for an empty place

    virtual void SetSelected(bool /*isSelected*/) {}
    virtual void ShowDescription() {}

    REFLECTED
};

}
