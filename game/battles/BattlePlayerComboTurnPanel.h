#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "game/battles/BattlePlayerComboAbilityPanel.h"
#include "game/battles/BattlePlayerRegularAttackPanel.h"

#include <vector>

namespace Battles::UI {

// To be built: what the player can do in a combo turn: a queue of actions, performed together.
class BattlePlayerComboTurnPanel : public Engine::Component {
public:
    std::vector<Engine::Ref<BattlePlayerComboAbilityPanel>> _abilityPanels;
    Engine::Ref<BattlePlayerRegularAttackPanel> _leftHandAttackPanel, _rightHandAttackPanel;
    bool AllowSkip = true, AllowFlee = true;
    int MinimumAbilitiesToPerform = 0;

    virtual int CategoryCount() const { return 0; }
    virtual void SelectCategory(int /*index*/) {}
    virtual int GetCurrentCategoryIndex() const { return 0; }
    virtual bool HasQueuedAbilities() const { return false; }
    virtual bool HasEnoughQueuedAbilities() const { return false; }
    virtual void MoveQueueSelection(int /*direction*/) {}
    virtual void SelectLastQueueEntry() {}
    virtual void ClearQueueSelection() {}
    virtual void RemoveSelectedQueuedAbility() {}
    // Refused when the player's focus doesn't cover it.
    virtual void QueueAbility(Engine::Ref<BattlePlayerComboAbilityPanel> /*ability*/) {}
    virtual void QueueAbility(Engine::Shared<::Skills::Abilities::AbilityData> /*ability*/) {}
    virtual void PerformQueuedAbilities() {}
    void RemoveAllQueuedAbilities() {}
    void SetActive(bool isOpen, float /*duration*/) { Owner().SetActive(isOpen); }
    // Everything is allowed again.
    void ResetPanel() {}

    REFLECTED
};

}
