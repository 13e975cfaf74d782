/*
 * Turns the ability data of enemies into abilities for a single use. A borrowed player ability
 * starts from a template in the SkillRepository, a weapon blow from the attack that the character
 * has for that hand. On both paths a focus cost and the data's own sounds go into the generated
 * ability data, and the finished instance carries that data. The data objects are only read here,
 * so one of them can serve many uses.
 */
#include "game/skills/npc/NpcAbilityData.h"

#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/Character.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/util/Formulas.h"

#include <algorithm>
#include <utility>

REFLECT(Skills::Npc::Abilities::NpcAbilityData, Engine::SharedObject)
    FIELD(_abilityType)
    FIELD(_focusCost)
    FIELD(_abilityAudio)
END
REFLECT(Skills::Npc::Abilities::NpcPlayerAbilityData, Skills::Npc::Abilities::NpcAbilityData)
    FIELD(_overrideFocusCost)
    FIELD(_skillID)
    FIELD(_abilityInstanceDataOverride)
    AFTER_READING(CheckSkill)
END
REFLECT(Skills::Npc::Abilities::RegularWeaponAttackNpcAbilityData, Skills::Npc::Abilities::NpcAbilityData)
    FIELD(_hand)
    FIELD(_weaponDamageModifier)
    FIELD(_canDodge)
    FIELD(_canBlock)
    FIELD(_canCrit)
    FIELD(_canTriggerRage)
END

namespace Skills::Npc::Abilities {

using ::Battles::BattleController;
using ::Util::Formulas;

int NpcAbilityData::FocusCost() const {
    // Without a fight or a turn manager the cost is 0, just as on a normal turn. With the default
    // of 20 he pays 20 on a combo turn and nothing on another.
    const auto fight = BattleController::Instance;
    return fight && fight->TurnManager() && fight->TurnManager()->IsComboTurn() ? _focusCost : 0;
}

int NpcAbilityData::GetCalculatedFocusCost(const Who& character) const {
    return Formulas::GetAbilityFocusCost(SkillID::NpcAbility, SkillCategory::None, FocusCost(), character);
}

// --- borrowed from players ---

void NpcPlayerAbilityData::CheckSkill() {
    using enum SkillID;
    static constexpr SkillID Valid[] = {
        Afterlife, Ambush, BatSwarm, Bite, Ethereal, Evoke, LinkHealth, Root, Setup, Silence, Smite, Sunlight, Thorns, Throw};
    // The exchange hands the old id to the message and leaves None behind, so a refused skill
    // doesn't stay in the data.
    if (std::ranges::find(Valid, _skillID) == std::end(Valid))
        throw Engine::ArgumentError("enemies can't use " + Engine::EnumName(std::exchange(_skillID, None)));
    // Numbers made for Smite can't go with Root. This error leaves _skillID as it was.
    if (_abilityInstanceDataOverride && _abilityInstanceDataOverride->ValidSkill() != _skillID)
        throw Engine::ArgumentError("these numbers are for " + Engine::EnumName(_abilityInstanceDataOverride->ValidSkill()));
}

Engine::Asset<Ability> NpcPlayerAbilityData::Template() const { return SkillRepository::GetInstance()->GetSkill<Ability>(_skillID); }
// With the override the cost follows FocusCost() and falls to 0 outside combo turns. Without it
// the template's cost holds on every turn.
int NpcPlayerAbilityData::BaseFocusCost() const { return _overrideFocusCost ? FocusCost() : Template()->FocusCost(); }
::Skills::Abilities::AbilityType NpcPlayerAbilityData::AbilityType() const { return Template()->AbilityType(); }

int NpcPlayerAbilityData::GetCalculatedFocusCost(const Who& character) const {
    return Formulas::GetAbilityFocusCost(_skillID, Template()->SkillCategory(), BaseFocusCost(), character);
}

Engine::Shared<Ability> NpcPlayerAbilityData::CreateAbilityInstance(const Who& self, const Who&) const {
    const auto ability = Template()->GetInstance(nullptr);
    // The cost and the override must be in the instance before the data is generated and
    // GetFocusCost is asked, since both work on this instance and not on the template.
    ability->SetFocusCost(BaseFocusCost());
    if (_abilityInstanceDataOverride) ability->ApplyInstanceDataOverride(_abilityInstanceDataOverride);
    // Made by the instance, so that his own numbers count.
    const auto data = ability->GenerateAbilityData(self);
    data->FocusCost = ability->GetFocusCost(self);
    data->AdditionalAudio = AbilityAudio();
    ability->SetInstanceData(data);
    return ability;
}

Engine::Shared<Ability> RegularWeaponAttackNpcAbilityData::CreateAbilityInstance(const Who& self, const Who& opponent) const {
    const auto attack = ::Skills::Abilities::RegularWeaponAttackAbility::Find(self, _hand);
    // A character without such an attack for this hand ends in an error, never in a null ability.
    if (!attack) throw Engine::InvalidOperationError("Couldn't create Regular Weapon Attack Ability Instance!");
    const auto data = attack->GenerateAbilityData({.Source = self,
        .Target = opponent,
        .Hand = _hand,
        .FocusCost = FocusCost(),
        .WeaponDamageModifier = _weaponDamageModifier,
        .CanDodge = _canDodge,
        .CanBlock = _canBlock,
        .CanCrit = _canCrit,
        .CanTriggerRage = _canTriggerRage});
    data->AdditionalAudio = AbilityAudio();
    return attack->GetInstance(data);
}

}
