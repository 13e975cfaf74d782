#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "game/skills/AbilityData.h"

namespace Battles::UI {

// One ability in the list of the turn panels.
class BattlePlayerComboAbilityPanel : public Engine::Component {
public:
    bool _interactable = true;
    Engine::Shared<::Skills::Abilities::Ability> Ability;  // none for an empty place

    virtual void SetSelected(bool /*isSelected*/) {}
    virtual void ShowDescription() {}

    REFLECTED
};

}
