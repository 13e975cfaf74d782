/*
 * Shrinks the circle collider around an enemy as the player's stealth grows, and measures how near
 * the player is to its edge. The radius and offset found on creation are the baseline, and after a
 * load or a change of the skill's level the collider is computed from them anew. A new original
 * radius replaces the baseline and the collider's values together. Measuring changes nothing and
 * uses the collider as it then stands.
 */
#include "game/world/characters/EnemyCircleVisualisation.h"

#include "engine/object/Reflect.h"
#include "engine/physics/CircleCollider.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/NumberPassives.h"

#include <algorithm>

REFLECT(Character::EnemyCircleVisualisation, Engine::Component)
    FIELD(_circleCollider)
END

namespace Character {

using ::Core::SaveManager;
using ::Skills::SkillID;
using PlayerSkills = ::Core::Signals::OnPlayerSkillLevelChanged;
using ::Core::Signals::Signals;

void EnemyCircleVisualisation::OnCreated() {
    Component::OnCreated();
    if (!_circleCollider) _circleCollider = Get<Engine::CircleCollider>();
    _originalRadius = _circleCollider->Radius();
    _originalOffset = _circleCollider->Offset();
}

void EnemyCircleVisualisation::OnStarted() {
    Component::OnStarted();
    Signals::Get<PlayerSkills>().AddListener(Engine::Bind<&EnemyCircleVisualisation::OnPlayerSkillLevelChanged>(this));
    if (const auto saves = SaveManager::Instance) saves->AddOnLoadListener(Engine::Bind<&EnemyCircleVisualisation::LoadSaveData>(this));
}

void EnemyCircleVisualisation::LoadSaveData(Engine::Shared<::SaveDataDTO> save) { UpdateRadius(save->skills->Get(SkillID::Stealthy)); }

void EnemyCircleVisualisation::OnPlayerSkillLevelChanged(SkillID skill) {
    if (const auto player = Player::Current(); player && skill == SkillID::Stealthy) UpdateRadius(player->GetSkillLevel(skill));
}

float EnemyCircleVisualisation::Radius() const { return _circleCollider->Radius() * _circleCollider->Owner().WorldScale().X; }

void EnemyCircleVisualisation::UpdateRadius(int stealthyLevel) {
    using ::Skills::Passives::Tactical::Stealthy;
    const auto skills = ::Skills::SkillRepository::GetInstance();
    const auto passive = std::dynamic_pointer_cast<const Stealthy>(skills ? skills->GetSkill(SkillID::Stealthy).Pointer() : nullptr);
    // Computed from the originals, so repeated calls don't add up. With a decrease of 0.1 per
    // point, level 3 gives 0.7 and a radius of 5 becomes 3.5; from level 10 on the clamp holds it
    // at 0. Without the passive the ring keeps its full size.
    const float shrink = passive ? std::clamp(1 - passive->_decreasePercentPerPoint * static_cast<float>(stealthyLevel), 0.0f, 1.0f) : 1;
    _circleCollider->SetRadius(_originalRadius * shrink);
    _circleCollider->SetOffset(_originalOffset * shrink);
}

void EnemyCircleVisualisation::SetOriginalRadius(float radius) {
    // Of a ring that stealth has made nothing, the original one grows.
    const float factor = radius / (_circleCollider->Radius() > 0 ? _circleCollider->Radius() : _originalRadius);
    // Both values were shrunk alike, so the current pair leads to the same result as the original
    // one. Radius 4 with offset 1, halved to 2 and 0.5, and a new radius of 6: the factor is 3 and
    // the offset 1.5, just as 1 * 6 / 4.
    const Engine::Vector2 offset = _circleCollider->Radius() > 0 ? _circleCollider->Offset() : _originalOffset;
    _circleCollider->SetRadius(radius);
    _circleCollider->SetOffset(offset * factor);
    _originalRadius = radius;
    _originalOffset = offset * factor;
}

EnemyCircleVisualisation::Result EnemyCircleVisualisation::UpdateVisuals(Engine::Vector2 playerPosition, bool shouldHide) {
    const float distance = Engine::Vector2::Distance(playerPosition, _circleCollider->ClosestPoint(playerPosition));
    // Alpha falls evenly with the distance: 0.5 at the ring, 0.25 at 4, 0 from 8 on. Distance and
    // alpha are filled in even when the sign is to be hidden.
    return {distance < MaxDistance && !shouldHide, distance, 0.5f - std::clamp(distance / MaxDistance, 0.0f, 1.0f) * 0.5f};
}

}
