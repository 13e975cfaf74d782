#pragma once
#include "engine/ui/Button.h"
#include "game/battles/BattlePlayerRegularConsumablePanel.h"
#include "game/battles/BattleTurnPanel.h"

#include <optional>

namespace Battles::UI {

// What the player can do in a regular turn: one action, also something from his belt.
class BattlePlayerRegularTurnPanel : public BattleTurnPanel {
public:
    std::vector<Engine::Ref<BattlePlayerRegularConsumablePanel>> _consumablePanels;
    Engine::Ref<Engine::Object> _consumablePanelHighlight;  // a gamepad stands there
    Engine::Ref<Engine::Button> _menuButton, _skipButton, _fleeButton;
    // What a fight with rules of its own allows and forbids.
    std::optional<bool> OverrideLeftHandAttackPanelInteractable, OverrideRightHandAttackPanelInteractable;
    std::optional<bool> OverrideHealthPotionPanelsInteractable, OverrideNonHealthPotionPanelsInteractable;

    virtual void PerformAbility(Engine::Ref<BattlePlayerComboAbilityPanel> abilityPanel);
    virtual void SkipTurn();
    // Everything is allowed again.
    void ResetPanel();

protected:
    void OnEnabled() override;
    void OnOpening() override;
    void AppendAfterOpening(Engine::Sequence& sequence) override;
    void HandOver() override;
    void RefreshData() override;

private:
    Engine::Ref<Engine::Object> _consumablePanelBlocker;

    REFLECTED
};

}
