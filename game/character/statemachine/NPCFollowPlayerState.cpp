/*
 * Lets an NPC walk after the player by pushing his dynamic body with forces. Enter takes over the
 * player's walking speed and starts Follow, a loop that at each pass chooses between giving up,
 * walking and waiting. WalkTowards gives one push and sets the animator from the velocity the body
 * really has. Exit puts back the default colliders and makes the body static.
 */
#include "game/character/statemachine/NPCFollowPlayerState.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/util/VectorExtensions.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/Cutscene.h"

REFLECT(Character::StateMachine::NPCFollowPlayerState, Character::StateMachine::State)
END

namespace Character::StateMachine {

using Engine::Vector2;

void NPCFollowPlayerState::Enter() {
    const auto player = Player::Current();
    // Without movement data for the player, _followSpeed stays what it was.
    if (const auto walk = player->StateMachine()->GetState<PlayerMovementState>(true); const auto data = walk->GetData())
        _followSpeed = Engine::SharedCast<PlayerMovementStateData>(data)->walkSpeed;
    Owner().SetRigidbodyType(Engine::BodyKind::Dynamic);
    Owner().SetCollidersPreset(CharacterCollisionPreset::Pathing);
    StartRoutine(Follow());
}

void NPCFollowPlayerState::Exit() {
    Owner().SetCollidersPreset(CharacterCollisionPreset::Default);
    Owner().SetRigidbodyType(Engine::BodyKind::Static);
    Owner().SetAnimatorMovementSpeed(0);
}

Engine::Routine NPCFollowPlayerState::Follow() {
    constexpr float Teleported = 10;
    Vector2 previous = Player::Current()->Owner().Position();
    while (IsCurrent() && Player::Current()) {
        const Vector2 target = Player::Current()->Owner().Position();
        const Vector2 way = target - Vector2(Owner().Owner().Position());
        // Compares the player's places in two successive passes, not the distance to the NPC:
        // lagging far behind is no reason to give up, but a jump of more than 10 units is. It
        // comes before the check for waiting, so a jump during a cutscene counts as well.
        if (Vector2::Distance(target, previous) > Teleported) {
            if (auto* npc = dynamic_cast<NPC*>(&Owner())) npc->IsFollowingPlayer = false;
            StateMachine->SetState<IdleState>(true);
            // SetState has put another state in place of this one, so the loop must not touch the
            // character any more.
            co_return;
        }
        // Renewed while he waits too; otherwise a long walk of the player in that time would look
        // like a jump afterwards.
        previous = target;
        const bool mustWait = ::Battles::BattleController::IsAnyBattleActive() || StateMachine->Paused() ||
            ::World::Cutscenes::Cutscene::AnyCutsceneRunning();
        if (!mustWait && way.Length() >= FollowPlayerDistance) {
            WalkTowards(way);
            // One push for each physics step; pushing in each drawn frame would make his pace
            // depend on the frame rate.
            co_await Engine::PhysicsStep();
            continue;
        }
        Owner().SetAnimatorMovementSpeed(0);
        // Near the player he stands but keeps facing him; in a battle, a pause or a cutscene his
        // direction is left alone.
        if (!mustWait) Owner().SetLookDirection(Engine::Vector3(way));
        co_await Engine::NextFrame();
    }
}

void NPCFollowPlayerState::WalkTowards(Vector2 way) {
    // A little slower than the player when near, a little faster when he lags behind.
    const float eagerness = 0.8f + 0.25f * std::min(1.0f, (way.Length() - FollowPlayerDistance) / FollowPlayerDistance);
    // Follow calls this from a distance of 2 on: there the eagerness is 0.8, at 3 it is 0.925, and
    // from 4 on it stays at 1.05. The player's own multiplier then speeds up or slows down both
    // alike.
    const float push = eagerness * Player::Current()->GetMovementSpeedMultiplier();
    const Vector2 direction = way.Normalized(), force = MovementSpeedExtensions::GetForce(_followSpeed);
    const auto body = Owner().Rigidbody2D();
    body->AddForce(Vector2(direction.X * force.X, direction.Y * force.Y) * push);
    Owner().SetLookDirection(::Util::ExtensionMethods::VectorExtensions::GetMovementLookDirection(direction));
    Owner().SetAnimatorMovementSpeed(body->Velocity().Length());
    Owner().SetAnimatorMovementDirection(body->Velocity());
}

}
