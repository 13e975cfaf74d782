/*
 * Builds the description from a text keyed by the effect's id, handing it the value times 100:
 * 0.25 becomes 25.
 */
#include "game/battles/statuseffects/ValueStatusEffects.h"

#include "engine/object/Enum.h"
#include "game/core/LocalizationHelper.h"

namespace Battles::StatusEffects {

std::string ValueStatusEffect::StatusEffectDescription() const {
    return ::Localization::LocalizationHelper::GetLocalizedString(
        "StatusEffects/Description/" + Engine::EnumName(StatusEffectId()), _value * 100);
}

}
