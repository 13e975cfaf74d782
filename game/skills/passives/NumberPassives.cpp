/*
 * Registers the passives' tunable fields with reflection and turns their numbers into description
 * text and into bonuses for the game's rules. Both paths start at Number(), which gives an int or
 * a float for one level. Tells scales it by the level that PassiveSkill::GetDescription hands
 * over, and PassiveBonus scales it by the level the character has. The number comes from the skill
 * object in SkillRepository and the level from the character, so a bonus needs both.
 * StalwartRevive goes further and puts a status effect on the character.
 */
#include "game/skills/passives/NumberPassives.h"

#include "engine/object/Reflect.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Bite.h"

// Each entry names a class, the base it is reflected under and the fields reflection may see. The
// ItemPassive and INpcPassive layers don't appear: Claws derives from ItemPassive<> yet is entered
// under PassiveSkill, and Focused under NumberPassive. A field added to or renamed in the header
// has to be followed up here.
REFLECT(Skills::Passives::NumberPassive, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Physical::HardHitter, Skills::Passives::NumberPassive)
    FIELD(_extraDamagePerLevel)
END
REFLECT(Skills::Passives::Physical::Simpleton, Skills::Passives::NumberPassive)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::Charge, Skills::Passives::NumberPassive)
    FIELD(_extraDamageMultiplierPerLevel)
END
REFLECT(Skills::Passives::Physical::Tormentor, Skills::Passives::NumberPassive)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::RendMastery, Skills::Passives::NumberPassive)
    FIELD(_extraCritChancePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::BleedExpert, Skills::Passives::NumberPassive)
    FIELD(_extraBleedDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::BleedMastery, Skills::Passives::NumberPassive)
    FIELD(_extraBleedCritChancePerPoint)
END
REFLECT(Skills::Passives::Physical::PoisonExpert, Skills::Passives::NumberPassive)
    FIELD(_extraPoisonDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Physical::PoisonMastery, Skills::Passives::NumberPassive)
    FIELD(_extraPoisonCritChancePerPoint)
END
REFLECT(Skills::Passives::Magical::BareMinimum, Skills::Passives::NumberPassive)
    FIELD(_increaseMinimumEvokeWeaponDamagePerLevel)
END
REFLECT(Skills::Passives::Magical::EvokeCrits, Skills::Passives::NumberPassive)
    FIELD(_extraEvokeCriticalHitChancePerLevel)
END
REFLECT(Skills::Passives::Magical::DenseRays, Skills::Passives::NumberPassive)
    FIELD(_extraDamagePercentPerPoint)
    FIELD(_extraFocusCostPerPoint)
END
REFLECT(Skills::Passives::Magical::SpellFocus, Skills::Passives::NumberPassive)
    FIELD(_costReductionPerPoint)
END
REFLECT(Skills::Passives::Magical::SpellEcho, Skills::Passives::NumberPassive)
    FIELD(_percentChancePerPoint)
END
REFLECT(Skills::Passives::Magical::PersistentSwarm, Skills::Passives::NumberPassive)
    FIELD(_extraBatSwarmTurnsPerLevel)
END
REFLECT(Skills::Passives::Magical::ViciousSwarm, Skills::Passives::NumberPassive)
    FIELD(_extraWeaponDamagePerLevel)
END
REFLECT(Skills::Passives::Magical::BatSwarmCrits, Skills::Passives::NumberPassive)
    FIELD(_extraBatSwarmCriticalHitChancePerLevel)
END
REFLECT(Skills::Passives::Magical::Trigger, Skills::Passives::NumberPassive)
    FIELD(_chanceToTriggerBatSwarmDumpPerLevel)
END
REFLECT(Skills::Passives::Magical::ComboMastery, Skills::Passives::NumberPassive)
    FIELD(_focusRegenPerPoint)
END
REFLECT(Skills::Passives::Magical::Patience, Skills::Passives::NumberPassive)
    FIELD(_fpPerPoint)
END
REFLECT(Skills::Passives::Magical::Hammertime, Skills::Passives::NumberPassive)
    FIELD(_extraStunBuildupPerPoint)
END
REFLECT(Skills::Passives::Magical::SeekerOfShards, Skills::Passives::NumberPassive)
    FIELD(_extraChancePerPoint)
END
REFLECT(Skills::Passives::Magical::SeekerOfBloodstones, Skills::Passives::NumberPassive)
    FIELD(_extraChancePerPoint)
END
REFLECT(Skills::Passives::Magical::SeekerOfItems, Skills::Passives::NumberPassive)
    FIELD(_premiumChestChanceIncreasePerPoint)
END
REFLECT(Skills::Passives::Defensive::LiveAgain, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Defensive::DeeperBite, Skills::Passives::NumberPassive)
    FIELD(_extraBiteWeaponDamagePerPoint)
END
REFLECT(Skills::Passives::Defensive::SweetBlood, Skills::Passives::PassiveSkill)
    FIELD(_healPercent)
END
REFLECT(Skills::Passives::Defensive::EtherealPatience, Skills::Passives::NumberPassive)
    FIELD(_extraDodgePerPoint)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Defensive::HpPotionEfficiency, Skills::Passives::NumberPassive)
    FIELD(_healPercentPerPoint)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Defensive::FpPotionEfficiency, Skills::Passives::NumberPassive)
    FIELD(_fpPercentPerPoint)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Defensive::Purify, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Defensive::PureArmor, Skills::Passives::NumberPassive)
    FIELD(_armorPercentPerPoint)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Defensive::ExtendedAfterlife, Skills::Passives::NumberPassive)
    FIELD(_increaseTurnsBy)
END
REFLECT(Skills::Passives::Defensive::EtherealPotions, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Defensive::WellPrepared, Skills::Passives::NumberPassive)
    FIELD(_extraConsumableSlots)
END
REFLECT(Skills::Passives::Defensive::DodgingDeath, Skills::Passives::PassiveSkill)
    FIELD(_chancePerPoint)
    FIELD(_healthPercentToRestore)
END
REFLECT(Skills::Passives::Defensive::HealingDodge, Skills::Passives::NumberPassive)
    FIELD(_healPercentOfMaxHealthPerPoint)
END
REFLECT(Skills::Passives::Defensive::RefreshingDodge, Skills::Passives::NumberPassive)
    FIELD(_fpPerPoint)
END
REFLECT(Skills::Passives::Defensive::IronWill, Skills::Passives::NumberPassive)
    FIELD(_armorPercent)
    FIELD(_maxArmorPercent)
END
REFLECT(Skills::Passives::Tactical::SwordAndShield, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Tactical::Trapped, Skills::Passives::NumberPassive)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Tactical::Suppress, Skills::Passives::NumberPassive)
    FIELD(_fpRegenReductionPercentPerPoint)
END
REFLECT(Skills::Passives::Tactical::PerfectTarget, Skills::Passives::NumberPassive)
    FIELD(_percentChance)
END
REFLECT(Skills::Passives::Tactical::TheLongGame, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Tactical::QuickHands, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Tactical::AbyssalCraft, Skills::Passives::NumberPassive)
    FIELD(_extraSpeedMultiplierPerPoint)
END
REFLECT(Skills::Passives::Tactical::BloodDiamonds, Skills::Passives::NumberPassive)
    FIELD(_craftTimeReductionPerPoint)
END
REFLECT(Skills::Passives::Tactical::Brewer, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Tactical::Negotiator, Skills::Passives::NumberPassive)
    FIELD(_shopDiscountPerPoint)
END
REFLECT(Skills::Passives::Tactical::Stealthy, Skills::Passives::NumberPassive)
    FIELD(_decreasePercentPerPoint)
END
REFLECT(Skills::Passives::Tactical::Traveler, Skills::Passives::NumberPassive)
    FIELD(_extraSpeedPercentPerPoint)
END
REFLECT(Skills::Passives::Tactical::Wanderer, Skills::Passives::NumberPassive)
    FIELD(_extraSpeedPercentPerPoint)
END
REFLECT(Skills::Passives::Items::Claws, Skills::Passives::PassiveSkill)
    FIELD(_weaponDamagePercent)
    FIELD(_damageType)
    FIELD(_rightAttackAnimation)
    FIELD(_leftAttackAnimation)
END
REFLECT(Skills::Passives::Items::CriticalSetup, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Items::Focused, Skills::Passives::NumberPassive)
    FIELD(_costReductionPerPoint)
END
REFLECT(Skills::Passives::Items::PowerfulControl, Skills::Passives::NumberPassive)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Items::SetupThorns, Skills::Passives::PassiveSkill)
    FIELD(_percentOfDamageReflected)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Items::Tactician, Skills::Passives::PassiveSkill)
    FIELD(_numberOfPiecesToCountAs)
END
REFLECT(Skills::Passives::Items::HeartyBrew, Skills::Passives::PassiveSkill)
    FIELD(_focusRegenPerTurn)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Items::EnchantedBrew, Skills::Passives::PassiveSkill)
    FIELD(_healPercent)
END
REFLECT(Skills::Passives::Items::StalwartRevive, Skills::Passives::PassiveSkill)
    FIELD(_fpRegen)
    FIELD(_extraArmorPercent)
    FIELD(_turns)
END
REFLECT(Skills::Npc::Passives::BloodFrenzy, Skills::Passives::NumberPassive)
    FIELD(_extraDirectDamagePercentPerPoint)
END

namespace Skills::Passives {

// Serves passives that tell a single number; those with more to say, such as DenseRays, override
// it. A whole number is multiplied here, so HardHitter's 2 at level 3 tells 6, while a share such
// as Simpleton's 0.1 goes to Percent together with the level.
PassiveSkill::Numbers NumberPassive::Tells(int level) const {
    const PerLevel number = Number();
    // get_if gives null when the variant holds a float, so the std::get<float> below can't throw.
    // A third type in PerLevel would break that.
    if (const int* whole = std::get_if<int>(&number)) return {*whole * level};
    return {Percent(std::get<float>(number), level)};
}

// The result is a plain share or amount, not a percentage: Negotiator's 0.02 at level 5 gives 0.1,
// HardHitter's 2 at level 4 gives 8. The id has to belong to a NumberPassive, since Number() is
// called straight on what the repository returns. Second numbers, such as the focus cost of
// DenseRays, and passives without Number(), such as DodgingDeath, go through the header's template
// that takes a member pointer.
float PassiveBonus(const Engine::Ref<::Character::Character>& character, ::Skills::SkillID skill) {
    const int level = character ? character->GetSkillLevel(skill) : 0;
    // Leaves before the repository is asked, so nobody, or somebody who never learned the skill,
    // costs no lookup.
    if (level <= 0) return 0;
    // std::visit wants the same return type for every alternative, so int and float both become
    // float here.
    const auto perLevel = [](auto number) { return static_cast<float>(number); };
    return static_cast<float>(level) * std::visit(perLevel, SkillRepository::GetInstance()->GetSkill<NumberPassive>(skill)->Number());
}

// Stands outside the inner namespaces because both Magical and Items use it. The name is fetched
// on each call rather than stored.
static std::string MagicalName() { return SkillCategoryExtensions::GetLocalizedName(SkillCategory::Magical); }

namespace Magical {

// The inherited Tells would give the percentage alone; this text also names the category, and the
// name goes first.
PassiveSkill::Numbers SpellFocus::Tells(int level) const { return {MagicalName(), Percent(_costReductionPerPoint, level)}; }

PassiveSkill::Numbers SpellEcho::Tells(int level) const { return {MagicalName(), Percent(_percentChancePerPoint, level)}; }

}

namespace Defensive {

// What the bite heals without it, and with it.
PassiveSkill::Numbers SweetBlood::Tells(int) const {
    // Read from Bite itself, so the text follows when the bite's own number is changed.
    const auto bite = SkillRepository::GetInstance()->GetSkill<Abilities::Defensive::Bite>(::Skills::SkillID::Bite);
    // Neither share is scaled by a level, so the text reads the same at level 1 and level 3.
    return {Percent(bite->HealPercent()), Percent(_healPercent)};
}

}

namespace Items {

PassiveSkill::Numbers Claws::Tells(int) const {
    // The damage type is told by its localized name, so the text follows _damageType when that is
    // set to something else.
    return {Percent(_weaponDamagePercent), DamageTypeExtensions::GetLocalizedName(_damageType)};
}

// Focus and armour grow with the level, the duration doesn't: level 2 gives 5 * 2 = 10 focus and
// 0.25 * 2 = 0.5 armour for 5 turns. Tells does the same sums for the description, so change both
// together. Unlike PassiveBonus, this needs a character that isn't null.
void StalwartRevive::SetupStatusEffect(Engine::Ref<::Character::Character> character) const {
    using ::Battles::StatusEffects::PassiveSkillStatusEffects::StalwartReviveStatusEffect;
    const int level = character->GetSkillLevel(SkillID());
    // Without this, somebody with no level in the skill would get an effect whose numbers are all
    // 0.
    if (level <= 0) return;
    // Prolong is tried first, and a new effect is made only when it returns false; otherwise
    // repeated calls would each add another one.
    if (!::Battles::StatusEffects::Prolong(character, StalwartReviveStatusEffect::Id, _turns))
        character->AddStatusEffect(Engine::MakeShared<StalwartReviveStatusEffect>(
            character, character, _turns, _fpRegen * level, _extraArmorPercent * static_cast<float>(level)));
}

// Percent gets no level here, so the text tells what a single point gives.
PassiveSkill::Numbers PowerfulControl::Tells(int) const { return {MagicalName(), Percent(_extraDamagePercentPerPoint)}; }

}

}
