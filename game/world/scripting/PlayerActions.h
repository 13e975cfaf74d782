#pragma once
#include "engine/object/Object.h"
#include "game/world/objects/Reward.h"
#include "game/world/scripting/CustomAction.h"

namespace Character {
enum class LookDirection;
}

namespace World::Actions {

// The player gets something, and reads about it.
class AddRewardAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Reward reward;
    bool notify = true;

    REFLECTED
};

// The picture goes dark, and the player is elsewhere.
class TeleportAction : public CustomAction {
public:
    TeleportAction();

protected:
    void InvokeInternal() override;

private:
    Engine::Ref<Engine::Object> _destination;
    ::Character::LookDirection _lookDirection;

    REFLECTED
};

// These two lead into the sanctum and back to where the player came from.
class UpdatePositionBeforeTeleportToMaridAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
class TeleportToPositionBeforeTeleportToMaridAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::Ref<Engine::Object> _fallbackDestination;  // for who has never been there

    REFLECTED
};

class SetPlayerLookDirectionAction : public CustomAction {
public:
    SetPlayerLookDirectionAction();

protected:
    void InvokeInternal() override;

private:
    ::Character::LookDirection lookDirection;

    REFLECTED
};

}
