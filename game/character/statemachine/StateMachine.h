#pragma once
#include "engine/object/Component.h"
#include "game/character/statemachine/State.h"

#include <typeindex>
#include <vector>

namespace Character {
class Character;
}

namespace Character::StateMachine {

// What a character does at the moment, and what else he can do. Others move and pose a character through it:
//
//     auto walk = machine->GetState<MoveToPositionWithSpeedState>(true);
//     walk->SetData(StateDataPool<MoveToPositionWithSpeedStateData>::Get()->SetData(...));
//     machine->SetState(walk);
//     co_await walk->YieldInstruction();
class StateMachine : public Engine::Component {
public:
    // Set by the character's culling: he is near the screen, or fights.
    bool IsVisible = false;

    void Init(Engine::Ref<::Character::Character> owner);
    // The character, not the scene object.
    Engine::Ref<::Character::Character> Owner();
    const Engine::Shared<State>& CurrentState() const { return _currentState; }
    // The one before the last switch to another state.
    const Engine::Shared<State>& PreviousState() const { return _previousState; }

    // His own pause, that of all characters, or his machine is switched off.
    bool Paused() const { return _paused || GlobalPause() || !_isEnabled; }
    void SetPaused(bool paused) { _paused = paused; }
    // Also while a menu lies over the world, except in fights.
    static bool GlobalPause();
    static void SetGlobalPause(bool pause) { _globalPause = pause; }
    // No enemy starts a fight; also while the player rests at a shrine.
    static bool GlobalDisableEnemyAttackAi();
    static void SetGlobalDisableEnemyAttackAi(bool disable) { _globalDisableEnemyAttackAi = disable; }

    void AddState(Engine::Shared<State> state);
    // The first valid state is the one that a character begins with.
    void AddStateFirst(Engine::Shared<State> state);
    Engine::Shared<State> GetFirstValidState() const;
    // Of exactly this type: a derived state is another one.
    Engine::Shared<State> GetState(std::type_index stateType) const;
    template <class T>
    Engine::Shared<T> GetState(bool addNewStateIfNotFound) {
        if (const auto found = GetState(typeid(T))) return Engine::SharedCast<T>(found);
        if (!addNewStateIfNotFound) return {};
        const auto added = Engine::MakeShared<T>();
        AddState(added);
        return added;
    }

    // Leaves the current state and enters this one, also when it is the same. It must be valid and belong to this machine.
    void SetState(Engine::Shared<State> state);
    // False when there is no such state.
    template <class T>
    bool SetState(bool addNewStateIfNotFound) {
        const auto state = GetState<T>(addNewStateIfNotFound);
        if (state) SetState(Engine::Shared<State>(state));
        return static_cast<bool>(state);
    }
    template <class T, class Data>
    bool SetState(const Engine::Shared<Data>& stateData, bool addNewStateIfNotFound) {
        const auto state = GetState<T>(addNewStateIfNotFound);
        if (!state) return false;
        state->SetData(stateData);
        SetState(Engine::Shared<State>(state));
        return true;
    }
    void ReturnToPreviousState();

    static void Init();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    std::vector<Engine::Shared<State>> _states;
    Engine::Shared<State> _currentState, _previousState;
    Engine::Ref<::Character::Character> _owner;
    bool _isEnabled = false;
    bool _paused = false;
    static bool _globalPause, _globalDisableEnemyAttackAi;

    REFLECTED
};

}
