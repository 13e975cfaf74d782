/*
 * Holds what is counted for one day and is saved with the character's data through reflection.
 * Reading is direct, while most writing goes through setters that raise a signal. Two resets begin
 * a new day, each for its own share of the fields, so a caller that notices a new day must know
 * which clock told it.
 */
#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Reflected.h"
#include "game/core/save/SaveContainers.h"

#include <cstdint>

namespace Ads {
// A scoped enum declared without a type has int beneath it, so it can be passed by value here
// without its header. The definition must keep to int as well.
enum class AdPlacement;
}
namespace Character {
enum class CharacterArchetype;
}
namespace Skills {
enum class SkillID;
}
enum class HandHeldType;

// What the player did today. Most setters tell whoever counts along.
class DailyStats {
public:
    DailyStats();

    int PvpWins() const { return _pvpWins; }
    void SetPvpWins(int count);
    int PvpParticipations() const { return _pvpParticipations; }
    void SetPvpParticipations(int count);
    int QuestsCompleted() const { return _questsCompleted; }
    void SetQuestsCompleted(int count);
    int AdsWatched() const { return _adsWatched; }
    // The total and the counts for each placement are kept apart: setting one doesn't change the
    // other, so the caller updates both.
    void SetAdsWatched(int count) { _adsWatched = count; }
    bool HasUnseenChallenges() const { return _hasUnseenChallenges; }
    void SetHasUnseenChallenges(bool value);
    bool HasUnseenDailyBrutalUpdates() const { return _hasUnseenDailyBrutalUpdates; }
    void SetHasUnseenDailyBrutalUpdates(bool value);
    // Has no setter: apart from loading, only ResetOnServerVerifiedNewDay writes it. It starts at
    // 0.
    std::int64_t LastServerVerifiedDayUtcTicks() const { return _lastServerVerifiedDayUtcTicks; }

    int GetArchetypeKills(::Character::CharacterArchetype archetype) const;
    void SetArchetypeKills(::Character::CharacterArchetype archetype, int kills);
    int GetHandHeldKills(HandHeldType handHeldType) const;
    void SetHandHeldKills(HandHeldType handHeldType, int kills);
    int GetSkillKills(::Skills::SkillID skill) const;
    void SetSkillKills(::Skills::SkillID skill, int kills);
    int GetAdsWatched(::Ads::AdPlacement placement) const;
    void SetAdsWatched(::Ads::AdPlacement placement, int count);
    Engine::DateTime GetAdsLastWatchedTimeUtc(::Ads::AdPlacement placement) const;
    void SetAdsLastWatchedTimeUtc(::Ads::AdPlacement placement, Engine::DateTime time);

    // A new day by the phone's clock, and one that the server confirms: only that one gives new advertisements.
    void ResetOnLocalNewDay();
    void ResetOnServerVerifiedNewDay();
    // The constructor calls it. It is needed again after anything that may have left a map null,
    // before the next getter or setter.
    void EnsureNoNullContainers();

private:
    std::int64_t _lastServerVerifiedDayUtcTicks = 0;
    int _pvpWins = 0, _pvpParticipations = 0, _questsCompleted = 0, _adsWatched = 0;
    SaveMap<::Ads::AdPlacement, int> _adsWatchedPerPlacement;
    SaveMap<::Ads::AdPlacement, Engine::DateTime> _adsLastWatchedTimeUtcPerPlacement;
    // Both start as true, the same state that ResetOnLocalNewDay brings about.
    bool _hasUnseenChallenges = true, _hasUnseenDailyBrutalUpdates = true;
    SaveMap<::Character::CharacterArchetype, int> _archetypeKills;
    SaveMap<HandHeldType, int> _handHeldKills;
    SaveMap<::Skills::SkillID, int> _skillKills;

    REFLECTED
};
