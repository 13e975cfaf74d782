/*
 * Makes idle and patrolling enemies start a fight when the player comes into their chase trigger.
 * Both states listen to the trigger from Enter() to Exit() and pass what they hear to the same
 * check, which looks at the player, at whatever else is going on and at the time since the last
 * talk or fight. Only if all of that allows it is the battle controller told to begin.
 */
#include "game/character/statemachine/EnemyStates.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/Cutscene.h"

REFLECT(Character::StateMachine::Enemies::EnemyIdleState, Character::StateMachine::IdleState)
    FIELD(_chaseTrigger)
END
REFLECT(Character::StateMachine::Enemies::EnemyPatrolState, Character::StateMachine::PatrolState)
    FIELD(_chaseTrigger)
END

namespace Character::StateMachine::Enemies {

using ::Battles::BattleController;
using Who = Engine::Ref<::Character::Character>;

// True only if the character in the trigger is a player and nothing else claims the game: no
// pause, cutscene, dialogue, battle, consuming or dungeon change.
static bool MayAttack(::Character::StateMachine::StateMachine& machine, const Who& character) {
    const auto current = Player::Current();
    const auto player = Engine::RefCast<Player>(character);
    const auto services = ::Services::Instance;
    if (!player || !current || !services) return false;
    const bool isBusy = ::Character::StateMachine::StateMachine::GlobalDisableEnemyAttackAi() || machine.Paused() ||
        ::World::Cutscenes::Cutscene::AnyCutsceneRunning() || GameDialogueRunner::IsDialogueScheduledOrRunning() ||
        BattleController::IsAnyBattleActive() || BattleController::IsAnyBattleScheduled() || current->IsConsuming();
    // Nobody is caught on his way through a door.
    if (::World::Dungeons::DungeonManager::IsLoadingOrUnloadingDungeon()) return false;
    // Time since the last dialogue or battle ended. Until the cooldown has passed the enemy holds
    // back, which gives the player a chance to get away.
    const double sinceTalkOrFight = Engine::Time::UnscaledNow() - services->LastDialogueEndOrBattleEndTime;
    return !isBusy && sinceTalkOrFight >= BattleController::CooldownBeforeFight && !player->IsInSafeArea;
}

static void AttackIfAllowed(::Character::StateMachine::StateMachine& machine, const Who& character) {
    const auto enemy = Engine::RefCast<Enemy>(machine.Owner());
    const auto fights = BattleController::Instance;
    // Must come before the last line, which uses Player::Current() unchecked and relies on
    // MayAttack() having found one.
    if (!enemy || !fights || !MayAttack(machine, character)) return;
    fights->StartEnemyFight(enemy);
    enemy->SetLookDirectionByTargetPosition(Player::Current()->Owner().Position());
}

// Adds or removes a state's handler; a state without a trigger simply hears nothing.
template <auto Listener, class State>
static void Listen(State* state, const Engine::Ref<CharacterTrigger>& trigger, bool isOn) {
    if (!trigger) return;
    const auto handler = Engine::Bind<Listener>(state);
    // Removed even when listening is about to begin, so entering twice doesn't leave the handler
    // registered twice.
    trigger->RemoveListenerOnCharacterEnter(handler);
    trigger->RemoveListenerOnCharacterStay(handler);
    if (!isOn) return;
    trigger->AddListenerOnCharacterEnter(handler);
    // Entering alone isn't enough: a player who steps in during the cooldown is refused then, and
    // only the stay event lets the enemy try again while he remains.
    trigger->AddListenerOnCharacterStay(handler);
}

void EnemyIdleState::Enter() {
    Listen<&EnemyIdleState::OnChaseTriggerEnter>(this, _chaseTrigger, true);
    IdleState::Enter();
}
// Takes the handler off, so a trigger can't start a fight through a state the enemy has left.
void EnemyIdleState::Exit() {
    Listen<&EnemyIdleState::OnChaseTriggerEnter>(this, _chaseTrigger, false);
    IdleState::Exit();
}
void EnemyIdleState::OnChaseTriggerEnter(Who character) { AttackIfAllowed(*StateMachine, character); }

void EnemyPatrolState::Enter() {
    Listen<&EnemyPatrolState::OnChaseTriggerEnter>(this, _chaseTrigger, true);
    PatrolState::Enter();
}
void EnemyPatrolState::Exit() {
    Listen<&EnemyPatrolState::OnChaseTriggerEnter>(this, _chaseTrigger, false);
    PatrolState::Exit();
}
void EnemyPatrolState::OnChaseTriggerEnter(Who character) { AttackIfAllowed(*StateMachine, character); }

// Adds a reason to those of the base class: the patrol also halts while a dialogue runs, unless
// the player is in a safe area. Without a dialogue runner or a player only the base class decides.
bool EnemyPatrolState::ShouldPause() const {
    const auto talks = GameDialogueRunner::Current();
    const auto player = Player::Current();
    return PatrolState::ShouldPause() || (talks && talks->IsDialogueRunning() && player && !player->IsInSafeArea);
}

}
