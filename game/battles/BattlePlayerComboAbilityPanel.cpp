/*
 * Shows one ability as a button with its focus cost and picture, and greys it out while the
 * fighter can't use it. Loading an ability ends with that check, which can be repeated alone
 * whenever focus changes. A tap goes to the combo turn panel above the button, or to the regular
 * turn panel when there is none. Holding it explains the ability, with a text that other buttons
 * can build too.
 */
#include "game/battles/BattlePlayerComboAbilityPanel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/statuseffects/StatusEffect.h"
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

// An empty place, or a moment without a fight, leaves the button as it was.
void BattlePlayerComboAbilityPanel::UpdateInteractable() {
    if (!Ability || !BattleController::Instance) return;
    SetInteractable(Ability->CanUseAbility(Fighter()));
    if (_greyscaleEffect) _greyscaleEffect->SetEnabled(!Interactable());
}

void BattlePlayerComboAbilityPanel::SetSelected(bool isSelected) {
    if (_icon) ::UI::Highlight::Show(&_icon->Owner(), isSelected, 1.1f);
}

// What holds him back from it, by name.
static std::string Hindrances(const ::Skills::Abilities::Ability& ability, const Engine::Ref<::Character::Player>& fighter) {
    using namespace ::Skills::Abilities;
    using StatusEffects::StatusEffectId;
    std::string lines;
    // Root is named for melee abilities and Silence for ranged ones; an ability with both flags
    // can get two lines. Each line brings its own line break, so the result can be appended as it
    // is and adds nothing when no effect applies.
    for (const auto& [kind, id] : {std::pair(MeleeAttack, StatusEffectId::Root), std::pair(RangedAttack, StatusEffectId::Silence)})
        if (const auto effect = fighter->GetStatusEffect(id); effect && ability.HasAllFlags(kind))
            lines += "\n" + effect->StatusEffectName() + ": " + effect->StatusEffectDescription();
    return lines;
}

std::string BattlePlayerComboAbilityPanel::GetDescription(const ::Skills::Abilities::Ability& ability) {
    return ability.GetName() + "\n<size=80%>" + ability.GetBattleDescription(Fighter(), Fighter()->GetSkillLevel(ability.SkillID())) +
        Hindrances(ability, Fighter());
}

void BattlePlayerComboAbilityPanel::ShowDescription() {
    if (Ability) Explain(GetDescription(*Ability));
}

void BattlePlayerComboAbilityPanel::OnTapped() {
    // Without a combo panel above it, the button has to lie under a regular turn panel, as that
    // lookup is used directly.
    if (const auto queue = Owner().FindAbove<BattlePlayerComboTurnPanel>()) queue->QueueAbility(this);
    else Owner().FindAbove<BattlePlayerRegularTurnPanel>()->PerformAbility(this);
}

}
