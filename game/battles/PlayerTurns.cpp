// What the player does in his turn.
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "game/battles/BattleController.h"
#include "game/battles/DuelAction.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"

namespace Battles {

using ::Skills::SkillID;
using ::Skills::Abilities::RegularWeaponAttackAbilityData;

// Hand and focus follow the action's name, with colons between: a blow with the right hand and 3
// focus ends in ":Right:3".
static std::string AttackWith(::HeldInHand hand, int focus) {
    return Engine::Format("{0}:{1}:{2}", DuelAction::Attack, Engine::EnumName(hand), focus);
}

// He can have his abilities sorted by it.
static void CountUse(SkillID skill) { ++(*::Core::SaveManager::Instance->SaveDataDTO->battleAbilityUsageCount)[skill]; }

// Like the other choices here, it first claims the turn, and false means that nothing was done. In
// a duel the action is only put into words and sent; otherwise it is performed at once.
bool BattleController::ChooseAttack(::HeldInHand hand, int focus) {
    if (!ClaimTurn()) return false;
    if (IsPvp()) TakeTurnInActivePvpMatch({AttackWith(hand, focus)});
    else PerformPlayerAttackWithHand(hand, focus);
    return true;
}

bool BattleController::ChooseAbility(const Engine::Asset<::Skills::Abilities::Ability>& ability) {
    if (!ClaimTurn()) return false;
    // Only the skill's name is sent, while a fight in the world needs an instance made from the
    // player's present data.
    if (IsPvp()) TakeTurnInActivePvpMatch({std::string(Engine::EnumName(ability->SkillID()))});
    else PerformAbilities({ability->GetInstance(ability->GenerateAbilityData(Player))});
    // Counted after the turn has been claimed, so a refused choice doesn't change the order of his
    // abilities.
    CountUse(ability->SkillID());
    return true;
}

bool BattleController::ChooseConsumable(::ItemSlotType slot) {
    if (!ClaimTurn()) return false;
    if (IsPvp()) TakeTurnInActivePvpMatch({DuelAction::Consume + ":" + Engine::EnumName(slot)});
    else ConsumeConsumable(Player, Player->GetInventoryItemInSlot(slot));
    return true;
}

bool BattleController::ChooseToSkip() {
    if (!ClaimTurn()) return false;
    if (IsPvp()) TakeTurnInActivePvpMatch({DuelAction::Skip});
    else SkipTurn();
    return true;
}

bool BattleController::ChooseCombo(const std::vector<ComboAction>& actions) {
    // This has to come before the claim, because ChooseToSkip claims the turn itself.
    if (actions.empty()) return ChooseToSkip();
    if (!ClaimTurn()) return false;
    std::vector<std::string> sent;
    std::vector<Ability> performed;
    // Only one of the two lists is filled: `performed` in the world, `sent` in a duel. The order
    // of the actions is kept in both.
    for (const auto& [ability, blow] : actions) {
        if (!IsPvp()) {
            // An entry may bring just its blow; the ability is then looked up by the blow's skill.
            // A blow that is there is used as it is, and data is generated only for an entry
            // without one.
            const auto known =
                ability ? ability : ::Skills::SkillRepository::GetInstance()->GetSkill<::Skills::Abilities::Ability>(blow->SkillID);
            performed.push_back(known->GetInstance(blow ? blow : known->GenerateAbilityData(Player)));
            CountUse(known->SkillID());
        } else if (const auto attack = Engine::SharedCast<RegularWeaponAttackAbilityData>(blow)) {
            // The blow is asked first, since hand and charge would be lost if only the skill's
            // name were sent.
            sent.push_back(AttackWith(attack->Hand, attack->ChargeFocus));
        } else if (ability) {
            sent.emplace_back(Engine::EnumName(ability->SkillID()));
            CountUse(ability->SkillID());
        }
    }
    if (IsPvp()) TakeTurnInActivePvpMatch(sent);
    else PerformAbilities(std::move(performed));
    return true;
}

}
