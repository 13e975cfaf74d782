/*
 * Makes a character lose a turn and then takes itself off. ShouldStunThisTurn answers whether the
 * stun applies now, and SetHasTriggered records that the turn was lost; from then on the handler
 * for battle phases waits for the target's next turn start and removes the effect.
 */
#include "game/battles/statuseffects/StunnedStatusEffect.h"

#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/BattleSignals.h"
#include "game/items/TypeTables.h"

namespace Battles::StatusEffects {

using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;

void StunnedStatusEffect::SetHasTriggered(bool hasTriggered) {
    _hasTriggered = hasTriggered;
    UpdateUI();
}
// A combo turn doesn't use up the stun, which simply waits for a later one. Until it has
// triggered, this needs a battle to exist, since it asks the turn manager.
bool StunnedStatusEffect::ShouldStunThisTurn() const { return !_hasTriggered && !BattleController::Instance->TurnManager()->IsComboTurn(); }
Engine::Asset<Engine::Sprite> StunnedStatusEffect::StatusEffectIcon() const {
    return HandHeldMechanicTypeExtensions::GetSprite(HandHeldMechanicType::Stun);
}
std::string StunnedStatusEffect::StatusEffectName() const { return LocalizationHelper::GetLocalizedString("StatusEffects/Name/Stunned"); }
std::string StunnedStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString(
        _hasTriggered ? "StatusEffects/Description/StunnedTriggered" : "StatusEffects/Description/Stunned");
}

void StunnedStatusEffect::SetupInternal() {
    StatusEffect::SetupInternal();
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().AddListener(Engine::Bind<&StunnedStatusEffect::OnBattlePhaseChanged>(this));
}

void StunnedStatusEffect::CleanUpInternal() {
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().RemoveListener(Engine::Bind<&StunnedStatusEffect::OnBattlePhaseChanged>(this));
    StatusEffect::CleanUpInternal();
}

void StunnedStatusEffect::OnBattlePhaseChanged(Engine::Ref<BattleController> controller, BattlePhase phase) {
    // The signal isn't tied to one character, so the turn must be checked to be the target's own.
    // The removal is forced because IsRemovable is false and RemoveStatusEffect would do nothing.
    if (phase == BattlePhase::TurnStart && _hasTriggered && controller->TurnManager()->GetTurnCharacter() == StatusEffectTarget())
        ForceRemoveStatusEffect();
}

}
