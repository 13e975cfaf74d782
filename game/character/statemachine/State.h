#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"
#include "game/character/statemachine/StateData.h"
#include "game/character/statemachine/StateDataPool.h"

#include <vector>

namespace Character {
class Character;
}

namespace Character::StateMachine {

class StateMachine;

// One thing that a character can do: stand, walk, attack. While it is the machine's current state it drives the character.
//
// Enter and Exit frame its whole time; OnEnable and OnDisable lie between them, and come alone when the character is switched off
// and on.
class State : public Engine::SharedObject {
public:
    // The machine that it joined.
    Engine::Ref<::Character::StateMachine::StateMachine> StateMachine;

    void Init(Engine::Ref<::Character::StateMachine::StateMachine> stateMachine);
    // Member by member, to place a designer's state into a character's machine.
    Engine::Shared<State> ShallowCopy() const;

    // Only a valid state can be entered.
    virtual bool IsValid() const { return true; }
    virtual void OnInit() {}
    // States without data ignore it and have none.
    virtual void SetData(const Engine::Shared<StateData>& /*stateData*/) {}
    virtual Engine::Shared<StateData> GetData() const { return {}; }
    virtual Engine::Shared<StateData> GetDataCopy() const { return {}; }
    virtual void Enter() = 0;
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    virtual void Exit() = 0;

protected:
    // The character.
    ::Character::Character& Owner() const;
    bool IsCurrent() const;
    void ReturnToPreviousState() const;
    // After a walk of his own: from now on he stands like scenery.
    void StopBody() const;
    // The machine ends it when the state is left. What OnEnable starts, or anything later, ends also when the character is switched
    // off. A state that was left starts nothing.
    Engine::RoutineHandle StartRoutine(Engine::Routine routine);

private:
    friend class StateMachine;
    // A copy of the state has none of its own.
    struct Routines {
        Routines() = default;
        Routines(const Routines&) {}
        Routines& operator=(const Routines&) { return *this; }
        void Stop();
        std::vector<Engine::RoutineHandle> Running;
    };
    // The machine's way in and out. Leaving a state that was left already does nothing.
    void Begin();
    void SwitchOn();
    void SwitchOff();
    void End();

    Routines _untilSwitchedOff, _untilLeft;
    bool _isBegun = false, _isOn = false;
    int _timesLeft = 0;
};

// A state with a record of its own kind. From SetData on the state owns the record; it keeps it until a new one comes.
template <class T>
class DataState : public State {
public:
    bool IsValid() const override { return State::IsValid() && _data && _data->IsValid(); }
    void SetData(const Engine::Shared<StateData>& stateData) override {
        if (const auto data = Engine::SharedCast<T>(stateData)) SetData(data);
    }
    Engine::Shared<StateData> GetData() const override { return _data; }
    Engine::Shared<StateData> GetDataCopy() const override { return _data ? StateDataPool<T>::Get(*_data) : Engine::Shared<T>(); }
    virtual void SetData(const Engine::Shared<T>& stateData) {
        if (_data && _data != stateData) StateDataPool<T>::Release(_data);
        _data = stateData;
    }

protected:
    Engine::Shared<T> _data;
};

}
