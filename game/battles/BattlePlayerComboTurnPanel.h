#pragma once
#include "engine/scene/Template.h"
#include "game/battles/BattleTurnPanel.h"

namespace Engine {
class ScrollView;
}

namespace Battles::UI {

class BattlePlayerComboQueueEntry;

// What the player can do in a combo turn: a queue of actions, paid from the focus that he has and performed together.
class BattlePlayerComboTurnPanel : public BattleTurnPanel {
public:
    // What a fight with rules of its own allows.
    bool AllowSkip = true, AllowFlee = true;
    int MinimumAbilitiesToPerform = 1;
    // Everything is allowed again.
    void ResetPanel();

    // --- the queue ---
    virtual bool HasQueuedAbilities() const { return !_comboQueue.empty(); }
    virtual bool HasEnoughQueuedAbilities() const { return static_cast<int>(_comboQueue.size()) >= MinimumAbilitiesToPerform; }
    int GetTotalQueuedFocus() const;
    // Refused when the player's focus doesn't cover it.
    virtual void QueueAbility(Engine::Ref<BattlePlayerComboAbilityPanel> abilityPanel);
    void QueueAbility(const Engine::Asset<::Skills::Abilities::Ability>& ability);
    virtual void QueueAbility(Engine::Shared<::Skills::Abilities::AbilityData> data);
    void RemoveQueuedAbility(Engine::Ref<BattlePlayerComboQueueEntry> entry, bool updateReservedFocusBar = true);
    // The last one when none is selected.
    virtual void RemoveSelectedQueuedAbility();
    void RemoveAllQueuedAbilities();
    // An empty queue skips the turn.
    virtual void PerformQueuedAbilities();

    // --- with a gamepad ---
    virtual void MoveQueueSelection(int direction);
    virtual void SelectLastQueueEntry();
    virtual void ClearQueueSelection();

protected:
    void RefreshData() override;
    void OnOpening() override;
    void AppendAfterOpening(Engine::Sequence& sequence) override;
    void HandOver() override;

private:
    using Entry = Engine::Ref<BattlePlayerComboQueueEntry>;
    Entry TakeEntry();
    void OnQueueChanged(bool updateReservedFocusBar);
    void ShareRoom();
    void ShowLastEntry();
    void UpdateSkipFleeAndGoButtons();
    void SelectQueueEntry(int index);

    Engine::Ref<Engine::Object> _comboQueueParent;
    Engine::Asset<Engine::Template> _queueEntry;
    Engine::Ref<Engine::ScrollView> _comboQueueScrollRect;
    Engine::Ref<Engine::Button> _skipButton, _fleeButton, _goButton;
    float _goButtonDelay = 1;

    std::vector<Entry> _comboQueueEntryPool, _comboQueue;
    int _selectedQueueIndex = -1;
    bool _skipAndGoButtonsEnabled = false;

    REFLECTED
};

}
