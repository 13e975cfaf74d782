#pragma once
#include "engine/object/DateTime.h"

#include <cstdint>
#include <optional>

namespace Backend {

// The running season of ranked duels: its rules, which the fight applies as factors, and its end.
class PVPSeasonData {
public:
    // In UTC. What it was at the first question stays.
    Engine::DateTime SeasonEndsAt() const;

    float MaridBlock = 0, MaridDodge = 0, MaridCritChance = 0, MaridCritDamage = 0, MaridDamage = 0;
    float MaridHPBuff = 0;  // a match may bring its own
    float MaridStunChance = 0, MaridPotionEfficiency = 0, MaridAfterlifeHealEfficiency = 0, MaridBiteHealEfficiency = 0;
    // Whoever acts second gets extra health for some turns.
    float MaridGoingSecondMinHealthPercent = 0, MaridGoingSecondMaxHealthPercent = 0;
    int MaridGoingSecondTurns = 0;
    int currentSeason = 0;
    std::int64_t seasonEndsAt = 0;  // Unix milliseconds
    int seasonLengthInMinutes = 0;

private:
    mutable std::optional<Engine::DateTime> _seasonEndsAt;
};

}
