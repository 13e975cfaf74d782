/*
 * Shows one queued action as a row with its name and focus cost, backed either by an ability or by
 * prepared attack data. The combo turn panel reuses its rows, so loading one kind clears the
 * other, and switching a row on or off resets what belongs to its last use.
 */
#include "game/battles/BattlePlayerComboQueueEntry.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/Player.h"
#include "game/items/HandHeldType.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillRepository.h"
#include "game/ui/framework/Highlight.h"

REFLECT(Battles::UI::BattlePlayerComboQueueEntry, Engine::Component)
    FIELD(_nameLabel)
    FIELD(_focusCostLabel)
    OPERATION(Remove)
END

namespace Battles::UI {

using ::Skills::Abilities::RegularWeaponAttackAbilityData;

int BattlePlayerComboQueueEntry::FocusCost() const {
    // Prepared data carries a cost fixed when it was queued, while an ability is asked what it
    // costs the player now. An empty row costs nothing.
    return AbilityData ? AbilityData->FocusCost : Ability ? Ability->GetFocusCost(BattleController::Instance->Player) : 0;
}

void BattlePlayerComboQueueEntry::Show(const std::string& name) {
    _nameLabel->SetText(name);
    _focusCostLabel->SetText(
        std::to_string(FocusCost()) + " " + ::Character::CharacterStatExtensions::GetLocalizedShortHand(::Character::CharacterStat::Focus));
}

void BattlePlayerComboQueueEntry::LoadAbility(Engine::Asset<::Skills::Abilities::Ability> ability) {
    // A reused row may still hold a blow, and FocusCost would go on charging for that one.
    AbilityData = nullptr;
    Ability = std::move(ability);
    Show(Ability->GetName());
}

// With the same in both hands their blows have one name.
static bool AreHandsAlike(const ::Character::Player& player) {
    const auto kind = [&player](::HeldInHand hand) {
        const auto held = player.GetHandHeld(hand);
        // An empty hand counts as a kind too, so two bare fists are alike. Two different items of
        // the same kind are alike as well, and then the hand's name goes in front of the skill's.
        return held ? held->item->GetHandHeldType() : ::HandHeldType::None;
    };
    return kind(::HeldInHand::Left) == kind(::HeldInHand::Right);
}

void BattlePlayerComboQueueEntry::LoadAbilityData(Engine::Shared<::Skills::Abilities::AbilityData> data) {
    Ability = nullptr;
    AbilityData = std::move(data);
    const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill(AbilityData->SkillID);
    if (!skill) return;
    const auto blow = Engine::SharedCast<RegularWeaponAttackAbilityData>(AbilityData);
    const bool needsHand = blow && AreHandsAlike(*BattleController::Instance->Player);
    Show(needsHand ? HeldInHandExtensions::GetLocalizedName(blow->Hand) + " " + skill->GetName() : skill->GetName());
}

void BattlePlayerComboQueueEntry::SetSelected(bool isSelected) { ::UI::Highlight::Show(&Owner(), isSelected); }
void BattlePlayerComboQueueEntry::Remove() {
    // Counted from when the row appeared: a tap after 0.3 seconds is ignored, one after 0.5
    // removes it.
    if (Engine::Time::UnscaledNow() - _cameAt >= SecondTap) Owner().FindAbove<BattlePlayerComboTurnPanel>()->RemoveQueuedAbility(this);
}

void BattlePlayerComboQueueEntry::OnEnabled() {
    Component::OnEnabled();
    // Taken at every switching on, because a row from the pool comes back without being created
    // again.
    _cameAt = Engine::Time::UnscaledNow();
}

// The highlight goes without a fade, so a row taken from the pool later doesn't come back looking
// selected.
void BattlePlayerComboQueueEntry::OnDisabled() {
    ::UI::Highlight::ShowAtOnce(&Owner(), false);
    Component::OnDisabled();
}

}
