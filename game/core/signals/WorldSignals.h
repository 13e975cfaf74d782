#pragma once
#include "game/core/signals/Signals.h"

namespace Backend {
class EventEntry;
}
namespace Challenges {
class Challenge;
enum class ChallengeState;
}
namespace World {
class Belltower;
struct DailyBrutalData;
}
namespace World::Dungeons {
enum class DungeonPermanentUpgrade;
}

namespace Core::Signals {

// The player entered a dungeon run.
class OnDungeonEntered : public ASignal<> {};
// The player left the dungeon.
class OnDungeonExited : public ASignal<> {};
// A dungeon room was cleared by a fight.
class OnDungeonRoomProgression : public ASignal<> {};
// The run reached a new depth.
class OnDungeonDepthChanged : public ASignal<> {};
// A permanent upgrade changed its level.
class OnDungeonPermanentUpgradeLevelChanged : public ASignal<::World::Dungeons::DungeonPermanentUpgrade> {};
// A bell tower began or stopped to ring.
class OnBelltowerRingingChanged : public ASignal<Engine::Ref<::World::Belltower>> {};
// A challenge changed its state: old, new.
class OnChallengeStateChanged
    : public ASignal<Engine::Shared<::Challenges::Challenge>, ::Challenges::ChallengeState, ::Challenges::ChallengeState> {};
// A challenge's rewards changed.
class OnChallengeRewardsChanged : public ASignal<Engine::Shared<::Challenges::Challenge>> {};
// The daily Brutal was reset, spawned or respawned.
class OnDailyBrutalDataChanged : public ASignal<::World::DailyBrutalData> {};
// A live event started or ended.
class OnEventStateChanged : public ASignal<Engine::Shared<::Backend::EventEntry>> {};

}
