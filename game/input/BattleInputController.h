#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "game/items/HeldInHand.h"
#include "game/items/ItemSlotType.h"

#include <array>
#include <optional>
#include <vector>

namespace Battles::UI {
class BattlePlayerComboAbilityPanel;
class BattlePlayerComboTurnPanel;
class BattlePlayerRegularAttackPanel;
class BattlePlayerRegularConsumablePanel;
class BattlePlayerRegularTurnPanel;
class BattleView;
}
namespace Engine {
class InputAction;
class InputActionMap;
}

namespace ControllerSupport {

// Plays a fight with keys and pads: it drives the battle screen's panels just as taps do. Attacks that are held to charge, and the
// choice of a consumable, are in BattleAttacks.cpp.
class BattleInputController : public Engine::Component {
public:
    static Engine::Ref<BattleInputController> Instance;

    // The turn panels call this when they appear: nothing is held any more.
    void ResetState();
    // Between fights. The chosen ability outlives a turn.
    void ResetAbilitySelection() { _selectedAbilityIndex = -1; }

    ::ItemSlotType SelectedConsumableSlot() const { return _selectedConsumableSlot; }
    void SetSelectedConsumableSlot(::ItemSlotType slot);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    using Action = Engine::Shared<Engine::InputAction>;
    using AbilityPanel = Engine::Ref<::Battles::UI::BattlePlayerComboAbilityPanel>;
    using AttackPanel = Engine::Ref<::Battles::UI::BattlePlayerRegularAttackPanel>;
    // A hand's attack while its button is down.
    struct AttackHold {
        bool IsHeld = false;
        double Start = 0;
    };

    // --- the situation ---
    bool IsBattleActive() const;
    bool IsPlayerTurn() const;
    bool IsRegularTurn() const;
    bool IsComboTurn() const;
    bool MayAct() const;  // his turn, and nothing chosen yet
    int GetCurrentCategoryIndex() const;
    int CategoryCount() const;
    const std::vector<AbilityPanel>* GetCurrentAbilityPanels() const;
    bool IsInputBlocked() const;
    void CacheBattleUI();
    // Those that are shown and hold an ability.
    std::vector<AbilityPanel> VisibleAbilities() const;

    // --- commands ---
    void NavigateCharacterPopup();
    void NavigateCategories();
    void NavigateAbilities();
    void SelectOnAbilityList();
    void RefreshAbilitySelection();
    void BrowseComboQueue();
    void RunAbilityShortcuts();
    void RunAbilityInfoHold();
    void UseAbility(const AbilityPanel& ability);
    void OnConfirmAbilityStarted(Engine::InputAction& action);
    void OnConfirmAbilityCanceled(Engine::InputAction& action);
    void OnGo(Engine::InputAction& action);
    void RemoveFromQueue();
    void Skip();
    void Flee();
    void Zoom();

    // --- attacks and consumables ---
    void OnLeftAttackStarted(Engine::InputAction& action);
    void OnLeftAttackCanceled(Engine::InputAction& action);
    void OnRightAttackStarted(Engine::InputAction& action);
    void OnRightAttackCanceled(Engine::InputAction& action);
    void StartAttack(::HeldInHand hand);
    void ReleaseAttack(::HeldInHand hand, const Engine::InputAction& action);
    // False when this hand charged none.
    bool DropAttack(::HeldInHand hand);
    void PerformAttack(::HeldInHand hand, float heldTime);
    void ShowCharge(::HeldInHand hand);
    AttackHold& HoldOf(::HeldInHand hand) { return hand == ::HeldInHand::Left ? _leftAttack : _rightAttack; }
    AttackPanel AttackPanelOf(::HeldInHand hand) const;
    void OnToggleConsumables(Engine::InputAction& action);
    void RefreshConsumableHighlight();
    Engine::Ref<::Battles::UI::BattlePlayerRegularConsumablePanel> GetSelectedConsumablePanel() const;
    bool HandleConsumables();  // true when it took the frame

    static constexpr float AbilityInfoHoldThreshold = 0.25f;

    float _holdThreshold = 0.25f;
    Engine::Shared<Engine::InputActionMap> _map;
    Action _zoomAction, _leftAttackAction, _rightAttackAction, _toggleConsumablesAction, _cycleCategoryAction, _confirmAbilityAction,
        _removeAbilityAction, _goAction, _skipAction, _fleeAction, _menuAction, _toggleAutoBattleAction, _inspectPlayerAction,
        _inspectOpponentAction;
    std::array<Action, 9> _selectAbilityActions;

    bool _stillWalks = false;  // the key that led him into the fight chooses nothing in it until he lets go
    AttackHold _leftAttack, _rightAttack;
    bool _abilityConfirmHeld = false;
    double _abilityConfirmHoldStart = 0;
    bool _abilityInfoShown = false;
    double _comboQueueNavCooldown = 0;
    int _lastComboQueueNavDir = 0;
    bool _wasUsingGamepadForQueue = false;
    int _selectedAbilityIndex = -1;
    bool _restoreSelectionPending = false;
    Engine::Ref<::Battles::UI::BattleView> _battleView;
    Engine::Ref<::Battles::UI::BattlePlayerRegularTurnPanel> _regularTurnPanel;
    Engine::Ref<::Battles::UI::BattlePlayerComboTurnPanel> _comboTurnPanel;
    ::ItemSlotType _selectedConsumableSlot{};
    std::optional<double> _consumableSubmitHoldStart;

    REFLECTED
};

}
