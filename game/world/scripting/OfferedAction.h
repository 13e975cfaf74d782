#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Ref.h"
#include "game/world/scripting/InteractableAction.h"

#include <functional>

namespace Character {
class Character;
}

namespace World {

// What a thing of the world lets the player do while he stands beside it. The thing calls Start when it is enabled and Stop when it is
// disabled, so the interact button never offers what is gone.
class OfferedAction : public InteractableAction {
public:
    // `isOffered` is asked whenever he comes; without one it always is.
    OfferedAction(Engine::Ref<::CharacterTrigger> trigger, const std::string& label, Engine::Callback<void()> invoke,
        std::function<bool()> isOffered = {});

    void Invoke() override { _invoke(); }
    void Start();
    void Stop();
    // The answer may be another one now.
    void Refresh();

private:
    void OnEnter(Engine::Ref<::Character::Character> character);
    void OnExit(Engine::Ref<::Character::Character> character);

    Engine::Callback<void()> _invoke;
    std::function<bool()> _isOffered;
};

}
