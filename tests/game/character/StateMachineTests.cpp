/*
 * Checks the order in which the state machine of a character enters, switches off and leaves its
 * states, and what happens to their routines and listeners on the way. The fixture makes a lone
 * character and takes its machine. States that write into a shared list of calls show the order,
 * and states that count frames show how long routines live. The tests hand states to the machine,
 * switch between them and compare the list or the counts; a state has to be added before it can be
 * set.
 */
#include "game/character/Character.h"
#include "game/character/LookDirection.h"
#include "game/character/statemachine/CompletableState.h"
#include "game/character/statemachine/IdleLookState.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/NPCDialogueState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/character/statemachine/TimedIdleLookState.h"
#include "game/core/InputBlocking.h"
#include "engine/object/Object.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using namespace Character::StateMachine;
using Character::LookDirection;
using Engine::Shared;
using testing::ElementsAre;

namespace {

// Shared by the noting states and the listeners, so the order between them can be read from one
// list. It outlives a test, which is why the fixture empties it.
std::vector<std::string> calls;

// Notes what happens to it.
class Noted : public State {
public:
    explicit Noted(std::string name) : _name(std::move(name)) {}
    bool IsValid() const override { return IsUsable; }
    void Enter() override { calls.push_back(_name + " enter"); }
    void OnEnable() override { calls.push_back(_name + " enable"); }
    void OnDisable() override { calls.push_back(_name + " disable"); }
    void Exit() override { calls.push_back(_name + " exit"); }
    // A test may switch this off, and the machine then refuses the state.
    bool IsUsable = true;

private:
    std::string _name;
};

// Counts frames from its beginning, and others from each time it is switched on.
class Counting : public State {
public:
    // Starts one routine for the whole stay in the state, while OnEnable starts another that ends
    // when the character is switched off.
    void Enter() override { StartRoutine(Count(&SinceBegun)); }
    void OnEnable() override { StartRoutine(Count(&WhileOn)); }
    void Exit() override {}
    int SinceBegun = 0, WhileOn = 0;

private:
    // Writes into a member of the state through the pointer, so the state must outlive the
    // routine.
    Engine::Routine Count(int* frames) {
        // Waits first and counts afterwards, so ten frames give exactly 10.
        for (;; ++*frames) co_await Engine::NextFrame();
    }
};

}

class StateMachineTests : public WorldTest {
protected:
    StateMachineTests() {
        const auto character = Engine::Object::Create("Somebody")->Add<Character::Character>();
        Somebody = character;
        Machine = character->StateMachine();
        Frames(2);
        calls.clear();
    }
    void OnEnd(Shared<State>) { calls.push_back("end"); }
    void OnAbort(Shared<State>) { calls.push_back("abort"); }

    Engine::Ref<Character::Character> Somebody;
    Engine::Ref<Character::StateMachine::StateMachine> Machine;
};

TEST_F(StateMachineTests, LeavesTheOldStateBeforeItEntersTheNewOne) {
    const auto first = Engine::MakeShared<Noted>("first"), second = Engine::MakeShared<Noted>("second");
    Machine->AddState(first);
    Machine->AddState(second);
    Machine->SetState(first);
    Machine->SetState(second);
    EXPECT_THAT(calls, ElementsAre("first enter", "first enable", "first disable", "first exit", "second enter", "second enable"));
    calls.clear();
    // Setting the present state again leaves and enters it in full, but it doesn't become its own
    // predecessor: the previous state is still the first.
    Machine->SetState(second);
    EXPECT_THAT(calls, ElementsAre("second disable", "second exit", "second enter", "second enable"));
    EXPECT_EQ(Machine->PreviousState(), first);

    calls.clear();
    // Switching the object off and on only disables and enables the state. It is neither left nor
    // entered again.
    Somebody->Owner().SetActive(false);
    Somebody->Owner().SetActive(true);
    EXPECT_THAT(calls, ElementsAre("second disable", "second enable"));

    const auto stranger = Engine::MakeShared<Noted>("stranger");
    // Both refusals, of a state that wasn't added and of one that isn't valid, come before
    // anything is left, so the present and the previous state are unchanged below.
    EXPECT_THROW(Machine->SetState(stranger), Engine::InvalidOperationError);
    first->IsUsable = false;
    EXPECT_THROW(Machine->SetState(first), Engine::InvalidOperationError);
    EXPECT_EQ(Machine->CurrentState(), second);
    EXPECT_EQ(Machine->PreviousState(), first);
}

TEST_F(StateMachineTests, FindsStatesByTheirExactKind) {
    Machine->AddState(Engine::MakeShared<NPCDialogueState>());
    // With true a missing state is made, with false it is only looked for, so the last check gets
    // nothing. The dialogue state that was added isn't accepted as the idle state.
    const auto idle = Machine->GetState<IdleState>(true);
    EXPECT_NE(idle, Machine->GetState<NPCDialogueState>(false));
    EXPECT_FALSE(Machine->GetState<TimedIdleLookState>(false));
}

TEST_F(StateMachineTests, ALookEndsAfterItsTimeWithoutPauses) {
    const auto look = Machine->GetState<TimedIdleLookState>(true);
    const auto start = [&] {
        // The data are taken from the pool and set afresh before each start.
        look->SetData(StateDataPool<TimedLookDirectionStateData>::Get()->SetData(LookDirection::NorthWest, 1));
        Machine->SetState(Shared<State>(look));
    };
    start();
    Seconds(0.5);
    {
        // Blocks the input until the closing brace. The three seconds in between don't count: 0.5
        // + 0.6 = 1.1 passes the one second only after the pause.
        Util::InputBlocking::Scope menu;
        menu.Block();
        Seconds(3);
    }
    EXPECT_FALSE(look->HasCompleted);
    Seconds(0.6);
    EXPECT_TRUE(look->HasCompleted);
    EXPECT_TRUE(Engine::SharedCast<IdleState>(Machine->CurrentState())) << "back to what he did before";

    // Left too early, it tells so, once.
    struct Listener : Engine::SharedObject {
        void OnEnd(Shared<State>) { calls.push_back("end"); }
        void OnAbort(Shared<State>) { calls.push_back("abort"); }
    };
    // The bindings below get a bare pointer, so this variable has to keep the listener alive.
    const auto listener = Engine::MakeShared<Listener>();
    look->onStateCompleted.Add(Engine::Bind<&Listener::OnEnd>(listener.Get()));
    look->onStateAborted.Add(Engine::Bind<&Listener::OnAbort>(listener.Get()));
    start();
    Machine->SetState<IdleState>(true);
    EXPECT_THAT(calls, ElementsAre("abort"));
    EXPECT_TRUE(look->HasCompleted) << "whoever waits goes on";
    start();
    Seconds(1.1);
    // The second run lasted its full time, yet nothing was added, not even an end. Listeners serve
    // for one run and must be added again for the next.
    EXPECT_THAT(calls, ElementsAre("abort"));
}

TEST_F(StateMachineTests, WhoHearsThatAStateWasLeftMaySwitchHimself) {
    const auto chosen = Engine::MakeShared<Noted>("chosen"), wanted = Engine::MakeShared<Noted>("wanted");
    Machine->AddState(chosen);
    Machine->AddState(wanted);
    const auto look = Machine->GetState<TimedIdleLookState>(true);
    look->SetData(StateDataPool<TimedLookDirectionStateData>::Get()->SetData(LookDirection::West, 1));
    struct Listener : Engine::SharedObject {
        // Switches the machine while another switch is still under way.
        void OnAbort(Shared<State>) { Machine->SetState(Chosen); }
        Engine::Ref<Character::StateMachine::StateMachine> Machine;
        Shared<State> Chosen;
    };
    const auto listener = Engine::MakeShared<Listener>();
    listener->Machine = Machine;
    listener->Chosen = Shared<State>(chosen);
    look->onStateAborted.Add(Engine::Bind<&Listener::OnAbort>(listener.Get()));
    Machine->SetState(Shared<State>(look));
    // Leaving the look calls the listener, which enters the chosen state in full. The outer switch
    // then goes on and must leave that one, not the look, before it enters the wanted one. So the
    // chosen state is also the previous one in the end.
    Machine->SetState(wanted);
    EXPECT_THAT(calls, ElementsAre("chosen enter", "chosen enable", "chosen disable", "chosen exit", "wanted enter", "wanted enable"));
    EXPECT_EQ(Machine->PreviousState(), chosen);
}

TEST_F(StateMachineTests, RoutinesEndWithTheirState) {
    const auto counting = Engine::MakeShared<Counting>();
    Machine->AddState(counting);
    Machine->SetState(counting);
    Frames(10);
    Somebody->Owner().SetActive(false);
    Frames(10);
    // The routine from Enter runs on while the object is off, 10 + 10 frames, whereas the one from
    // OnEnable stands at 10.
    EXPECT_EQ(counting->SinceBegun, 20);
    EXPECT_EQ(counting->WhileOn, 10);
    Somebody->Owner().SetActive(true);
    Frames(10);
    // Switched on again, one new routine goes on counting from 10. Had the old one survived, the
    // count would rise twice as fast.
    EXPECT_EQ(counting->WhileOn, 20);
    // Leaving the state ends both routines, so the ten frames after it change neither count.
    Machine->SetState<IdleState>(true);
    Frames(10);
    EXPECT_EQ(counting->SinceBegun, 30);
    EXPECT_EQ(counting->WhileOn, 20);
}

TEST_F(StateMachineTests, FightersShowTheirFaces) {
    // Directions that would hide the face are replaced: North is shown as South, and East as
    // SouthEast.
    for (const auto& [wanted, seen] :
        {std::pair(LookDirection::North, LookDirection::South), {LookDirection::East, LookDirection::SouthEast}}) {
        const auto look = Machine->GetState<Battle::BattleIdleLookState>(true);
        look->SetData(StateDataPool<LookDirectionStateData>::Get()->SetData(wanted));
        EXPECT_EQ(look->GetLookDirection(), seen);
    }
}
