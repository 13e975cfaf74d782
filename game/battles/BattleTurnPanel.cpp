/*
 * Slides the player's turn panel in and out and fills it with his abilities and hand-held items.
 * Data is loaded when the panel is enabled, or by Open if it is already active. Hits are blocked
 * from the start of either movement until an opening has finished, and IsOpen relies on that. With
 * the auto battler on, the animations are skipped and Open hands the turn over instead.
 */
#include "game/battles/BattleTurnPanel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleAbilitySorting.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/signals/BattleSignals.h"
#include "game/input/BattleInputController.h"
#include "game/items/PersistentItem.h"
#include "game/ui/framework/View.h"

REFLECT(Battles::UI::BattleTurnPanel, Engine::Component)
    FIELD(_canvasGroup)
    FIELD(_fleeLabel)
    FIELD(_buttonAndViewConnections)
    FIELD(_abilityPanel)
    FIELD(_abilityPanelLayoutGroup)
    FIELD(_leftHandAttackPanel)
    FIELD(_rightHandAttackPanel)
    OPERATION(ButtonForSubMenuPressed)
    OPERATION(Flee)
END

namespace Battles::UI {

using ::Core::Signals::OnAbilitySortingChanged, ::Core::Signals::Signals;

static constexpr float Pause = 0.05f;

// --- in and out ---

void BattleTurnPanel::SetBlocksHits(bool blocks) { _canvasGroup->SetBlocksHits(blocks); }

// Being active isn't enough: this stays false while the panel slides in, and turns false as soon
// as Close begins.
bool BattleTurnPanel::IsOpen() const { return Owner().IsActiveInHierarchy() && _canvasGroup->BlocksHits(); }

void BattleTurnPanel::HandOverIfWished() {
    // Once an action has been chosen this turn, nothing is handed over.
    if (AutoBattler::IsEnabled() && !BattleController::Instance->PlayerHasChosenActionThisTurn) HandOver();
}

void BattleTurnPanel::Open(float duration) {
    const auto place = Get<Engine::RectTransform>();
    // Also drops a pending Close, whose last step would deactivate the panel just opened.
    Engine::Tween::KillAll(place.Get());
    SetBlocksHits(false);
    // It may still be on its way out, with the choices of the last turn.
    if (Owner().IsActive()) RefreshData();
    // For an inactive panel this runs OnEnabled, which loads the data; that is why the refresh
    // above is limited to an active one.
    Owner().SetActive(true);
    OnOpening();
    if (AutoBattler::IsEnabled()) {
        // The panel stays active but invisible, and its hits remain off.
        _canvasGroup->SetAlpha(0);
        return HandOverIfWished();
    }
    Engine::Sequence sequence;
    sequence.AppendInterval(Pause);
    // Starts one full height below the final place. The height is read when the callback runs,
    // after the activation and a pause, not when the sequence is built.
    sequence.AppendCallback({place, [place] { place->SetAnchoredPosition({place->AnchoredPosition().X, -place->Height()}); }});
    sequence.AppendInterval(Pause);
    sequence.Append(Engine::AnchoredMoveTo(*place, {0, 0}, duration, Engine::Axes::Y));
    sequence.Join(Engine::FadeTo(*_canvasGroup, 1, duration));
    // Comes after the slide and fade, so a button can't be pressed while it is still moving.
    sequence.AppendCallback({this, [this] { SetBlocksHits(true); }});
    AppendAfterOpening(sequence);
    sequence.SetLink(&Owner()).SetIdentity(place.Get());
}

void BattleTurnPanel::Close(float duration) {
    const auto place = Get<Engine::RectTransform>();
    Engine::Tween::KillAll(place.Get());
    SetBlocksHits(false);
    // Must return here, as the sequence below is just for the visible way out.
    if (AutoBattler::IsEnabled()) return Owner().SetActive(false);
    Engine::Sequence sequence;
    sequence.Append(Engine::AnchoredMoveTo(*place, {0, -place->Height()}, duration, Engine::Axes::Y));
    sequence.Join(Engine::FadeTo(*_canvasGroup, 0, duration));
    // Deactivates at the end, since the slide has to be seen first.
    sequence.AppendCallback({this, [this] { Owner().SetActive(false); }});
    sequence.SetLink(&Owner()).SetIdentity(place.Get());
}

void BattleTurnPanel::OnEnabled() {
    Component::OnEnabled();
    // RefreshData uses the fight and its player unchecked, so both must exist before it is called.
    if (BattleController::Instance && BattleController::Instance->Player) RefreshData();
    Signals::Get<OnAbilitySortingChanged>().AddListener(Engine::Bind<&BattleTurnPanel::LoadAbilities>(this));
    if (const auto keys = ::ControllerSupport::BattleInputController::Instance) keys->ResetState();
}

void BattleTurnPanel::OnDisabled() {
    Signals::Get<OnAbilitySortingChanged>().RemoveListener(Engine::Bind<&BattleTurnPanel::LoadAbilities>(this));
    Component::OnDisabled();
}

// --- tabs ---

void BattleTurnPanel::SelectCategory(int index) {
    // An index outside the tabs is ignored. A valid one takes the same path as a press on the
    // tab's button.
    if (index >= 0 && index < CategoryCount()) ButtonForSubMenuPressed(_buttonAndViewConnections[static_cast<std::size_t>(index)].button);
}

int BattleTurnPanel::GetCurrentCategoryIndex() const {
    // The open tab isn't stored but found by its active view. If none is active, the result is 0,
    // the first tab.
    const auto open = std::find_if(
        _buttonAndViewConnections.begin(), _buttonAndViewConnections.end(), [](const auto& tab) { return tab.view->Owner().IsActive(); });
    return open == _buttonAndViewConnections.end() ? 0 : static_cast<int>(open - _buttonAndViewConnections.begin());
}

void BattleTurnPanel::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    for (const auto& tab : _buttonAndViewConnections) {
        // Tabs are compared by button, so one that belongs to no tab would hide all the views.
        const bool isChosen = tab.button == button;
        tab.view->Owner().SetActive(isChosen);
        if (tab.selected) tab.selected->SetActive(isChosen);
    }
}

// --- what he can do ---

void BattleTurnPanel::LoadAbilities() {
    const auto abilities = BattleAbilitySortingExtensions::GetSortedAbilities(BattleController::Instance->Player);
    // Panels are added when there are too few and are never removed, so later loads reuse them.
    while (_abilityPanels.size() < abilities.size())
        _abilityPanels.push_back(Engine::Instantiate(_abilityPanel, _abilityPanelLayoutGroup)->Get<BattlePlayerComboAbilityPanel>());
    // Goes through the panels, not the abilities: with six panels and four abilities, the last two
    // get an empty one and don't keep what they showed before.
    for (std::size_t i = 0; i < _abilityPanels.size(); ++i)
        _abilityPanels[i]->LoadAbility(i < abilities.size() ? abilities[i] : Engine::Asset<::Skills::Abilities::Ability>());
}

void BattleTurnPanel::Flee() {
    // Fleeing is an action of the turn too, so it is refused once another has been chosen.
    if (!BattleController::Instance->PlayerHasChosenActionThisTurn) BattleController::Instance->Flee();
}

void BattleTurnPanel::RefreshData() {
    const auto player = BattleController::Instance->Player;
    // The same button forfeits in PvP and flees otherwise, so its label depends on the kind of
    // fight.
    _fleeLabel->SetText({"Game", BattleController::Instance->IsPvp() ? "Battle/ConfirmForfeit/Forfeit" : "Battle/Panel/Flee"});
    LoadAbilities();
    _leftHandAttackPanel->SetItem(player->GetHandHeld(::HeldInHand::Left));
    _rightHandAttackPanel->SetItem(player->GetHandHeld(::HeldInHand::Right));
}

}
