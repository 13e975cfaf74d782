#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "engine/ui/Button.h"
#include "game/battles/BattlePlayerComboAbilityPanel.h"
#include "game/battles/BattlePlayerRegularAttackPanel.h"
#include "game/battles/BattlePlayerRegularConsumablePanel.h"

#include <optional>
#include <vector>

namespace Battles::UI {

// To be built: what the player can do in a regular turn: one action.
class BattlePlayerRegularTurnPanel : public Engine::Component {
public:
    std::vector<Engine::Ref<BattlePlayerComboAbilityPanel>> _abilityPanels;
    Engine::Ref<BattlePlayerRegularAttackPanel> _leftHandAttackPanel, _rightHandAttackPanel;
    std::vector<Engine::Ref<BattlePlayerRegularConsumablePanel>> _consumablePanels;
    Engine::Ref<Engine::Object> _consumablePanelHighlight;
    Engine::Ref<Engine::Button> _skipButton, _fleeButton;
    // What a fight with rules of its own allows and forbids.
    std::optional<bool> OverrideLeftHandAttackPanelInteractable, OverrideRightHandAttackPanelInteractable;
    std::optional<bool> OverrideHealthPotionPanelsInteractable, OverrideNonHealthPotionPanelsInteractable;

    virtual int CategoryCount() const { return 0; }
    virtual void SelectCategory(int /*index*/) {}
    virtual int GetCurrentCategoryIndex() const { return 0; }
    virtual void PerformAbility(Engine::Ref<BattlePlayerComboAbilityPanel> /*ability*/) {}
    virtual void SkipTurn() {}
    // Asks first.
    virtual void Flee() {}
    void SetActive(bool isOpen, float /*duration*/) { Owner().SetActive(isOpen); }
    // Everything is allowed again.
    void ResetPanel() {}

    REFLECTED
};

}
