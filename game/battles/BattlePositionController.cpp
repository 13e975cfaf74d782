/*
 * Works out the places of a fight from a few anchor objects and the fighters' own positions.
 * RepositionBetweenCharacters moves the stage root, from which the run-in places are measured.
 * Base positions come from the two battle anchors, and these also decide from which side a blow is
 * struck. Original positions are kept per fighter in a map until ClearCachedPositions, so they
 * have to be cached before the fighter is moved.
 */
#include "game/battles/BattlePositionController.h"

#include "engine/draw/Camera.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/world/areas/MaridMonument.h"

REFLECT(Battles::BattlePositionController, Engine::Component)
    FIELD(_collidersRoot)
    FIELD(_battlePositionsRoot)
    FIELD(_pvpPlayerStartPos)
    FIELD(_pvpOpponentStartPos)
    FIELD(_battlePlayerPos)
    FIELD(_battleOpponentPos)
    FIELD(_cameraTarget)
END

namespace Battles {

using Engine::Vector3;
using Fighter = BattlePositionController::Fighter;

void BattlePositionController::RepositionBetweenCharacters(const Fighter& first, const Fighter& second) {
    constexpr float FarApartInRoom = 2;  // rooms have walls: nobody fights in the middle of one
    const Vector3 a = first->Owner().Position(), b = second->Owner().Position();
    // A duel isn't fought there, even if its player is.
    const bool isInRoom = ::World::Dungeons::DungeonManager::IsInDungeon() && !BattleController::IsDuelUnderWay();
    // Only X and Y count for the distance; depth is dropped.
    const bool isFar = Engine::Vector2(b - a).Length() > FarApartInRoom;
    // The order of the arguments matters in a room: with the first at X 0 and the second at X 6
    // the stage goes to 0, elsewhere to the middle at 3.
    _battlePositionsRoot->SetPosition(isFar && isInRoom ? a : (a + b) * 0.5f);
}

Vector3 BattlePositionController::GetBasePosition(const Fighter& character, bool useYFromCharacter) const {
    const auto fight = BattleController::Instance;
    // Whoever isn't the player of the current fight gets the opponent's anchor, and so does
    // everybody while there is no fight.
    Vector3 place = (fight && character == fight->Player ? _battlePlayerPos : _battleOpponentPos)->Position();
    if (useYFromCharacter) place.Y = character->Owner().Position().Y;
    return place;
}

Vector3 BattlePositionController::GetFrontalAttackPosition(const Fighter& character, const Fighter& target, float offset) const {
    // Sides are judged by the anchors, not by where the two stand now, so the answer holds even
    // after one has run past the other. With the character's anchor at X -3 and the target's at 3,
    // the target's left point is taken.
    return GetAttackPosition(character, target, offset, GetBasePosition(character, false).X < GetBasePosition(target, false).X);
}

Vector3 BattlePositionController::GetBackstabAttackPosition(const Fighter& character, const Fighter& target, float offset) const {
    // The same comparison turned round, which picks the point on the target's far side.
    return GetAttackPosition(character, target, offset, GetBasePosition(character, false).X > GetBasePosition(target, false).X);
}

Vector3 BattlePositionController::GetAttackPosition(const Fighter& character, const Fighter& target, float offset, bool fromItsLeft) const {
    // Without a figure the target is as wide as its place.
    const auto puppet = target->PuppetController();
    const auto point =
        puppet ? (fromItsLeft ? puppet->LeftAttackPosition() : puppet->RightAttackPosition()) : Engine::Ref<Engine::Object>();
    Vector3 place = point ? point->Position() : target->Owner().Position();
    const float distance = character->AttackPositionOffset() + offset;
    place.X += fromItsLeft ? distance : -distance;
    // He keeps his own height, whatever that of the target's point is.
    place.Y = character->Owner().Position().Y;
    return place;
}

Vector3 BattlePositionController::GetRunInPosition(float side) const {
    constexpr float BeyondTheEdge = 2;
    const auto cameras = ::CameraStuff::CameraController::Instance;
    const auto camera = cameras ? cameras->RealCamera() : Engine::Camera::Main();
    // The orthographic size is half the picture's height: 5 at an aspect of 1.6 gives a half width
    // of 8, so the runner starts 10 from the root. Without a camera he starts just 2 away.
    const float halfWidth = camera ? camera->OrthographicSize() * camera->Aspect() : 0;
    return _battlePositionsRoot->Position() + Vector3(side * (halfWidth + BeyondTheEdge), 0, 0);
}

Vector3 BattlePositionController::GetRespawnPosition() const {
    if (const auto shrine = ::World::MaridMonument::GetLastVisitedMaridMonument()) return shrine->SpawnPosition();
    return ::Services::Instance->PlayerSpawnPoint->Position();
}

void BattlePositionController::CacheOriginalPosition(const Fighter& character) {
    // Caching a fighter again overwrites his earlier place.
    _originalPositions[character] = character->Owner().Position();
}

Vector3 BattlePositionController::GetOriginalPosition(const Fighter& character) const {
    const auto found = _originalPositions.find(character);
    // A fighter who was never cached counts as standing where he came from.
    return found == _originalPositions.end() ? character->Owner().Position() : found->second;
}

void BattlePositionController::ShakeCameraTarget(float duration, float strength, int vibrato) {
    if (!_cameraTarget) return;
    // The old shake has to end first, or two of them would pull at the same position.
    Engine::Tween::KillAll(_cameraTarget.Get(), true);
    Engine::ShakePosition(*_cameraTarget,
        {.Duration = duration, .Strength = {strength, strength, 0}, .Vibrato = vibrato, .Kind = Engine::ShakeKind::Harmonic});
}

}
