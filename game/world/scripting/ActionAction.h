#pragma once
#include "engine/object/Callback.h"
#include "game/world/scripting/CustomAction.h"

namespace World::Actions {

// A step of the game's own code among those that designers set.
class ActionAction : public CustomAction {
public:
    ActionAction() = default;
    explicit ActionAction(Engine::Callback<void()> action) : Action(std::move(action)) {}

    Engine::Callback<void()> Action;

protected:
    void InvokeInternal() override { Action(); }
};

}
