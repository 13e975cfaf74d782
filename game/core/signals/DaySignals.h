#pragma once
#include "game/core/signals/Signals.h"
#include "engine/object/DateTime.h"

namespace Core::Signals {

// A new day began by the clock of the server.
class OnNewDay : public ASignal<> {};
// The application resumed after this time.
class OnElapsedTimeDuringPause : public ASignal<Engine::TimeSpan> {};
// Today's won duels were counted.
class OnDailyPvpWinsChanged : public ASignal<> {};
// Today's duels were counted.
class OnDailyPvpParticipationsChanged : public ASignal<> {};
// Today's completed quests were counted.
class OnDailyQuestsCompletedChanged : public ASignal<> {};
// Today's kills by kind of enemy changed.
class OnDailyArchetypeKillsChanged : public ASignal<> {};
// Today's kills by kind of weapon changed.
class OnDailyHandHeldKillsChanged : public ASignal<> {};
// Today's kills by skill changed.
class OnDailySkillKillsChanged : public ASignal<> {};
// The badge of new challenges changed, as the next ones do for theirs.
class OnHasUnseenChallengesChanged : public ASignal<> {};
// Daily Brutal.
class OnHasUnseenDailyBrutalUpdatesChanged : public ASignal<> {};
// World Brutals.
class OnHasUnseenWorldBrutalUpdatesChanged : public ASignal<> {};
// Transmog looks.
class OnHasUnseenTransmogItemsChanged : public ASignal<> {};
// Relic shop.
class OnHasUnseenRelicShopItemsChanged : public ASignal<> {};

}
