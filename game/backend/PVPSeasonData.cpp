/*
 * Lists the season's rules and dates for reflection, and turns the end of the season into a date
 * when first asked.
 */
#include "game/backend/PVPSeasonData.h"

#include "engine/object/Reflect.h"

REFLECT(Backend::PVPSeasonData)
    FIELD(MaridBlock)
    FIELD(MaridDodge)
    FIELD(MaridCritChance)
    FIELD(MaridCritDamage)
    FIELD(MaridDamage)
    FIELD(MaridHPBuff)
    FIELD(MaridStunChance)
    FIELD(MaridPotionEfficiency)
    FIELD(MaridAfterlifeHealEfficiency)
    FIELD(MaridBiteHealEfficiency)
    FIELD(MaridGoingSecondMinHealthPercent)
    FIELD(MaridGoingSecondMaxHealthPercent)
    FIELD(MaridGoingSecondTurns)
    FIELD(currentSeason)
    FIELD(seasonEndsAt)
    FIELD(seasonLengthInMinutes)
END

namespace Backend {

Engine::DateTime PVPSeasonData::SeasonEndsAt() const {
    // seasonEndsAt must be filled before the first call: a 0 at that moment gives 1 January 1970,
    // and that stays.
    if (!_seasonEndsAt) _seasonEndsAt = Engine::DateTime::FromUnixMilliseconds(seasonEndsAt);
    return *_seasonEndsAt;
}

}
