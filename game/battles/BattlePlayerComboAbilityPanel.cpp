#include "game/battles/BattlePlayerComboAbilityPanel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/character/Player.h"
#include "game/ui/framework/Highlight.h"

REFLECT(Battles::UI::BattlePlayerComboAbilityPanel, Battles::UI::HoldableButton)
    FIELD(_focusLabel)
    FIELD(_icon)
    FIELD(_greyscaleEffect)
END

namespace Battles::UI {

void BattlePlayerComboAbilityPanel::LoadAbility(Engine::Asset<::Skills::Abilities::Ability> ability) {
    Ability = std::move(ability);
    Owner().SetActive(static_cast<bool>(Ability));
    if (!Ability) return;
    _focusLabel->SetText(std::to_string(Ability->GetFocusCost(Fighter())));
    _icon->SetPicture(Ability->Icon());
    UpdateInteractable();
}

void BattlePlayerComboAbilityPanel::UpdateInteractable() {
    if (!Ability || !BattleController::Instance) return;
    SetInteractable(Ability->CanUseAbility(Fighter()));
    if (_greyscaleEffect) _greyscaleEffect->SetEnabled(!Interactable());
}

void BattlePlayerComboAbilityPanel::SetSelected(bool isSelected) {
    if (_icon) ::UI::Highlight::Show(&_icon->Owner(), isSelected, 1.1f);
}

std::string BattlePlayerComboAbilityPanel::GetDescription(const ::Skills::Abilities::Ability& ability) {
    return ability.GetName() + "\n<size=80%>" + ability.GetBattleDescription(Fighter(), Fighter()->GetSkillLevel(ability.SkillID()));
}

void BattlePlayerComboAbilityPanel::ShowDescription() {
    if (Ability) Explain(GetDescription(*Ability));
}

void BattlePlayerComboAbilityPanel::OnTapped() {
    if (const auto queue = Owner().FindAbove<BattlePlayerComboTurnPanel>()) queue->QueueAbility(this);
    else Owner().FindAbove<BattlePlayerRegularTurnPanel>()->PerformAbility(this);
}

}
