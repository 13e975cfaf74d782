/*
 * Carries out actions on the current player: rewards, teleports and the direction in which he
 * looks. Two of them work as a pair through the save data, where one writes down the player's
 * position and the other brings him back to it. A player must exist when any of them is invoked.
 */
#include "game/world/scripting/PlayerActions.h"

#include "engine/object/Reflect.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/util/FloatExtensions.h"

REFLECT(World::Actions::AddRewardAction, World::Actions::CustomAction)
    FIELD(reward)
    FIELD(notify)
END
REFLECT(World::Actions::TeleportAction, World::Actions::CustomAction)
    FIELD(_destination)
    FIELD(_lookDirection)
END
REFLECT(World::Actions::UpdatePositionBeforeTeleportToMaridAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::TeleportToPositionBeforeTeleportToMaridAction, World::Actions::CustomAction)
    FIELD(_fallbackDestination)
END
REFLECT(World::Actions::SetPlayerLookDirectionAction, World::Actions::CustomAction)
    FIELD(lookDirection)
END

namespace World::Actions {

using ::Character::LookDirection;
using ::Character::Player;

void AddRewardAction::InvokeInternal() { reward.GiveReward(Player::Current(), notify); }

TeleportAction::TeleportAction() : _lookDirection{} {}
void TeleportAction::InvokeInternal() { Player::Current()->TeleportTo(_destination->Position(), false, _lookDirection); }

// This is a reference into the save data, so an assignment to it changes what will be saved.
static Engine::Vector2& PlaceBefore() { return ::Core::SaveManager::Instance->SaveDataDTO->postionBeforeTeleportToMarid; }
void UpdatePositionBeforeTeleportToMaridAction::InvokeInternal() { PlaceBefore() = Engine::Vector2(Player::Current()->Owner().Position()); }
void TeleportToPositionBeforeTeleportToMaridAction::InvokeInternal() {
    // A place at the origin counts as never written. A saved (3, 4) has the length 5 and is used,
    // while (0, 0) leads to the fallback.
    const bool isKnown = !::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(PlaceBefore().Length(), 0);
    const Engine::Vector2 place = isKnown ? PlaceBefore() : Engine::Vector2(_fallbackDestination->Position());
    // Only X and Y are saved, so the depth is set to 0.
    Player::Current()->TeleportTo({place.X, place.Y, 0}, false, LookDirection::None);
}

SetPlayerLookDirectionAction::SetPlayerLookDirectionAction() : lookDirection{} {}
void SetPlayerLookDirectionAction::InvokeInternal() { Player::Current()->SetLookDirection(lookDirection); }

}
