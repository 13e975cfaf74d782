/*
 * Starts a routine when the player enters the trigger's area; it rolls for a new bird after each
 * wait. A bird comes from the pool, picks its direction and speed, is placed at the upper edge of
 * the view and joins the list of active ones. Moving them is the work of OnFrame and not of the
 * routine, so birds in flight go on when the player leaves.
 */
#include "game/world/environment/Birds.h"

#include "engine/draw/Camera.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/presentation/CameraController.h"
#include "game/util/FloatExtensions.h"
#include "game/util/PoolManager.h"
#include "game/world/scripting/CharacterTrigger.h"

#include <cmath>

REFLECT(World::Bird, Util::Pooling::PooledObject)
    FIELD(_validDirections)
    FIELD(_maxDeviation)
    FIELD(_minSpeed)
    FIELD(_maxSpeed)
END
REFLECT(World::BirdSpawner, Engine::Component)
    FIELD(_characterTrigger)
    FIELD(_birds)
    FIELD(_spawnCheckIntervalInSeconds)
    FIELD(_spawnChance)
END

namespace World {

using Engine::Random, Engine::Vector3;

// --- a bird ---

void Bird::GenerateNewSettings() {
    // Without directions the bird keeps the direction and speed it had.
    if (_validDirections.empty()) return;
    Direction = _validDirections[static_cast<std::size_t>(Random::Range(0, static_cast<int>(_validDirections.size())))];
    Direction.X += Random::Range(-_maxDeviation.X, _maxDeviation.X);
    Direction.Y += Random::Range(-_maxDeviation.Y, _maxDeviation.Y);
    // Normalized after the deviation, so that Speed alone decides how fast it flies. From (1, -1)
    // and a deviation of 0.1, X lies between 0.9 and 1.1 before this step.
    Direction = Engine::Vector2(Direction).Normalized();
    const bool fliesRight = ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo(Direction.X, 0);
    Owner().SetLocalScale({fliesRight ? 1.0f : -1.0f, 1, 1});
    Speed = Random::Range(_minSpeed, _maxSpeed);
}

// --- where they come from ---

void BirdSpawner::OnStarted() {
    Component::OnStarted();
    _characterTrigger->AddListenerOnCharacterEnter(Engine::Bind<&BirdSpawner::OnCharacterEnter>(this));
    _characterTrigger->AddListenerOnCharacterExit(Engine::Bind<&BirdSpawner::OnCharacterExit>(this));
}

void BirdSpawner::OnDisabled() {
    StopRoutine(_spawnRoutine);
    Component::OnDisabled();
}

void BirdSpawner::OnCharacterEnter(Engine::Ref<::Character::Character> character) {
    StopRoutine(_spawnRoutine);
    // The trigger keeps its listeners while this component is disabled, so the check keeps a
    // routine from starting then.
    if (Engine::RefCast<::Character::Player>(character) && IsActiveAndEnabled()) _spawnRoutine = StartRoutine(SpawnBirds());
}

Engine::Routine BirdSpawner::SpawnBirds() {
    while (true) {
        // Each round must wait for something, if only for the next frame, or the loop would never
        // hand back control.
        if (_spawnCheckIntervalInSeconds > 0) co_await Engine::Seconds(_spawnCheckIntervalInSeconds);
        else co_await Engine::NextFrame();
        if (::Util::HelperMethods::RollChance(_spawnChance) && !_birds.empty()) SpawnBird();
    }
}

// Just above the screen, and a little back against its flight.
void BirdSpawner::SpawnBird() {
    const auto cameras = CameraStuff::CameraController::Instance;
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    if (!cameras || !cameras->RealCamera() || !pools) return;
    const auto& kind = _birds[static_cast<std::size_t>(Random::Range(0, static_cast<int>(_birds.size())))];
    const auto bird = pools->GetInstance(kind->Prototype().Get<Bird>(), pools->ParentlessTransform());
    // Must come before the start is worked out, which needs the new direction.
    bird->GenerateNewSettings();
    constexpr float Back = 0.1f;
    const float along = Random::Value();
    // The view runs from 0 to 1 and its top is 1. A direction of (0.6, -0.8) and 0.5 along give
    // the start (0.44, 1.08).
    const Vector3 start = cameras->RealCamera()->ViewportToWorld({along - Back * bird->Direction.X, 1 - Back * bird->Direction.Y, 0});
    bird->Owner().SetPosition({start.X, start.Y, 0});
    bird->Owner().SetActive(true);
    _activeBirds.push_back(bird);
}

void BirdSpawner::OnFrame() {
    Component::OnFrame();
    const auto cameras = CameraStuff::CameraController::Instance;
    if (_activeBirds.empty() || !cameras || !cameras->RealCamera()) return;
    std::erase_if(_activeBirds, [&](const auto& bird) {
        if (!bird) return true;
        Engine::Object& object = bird->Owner();
        object.SetPosition(object.Position() + bird->Direction * (bird->Speed * Engine::Time::Delta()));
        const Vector3 place = cameras->RealCamera()->WorldToViewport(object.Position());
        // These limits must not be narrower than the start: with a unit direction a bird begins at
        // most 0.1 outside the view, and would otherwise be gone in its first frame.
        const bool isGone = std::abs(place.X) > 1.1f || std::abs(place.Y) > 1.2f;
        if (isGone) object.SetActive(false);
        return isGone;
    });
}

}
