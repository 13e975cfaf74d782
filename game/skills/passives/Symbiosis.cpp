/*
 * Lets the holder's magical attacks build up the mechanic of the weapon in his right hand.
 * OnModifyAttackResult decides whether an attack qualifies and collects a step; ModifyAttackResult
 * is that step and writes the mechanic into the attack. Both ask Weapon, so without a fitting
 * weapon nothing changes.
 */
#include "game/skills/passives/Symbiosis.h"

#include "engine/object/Reflect.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/util/Formulas.h"

REFLECT(Skills::Passives::Items::Symbiosis, Skills::Passives::PassiveSkill)
    FIELD(_extraFocusCostPerPoint)
END

namespace Skills::Passives::Items {

using ::Util::AttackResult, ::Util::Formulas;

PassiveSkill::Numbers Symbiosis::Tells(int level) const {
    // {0} is the category's name, {1} the extra cost: at level 2 it is 0.2 * 2 * 100 = 40.
    return {SkillCategoryExtensions::GetLocalizedName(SkillCategory::Magical), Percent(_extraFocusCostPerPoint, level)};
}

Engine::Shared<PersistentItem> Symbiosis::Weapon() const {
    const auto weapon = Holder()->GetHandHeld(HeldInHand::Right);
    const bool hasMechanic =
        weapon && HandHeldTypeExtensions::GetMechanicType(weapon->item->GetHandHeldType()) != HandHeldMechanicType::None;
    return hasMechanic ? weapon : nullptr;
}

void Symbiosis::OnModifyAttackResult(AttackResult attack, AttackSteps collect) {
    // An attack that already has a mechanic keeps its own.
    if (attack.source != Holder() || attack.target == Holder() || attack.isDodged ||
        attack.handHeldMechanicType != HandHeldMechanicType::None || !Weapon())
        return;
    const auto spell = SkillRepository::GetInstance()->GetSkill(attack.skillId);
    if (spell && spell->SkillCategory() == SkillCategory::Magical) collect({0, ::Util::Step<&Symbiosis::ModifyAttackResult>(this)});
}

AttackResult Symbiosis::ModifyAttackResult(AttackResult attack) {
    const auto weapon = Weapon();
    // Asked again, because the attack arrives as earlier steps have left it.
    if (attack.isDodged || attack.handHeldMechanicType != HandHeldMechanicType::None || !weapon) return attack;
    // These strike several times.
    const float part = attack.skillId == ::Skills::SkillID::Sunlight ? 0.2f : attack.skillId == ::Skills::SkillID::BatSwarm ? 1.0f / 3 : 1;
    // The type and the base buildup must be set before the resistances are reckoned, for that call
    // reads both. With a weapon buildup of 30, one strike of Sunlight brings 6 and one of BatSwarm
    // 10.
    attack.handHeldMechanicType = HandHeldTypeExtensions::GetMechanicType(weapon->item->GetHandHeldType());
    attack.baseHandHeldMechanicBuildup = part * Formulas::GetHandHeldMechanicBuildup(weapon.Get());
    attack.handHeldMechanicBuildup =
        Formulas::GetHandHeldMechanicBuildupWithResistances(attack.handHeldMechanicType, attack.baseHandHeldMechanicBuildup, attack.target);
    // The weapon's full damage, not lessened by the part.
    attack.handHeldMechanicEffectValue = weapon->GetWeaponDamage();
    return attack;
}

}
