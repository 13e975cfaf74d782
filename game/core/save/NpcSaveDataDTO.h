#pragma once
#include "engine/object/Vector.h"
#include "game/character/LookDirection.h"
#include "game/util/AnimatorStateData.h"

// Where a villager was left, and what he was doing.
struct NpcSaveDataDTO {
    bool isDead = false;
    Engine::Vector2 position;
    ::Character::LookDirection lookDirection{};
    Engine::Shared<::Util::ExtensionMethods::AnimatorStateData> frontAnimatorStateData, backAnimatorStateData;
};
