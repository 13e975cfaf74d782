#pragma once
#include "game/core/signals/Signals.h"
#include "game/core/signals/Pipeline.h"

namespace Backend {
enum class MatchType;
}
namespace Battles {
class BattleController;
enum class BattlePhase;
}
namespace Battles::StatusEffects::BuildupStatusEffects {
class BleedBuildup;
class BuildupStatusEffect;
}
namespace Character {
class Character;
}
namespace Engine {
class Routine;
}
namespace Skills::Abilities {
class Ability;
}

namespace Core::Signals {

// A fight has been set up.
class OnBattleInit : public ASignal<Engine::Ref<::Battles::BattleController>> {};
// A fight ended. A fight against the world passes FRIENDLY.
class OnBattleFinished : public ASignal<Engine::Ref<::Battles::BattleController>, ::Backend::MatchType> {};
// The battle entered a phase.
class OnBattlePhaseChanged : public ASignal<Engine::Ref<::Battles::BattleController>, ::Battles::BattlePhase> {};
// An opponent joined the fight.
class OnOpponentAppeared : public ASignal<Engine::Ref<::Battles::BattleController>, Engine::Ref<::Character::Character>> {};
// All opponents were defeated.
class OnOpponentsDefeated : public ASignal<Engine::Ref<::Battles::BattleController>, std::vector<Engine::Ref<::Character::Character>>> {};
// An ability is about to be performed.
class PrePerformAbility : public ASignal<Engine::Shared<::Skills::Abilities::Ability>> {};
// An ability has been performed.
class PostPerformAbility : public ASignal<Engine::Shared<::Skills::Abilities::Ability>> {};
// A bleed buildup haemorrhaged.
class OnBleedProc : public ASignal<Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BleedBuildup>> {};
// The fill of a buildup changed: previous, current.
class OnBuildupFillAmountChanged
    : public ASignal<Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BuildupStatusEffect>, float, float> {};
// The order of the battle abilities, or its mode, changed.
class OnAbilitySortingChanged : public ASignal<> {};

// A routine that the battle runs to its end before it goes on.
using InterruptBattleFlowFunc = Util::StepFunction<Engine::Routine()>;
// The battle is at a phase: whoever wants to hold it up hands a routine to the collector.
class OnInterruptBattleFlow
    : public ASignal<Engine::Ref<::Battles::BattleController>, ::Battles::BattlePhase, Collector<InterruptBattleFlowFunc>> {};

}
