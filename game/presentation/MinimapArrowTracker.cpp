/*
 * Moves an arrow around the middle of its own rectangle so that it points from the player to a
 * target. The two setters choose the target, and OnFrame turns and places the arrow anew.
 */
#include "game/presentation/MinimapArrowTracker.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/character/Player.h"
#include "game/world/map/MapManager.h"

#include <cmath>
#include <numbers>

REFLECT(MinimapArrowTracker, Util::Pooling::PooledObject)
    FIELD(arrow)
    FIELD(exclamationMark)
    FIELD(questionMark)
    FIELD(hideIfCloseToTarget)
    FIELD(distanceToTargetToHide)
END

void MinimapArrowTracker::SetQuest(const Map::QuestTarget& target) {
    _isMapWorldPosition = false;
    _target = target.Place;
    exclamationMark->SetActive(!target.IsLastPart());
    questionMark->SetActive(target.IsLastPart());
}

void MinimapArrowTracker::SetCustomTarget(Engine::Ref<Engine::Object> target, bool isMapWorldPosition) {
    _target = target;
    _isMapWorldPosition = isMapWorldPosition;
}

void MinimapArrowTracker::OnFrame() {
    PooledObject::OnFrame();
    const auto player = ::Character::Player::Current();
    // Also covers a target that has gone since it was set.
    if (!player || !_target) return arrow->SetActive(false);
    const Engine::Vector3 place = _target->Position();
    // A target on the map itself is first brought into world coordinates, as the player's position
    // is.
    const Engine::Vector2 target = _isMapWorldPosition ? Map::MapManager::Instance->MapWorldToWorldPosition(place) : place;
    const Engine::Vector2 way = target - Engine::Vector2(player->Owner().Position());
    const bool isFar = !hideIfCloseToTarget || way.Length() >= distanceToTargetToHide;
    arrow->SetActive(isFar);
    if (!isFar) return;
    constexpr float DegreesPerRadian = 180 / std::numbers::pi_v<float>, Upwards = 90;
    // The arrow's picture points up at zero rotation. A target due east has angle 0 and gives -90,
    // a quarter turn clockwise.
    arrow->SetLocalRotation(Engine::Quaternion::AboutZ(std::atan2(way.Y, way.X) * DegreesPerRadian - Upwards));
    arrow->SetLocalPosition(way.Normalized() * (Get<Engine::RectTransform>()->LocalRect().Width / 2));
}
