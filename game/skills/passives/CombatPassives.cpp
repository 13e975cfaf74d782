/*
 * Names the tunable members of the number-only passives for reflection, and holds the little code
 * of theirs that needs more than the header includes. Claws gets its default animations here, and
 * StalwartRevive builds its status effect here. That effect depends on the character's level in
 * the skill and on whether an earlier one is still running.
 */
#include "game/skills/passives/CombatPassives.h"

#include "engine/object/Reflect.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/skills/SkillID.h"

// Each block lists the members by name, so renaming one in the header means renaming it here too.
// The base given is Skill rather than NumberPassive, which has no members of its own to list.
REFLECT(Skills::Passives::Physical::HardHitter, Skills::Skill)
    FIELD(_extraDamagePerLevel)
END
REFLECT(Skills::Passives::Physical::Simpleton, Skills::Skill)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::Charge, Skills::Skill)
    FIELD(_extraDamageMultiplierPerLevel)
END
REFLECT(Skills::Passives::Physical::Tormentor, Skills::Skill)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::RendMastery, Skills::Skill)
    FIELD(_extraCritChancePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::BleedExpert, Skills::Skill)
    FIELD(_extraBleedDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::BleedMastery, Skills::Skill)
    FIELD(_extraBleedCritChancePerPoint)
END
REFLECT(Skills::Passives::Physical::PoisonExpert, Skills::Skill)
    FIELD(_extraPoisonDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::PoisonMastery, Skills::Skill)
    FIELD(_extraPoisonCritChancePerPoint)
END
REFLECT(Skills::Passives::Magical::SpellFocus, Skills::Skill)
    FIELD(_costReductionPerPoint)
END
REFLECT(Skills::Passives::Magical::DenseRays, Skills::Skill)
    FIELD(_extraDamagePercentPerPoint)
    FIELD(_extraFocusCostPerPoint)
END
REFLECT(Skills::Passives::Magical::ComboMastery, Skills::Skill)
    FIELD(_focusRegenPerPoint)
END
REFLECT(Skills::Passives::Items::Symbiosis, Skills::Skill)
    FIELD(_extraFocusCostPerPoint)
END
REFLECT(Skills::Passives::Defensive::DodgingDeath, Skills::Skill)
    FIELD(_chancePerPoint)
    FIELD(_healthPercentToRestore)
END
REFLECT(Skills::Passives::Items::StalwartRevive, Skills::Skill)
    FIELD(_fpRegen)
    FIELD(_extraArmorPercent)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Items::Claws, Skills::Skill)
    FIELD(_weaponDamagePercent)
    FIELD(_damageType)
    FIELD(_rightAttackAnimation)
    FIELD(_leftAttackAnimation)
END
REFLECT(Skills::Passives::Items::Focused, Skills::Skill)
    FIELD(_costReductionPerPoint)
END

REFLECT(Skills::Passives::Magical::Patience, Skills::Skill)
    FIELD(_fpPerPoint)
END

REFLECT(Skills::Passives::Magical::SpellEcho, Skills::Skill)
    FIELD(_percentChancePerPoint)
END

REFLECT(Skills::Passives::Magical::Hammertime, Skills::Skill)
    FIELD(_extraStunBuildupPerPoint)
END

REFLECT(Skills::Passives::Magical::SeekerOfShards, Skills::Skill)
    FIELD(_extraChancePerPoint)
END

REFLECT(Skills::Passives::Magical::SeekerOfBloodstones, Skills::Skill)
    FIELD(_extraChancePerPoint)
END

REFLECT(Skills::Passives::Magical::SeekerOfItems, Skills::Skill)
    FIELD(_premiumChestChanceIncreasePerPoint)
END

REFLECT(Skills::Passives::Defensive::RefreshingDodge, Skills::Skill)
    FIELD(_fpPerPoint)
END

REFLECT(Skills::Passives::Defensive::HealingDodge, Skills::Skill)
    FIELD(_healPercentOfMaxHealthPerPoint)
END

REFLECT(Skills::Passives::Defensive::IronWill, Skills::Skill)
    FIELD(_armorPercent)
    FIELD(_maxArmorPercent)
END

namespace Skills::Passives::Items {

// Makes the effect or lengthens the one that is running. The character is used without a null
// check, so the caller has to pass one.
void StalwartRevive::SetupStatusEffect(Engine::Ref<::Character::Character> character) const {
    using namespace ::Battles::StatusEffects;
    using ::Character::CharacterStat;
    using ::Character::ModificationType;
    const int level = character->GetSkillLevel(Skills::SkillID::StalwartRevive);
    // Below level 1 the character doesn't have the passive, and nothing is added or lengthened.
    if (level < 1) return;
    if (const auto running = character->GetStatusEffect(StatusEffectId::StalwartRevive)) {
        // A second revive adds turns instead of a second effect: with 2 turns left and 5 in
        // _turns, 7 are left. The strengths aren't worked out anew here, even if the level has
        // changed in between.
        running->SetTurnsLeft(running->TurnsLeft() + _turns);
        return;
    }
    // Both strengths grow with the level. At level 2 the defaults give 10 focus regeneration,
    // added flat, and 0.5 for armour, which is a percentage of 50.
    const CharacterStatStatusEffect::Modifications modifications = {
        {CharacterStat::FocusRegen, ModificationType::Additive, static_cast<float>(level * _fpRegen)},
        {CharacterStat::Armor, ModificationType::Percentage, _extraArmorPercent * static_cast<float>(level)}};
    // The character is source and target at once. The length is _turns at each level; only the
    // strengths are scaled.
    character->AddStatusEffect(Engine::MakeShared<CharacterStatStatusEffect>(
        character, character, StatusEffectId::StalwartRevive, StatusEffectType::Positive, modifications, _turns));
}

// The header merely declares the enumeration, so its values can't be named there and the defaults
// have to be set here. Both are reflected fields as well.
Claws::Claws()
    : _rightAttackAnimation(::Battles::AttackAnimation::ShieldRight), _leftAttackAnimation(::Battles::AttackAnimation::ShieldLeft) {}

}
