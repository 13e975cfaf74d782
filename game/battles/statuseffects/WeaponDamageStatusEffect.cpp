/*
 * Decides whether a change in weapon damage helps or harms its carrier, and describes it.
 */
#include "game/battles/statuseffects/WeaponDamageStatusEffect.h"

#include "game/battles/StatusEffectType.h"
#include "game/character/ModificationType.h"
#include "game/core/LocalizationHelper.h"
#include "game/util/FloatExtensions.h"

namespace Battles::StatusEffects {

StatusEffects::StatusEffectType WeaponDamageStatusEffect::StatusEffectType() const {
    // Zero counts as a help, and so does a value that rounding has left a hair below it.
    const bool helps = ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo(_value, 0);
    return helps ? StatusEffects::StatusEffectType::Positive : StatusEffects::StatusEffectType::Negative;
}

std::string WeaponDamageStatusEffect::StatusEffectDescription() const {
    using ::Localization::LocalizationHelper;
    // An additive value is shown as it is, 5 as 5; otherwise it is a fraction, and 0.2 becomes 20.
    if (_modificationType == ::Character::ModificationType::Additive)
        return LocalizationHelper::GetLocalizedString("StatusEffects/Description/GenericWeaponDamageModificationAdditive", _value);
    return LocalizationHelper::GetLocalizedString("StatusEffects/Description/GenericWeaponDamageModificationPercentage", _value * 100);
}

}
