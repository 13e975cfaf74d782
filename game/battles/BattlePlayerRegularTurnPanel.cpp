/*
 * Sets up the regular turn and passes the player's one action on to the BattleController. The four
 * overrides steer it: RefreshData hands two of them to the hand panels and OnOpening applies the
 * other two to the belt, so they must be set before those run. Once the opening has played, the
 * turn may go to the AutoBattler. Abilities and skipping both end in the controller, which holds
 * whether the player has chosen already.
 */
#include "game/battles/BattlePlayerRegularTurnPanel.h"

#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/skills/SkillID.h"

REFLECT(Battles::UI::BattlePlayerRegularTurnPanel, Battles::UI::BattleTurnPanel)
    FIELD(_consumablePanels)
    FIELD(_consumablePanelBlocker)
    FIELD(_consumablePanelHighlight)
    FIELD(_menuButton)
    FIELD(_skipButton)
    FIELD(_fleeButton)
    OPERATION(SkipTurn)
END

namespace Battles::UI {

using ::Util::Analytics;

void BattlePlayerRegularTurnPanel::OnEnabled() {
    // Comes before the base's OnEnabled, which so finds the first category chosen already.
    SelectCategory(0);
    BattleTurnPanel::OnEnabled();
}

void BattlePlayerRegularTurnPanel::RefreshData() {
    BattleTurnPanel::RefreshData();
    _leftHandAttackPanel->UpdateInteractable(OverrideLeftHandAttackPanelInteractable);
    _rightHandAttackPanel->UpdateInteractable(OverrideRightHandAttackPanelInteractable);
}

void BattlePlayerRegularTurnPanel::OnOpening() {
    for (const auto& slot : _consumablePanels) {
        const bool isHealing = slot->ConsumableType == ::ConsumableType::HealthPotion;
        // Without an override the slot is allowed, though Allow still refuses a closed one.
        slot->Allow((isHealing ? OverrideHealthPotionPanelsInteractable : OverrideNonHealthPotionPanelsInteractable).value_or(true));
        // An empty optional doesn't equal true, so a potion beckons only when it is expressly
        // allowed, not when there is no rule at all.
        slot->SetBeckons(isHealing && OverrideHealthPotionPanelsInteractable == true);
    }
    // Likewise both overrides must be expressly false. If just one kind is forbidden, the blocker
    // stays away.
    if (_consumablePanelBlocker)
        _consumablePanelBlocker->SetActive(
            OverrideHealthPotionPanelsInteractable == false && OverrideNonHealthPotionPanelsInteractable == false);
}

void BattlePlayerRegularTurnPanel::AppendAfterOpening(Engine::Sequence& sequence) {
    sequence.AppendCallback({this, &BattlePlayerRegularTurnPanel::HandOverIfWished});
}

void BattlePlayerRegularTurnPanel::HandOver() { AutoBattler::HandleRegularTurn(BattleController::Instance, this); }

// Only the three buttons change at once. The hands and the belt follow the cleared overrides at
// the next RefreshData and OnOpening.
void BattlePlayerRegularTurnPanel::ResetPanel() {
    OverrideLeftHandAttackPanelInteractable = OverrideRightHandAttackPanelInteractable = {};
    OverrideHealthPotionPanelsInteractable = OverrideNonHealthPotionPanelsInteractable = {};
    for (const auto& button : {_menuButton, _skipButton, _fleeButton})
        if (button) button->SetInteractable(true);
}

// --- the one action ---

void BattlePlayerRegularTurnPanel::PerformAbility(Engine::Ref<BattlePlayerComboAbilityPanel> abilityPanel) {
    const auto fight = BattleController::Instance;
    const auto ability = abilityPanel->Ability;
    Analytics::LogToCrashlytics("BattlePlayerRegularTurnPanel: PerformAbility - " + std::string(Engine::EnumName(ability->SkillID())));
    if (fight->PlayerHasChosenActionThisTurn)
        return Analytics::LogToCrashlytics("BattlePlayerRegularTurnPanel: PerformAbility - Player has already chosen an action this turn.");
    // Focus and the ability's other costs are tested separately, and if either falls short the tap
    // does nothing and the turn stays open.
    if (fight->Player->Focus() < ability->GetFocusCost(fight->Player) || !ability->CanAffordAbility(fight->Player)) return;
    fight->ChooseAbility(ability);
}

void BattlePlayerRegularTurnPanel::SkipTurn() {
    Analytics::LogToCrashlytics("BattlePlayerRegularTurnPanel: SkipTurn");
    if (!BattleController::Instance->ChooseToSkip())
        Analytics::LogToCrashlytics("BattlePlayerRegularTurnPanel: SkipTurn - Player has already chosen an action this turn.");
}

}
