/*
 * Stores the day's counters, tells listeners when they change, and empties them when a day begins.
 * The setters with a signal go through SetAndTell; those for advertisements only store. There are
 * two resets, which touch different fields: the local one clears wins, quests and kills, the
 * server's one clears the advertisement counts. The maps are reached through pointers that are
 * used without a check, so EnsureNoNullContainers must have run before.
 */
#include "game/core/save/DailyStats.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterArchetype.h"
#include "game/core/signals/DaySignals.h"
#include "game/economy/AdPlacement.h"
#include "game/items/HandHeldType.h"
#include "game/skills/SkillID.h"

REFLECT(DailyStats)
    FIELD(_lastServerVerifiedDayUtcTicks)
    FIELD(_pvpWins)
    FIELD(_pvpParticipations)
    FIELD(_questsCompleted)
    FIELD(_adsWatched)
    FIELD(_adsWatchedPerPlacement)
    FIELD(_adsLastWatchedTimeUtcPerPlacement)
    FIELD(_hasUnseenChallenges)
    FIELD(_hasUnseenDailyBrutalUpdates)
    FIELD(_archetypeKills)
    FIELD(_handHeldKills)
    FIELD(_skillKills)
    FIELD_AS(_lastServerVerifiedDayUtcTicks, "LastServerVerifiedDayUtcTicks")  // every save has it twice
END

using namespace ::Core::Signals;

// The value is stored before the signal goes out, so a listener that reads it back gets the new
// one. It is sent even if the value is the same as before.
template <class Signal, class T>
static void SetAndTell(T& member, T value) {
    member = value;
    Signals::Get<Signal>().Dispatch();
}

DailyStats::DailyStats() { EnsureNoNullContainers(); }

// Puts an empty map where a pointer is null and leaves a filled one as it is, so it may be called
// again at any time without losing counts.
void DailyStats::EnsureNoNullContainers() {
    const auto ensure = [](auto&... containers) {
        ((containers = containers ? containers : std::make_shared<std::remove_reference_t<decltype(*containers)>>()), ...);
    };
    ensure(_adsWatchedPerPlacement, _adsLastWatchedTimeUtcPerPlacement, _archetypeKills, _handHeldKills, _skillKills);
}

void DailyStats::SetPvpWins(int count) { SetAndTell<OnDailyPvpWinsChanged>(_pvpWins, count); }
void DailyStats::SetPvpParticipations(int count) { SetAndTell<OnDailyPvpParticipationsChanged>(_pvpParticipations, count); }
void DailyStats::SetQuestsCompleted(int count) { SetAndTell<OnDailyQuestsCompletedChanged>(_questsCompleted, count); }
void DailyStats::SetHasUnseenChallenges(bool value) { SetAndTell<OnHasUnseenChallengesChanged>(_hasUnseenChallenges, value); }
void DailyStats::SetHasUnseenDailyBrutalUpdates(bool value) {
    SetAndTell<OnHasUnseenDailyBrutalUpdatesChanged>(_hasUnseenDailyBrutalUpdates, value);
}

int DailyStats::GetArchetypeKills(::Character::CharacterArchetype archetype) const { return _archetypeKills->Get(archetype); }
// The entry in the map is handed over by reference, so SetAndTell writes straight into it.
void DailyStats::SetArchetypeKills(::Character::CharacterArchetype archetype, int kills) {
    SetAndTell<OnDailyArchetypeKillsChanged>((*_archetypeKills)[archetype], kills);
}
int DailyStats::GetHandHeldKills(HandHeldType handHeldType) const { return _handHeldKills->Get(handHeldType); }
void DailyStats::SetHandHeldKills(HandHeldType handHeldType, int kills) {
    SetAndTell<OnDailyHandHeldKillsChanged>((*_handHeldKills)[handHeldType], kills);
}
int DailyStats::GetSkillKills(::Skills::SkillID skill) const { return _skillKills->Get(skill); }
void DailyStats::SetSkillKills(::Skills::SkillID skill, int kills) { SetAndTell<OnDailySkillKillsChanged>((*_skillKills)[skill], kills); }
int DailyStats::GetAdsWatched(::Ads::AdPlacement placement) const { return _adsWatchedPerPlacement->Get(placement); }
void DailyStats::SetAdsWatched(::Ads::AdPlacement placement, int count) { (*_adsWatchedPerPlacement)[placement] = count; }
Engine::DateTime DailyStats::GetAdsLastWatchedTimeUtc(::Ads::AdPlacement placement) const {
    return _adsLastWatchedTimeUtcPerPlacement->Get(placement);
}
void DailyStats::SetAdsLastWatchedTimeUtc(::Ads::AdPlacement placement, Engine::DateTime time) {
    (*_adsLastWatchedTimeUtcPerPlacement)[placement] = time;
}

// Leaves the advertisement counts alone: they wait for the server's day. The signals of the first
// setters go out while the kills are still yesterday's, so their listeners shouldn't read those.
void DailyStats::ResetOnLocalNewDay() {
    SetPvpWins(0);
    SetPvpParticipations(0);
    SetQuestsCompleted(0);
    SetHasUnseenChallenges(true);
    SetHasUnseenDailyBrutalUpdates(true);
    // Clear goes past the setters, so the signals are sent by hand below. All three maps are
    // emptied first, and a listener to one of them never finds old kills in another.
    _archetypeKills->Clear();
    _handHeldKills->Clear();
    _skillKills->Clear();
    Signals::Get<OnDailyArchetypeKillsChanged>().Dispatch();
    Signals::Get<OnDailyHandHeldKillsChanged>().Dispatch();
    Signals::Get<OnDailySkillKillsChanged>().Dispatch();
}

// Sends no signal. The times of the last advertisements stay, only the counts go.
void DailyStats::ResetOnServerVerifiedNewDay() {
    _adsWatched = 0;
    _adsWatchedPerPlacement->Clear();
    // This is the very moment of the reset, not the start of the day: whoever compares days has to
    // reduce it first.
    _lastServerVerifiedDayUtcTicks = Engine::DateTime::UtcNow().Ticks();
}
