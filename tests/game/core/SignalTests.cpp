/*
 * Checks how signals call their listeners: in which order, what adding or removing during a
 * dispatch changes, what an exception leaves behind, how listening by name works, and how a
 * pipeline computes a number from the steps its listeners hand in. Each listener appends its name
 * to one shared string, which the fixture's Dispatch returns and empties, so a test reads the
 * calls of one dispatch as text such as "ba". Signals are reached through a global Get, so the
 * fixture calls Signals::Init before and after each test.
 */
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "tests/fixture/GameTest.h"

using namespace Core::Signals;

namespace {

class Listener : public Engine::SharedObject {
public:
    explicit Listener(std::string name) : Name(std::move(name)) {}
    void OnSaved() {
        Calls += Name;
        if (WhenCalled) WhenCalled();
    }
    void Listen() { Signals::Get<OnGameSaved>().AddListener(Engine::Bind<&Listener::OnSaved>(this)); }
    // The binding is made afresh here, so removal depends on two bindings of the same method and
    // object comparing equal.
    void StopListening() { Signals::Get<OnGameSaved>().RemoveListener(Engine::Bind<&Listener::OnSaved>(this)); }

    std::string Name;
    std::function<void()> WhenCalled;
    static inline std::string Calls;
};

class SignalTests : public GameTest {
protected:
    SignalTests() {
        Signals::Init();
        Listener::Calls.clear();
    }
    ~SignalTests() override { Signals::Init(); }
    std::string Dispatch() {
        Signals::Get<OnGameSaved>().Dispatch();
        // Returns the calls and empties the string in one step. An exception from the line above
        // skips this, and the calls made so far stay in the string.
        return std::exchange(Listener::Calls, {});
    }
    Engine::Shared<Listener> a = Engine::MakeShared<Listener>("a"), b = Engine::MakeShared<Listener>("b"),
                             c = Engine::MakeShared<Listener>("c");
};

}

TEST_F(SignalTests, ListenersRunInOrderAndOnceHoweverOftenTheyWereAdded) {
    a->Listen();
    b->Listen();
    a->Listen();
    EXPECT_EQ(Dispatch(), "ba") << "listening again moves a listener to the end";
    const auto handler = Engine::Bind<&Listener::OnSaved>(c.Get());
    // With true a handler may stand in the list twice instead of moving to the end: b, a, c, c.
    // One removal then takes away just one of the two.
    Signals::Get<OnGameSaved>().AddListener(handler, true);
    Signals::Get<OnGameSaved>().AddListener(handler, true);
    EXPECT_EQ(Dispatch(), "bacc");
    c->StopListening();
    EXPECT_EQ(Dispatch(), "bac");
}

TEST_F(SignalTests, ADispatchKeepsToTheListItBeganWith) {
    a->Listen();
    b->Listen();
    a->WhenCalled = [&] {
        a->WhenCalled = nullptr;
        b->StopListening();
        c->Listen();
        Signals::Get<OnGameSaved>().Dispatch();  // from inside: with the list as it is now
    };
    // The outer dispatch calls a, which drops b, adds c and dispatches again over a and c. Then
    // the outer one goes on to b from its own list: "a" + "ac" + "b".
    EXPECT_EQ(Dispatch(), "aacb");
    EXPECT_EQ(Dispatch(), "ac");
}

TEST_F(SignalTests, AnErrorEndsOnlyItsOwnDispatch) {
    a->Listen();
    b->Listen();
    a->WhenCalled = [] { throw Engine::ArgumentError("broken on purpose"); };
    EXPECT_THROW(Dispatch(), Engine::ArgumentError);
    a->WhenCalled = nullptr;
    // The throwing dispatch left "a" in the string, which would otherwise show up in the next
    // result.
    Listener::Calls.clear();
    EXPECT_EQ(Dispatch(), "ab");
}

TEST_F(SignalTests, ListenersByNameNeedASignalThatExistsAndCarriesNothing) {
    const auto handler = Engine::Bind<&Listener::OnSaved>(a.Get());
    Signals::AddListenerToHash("Core.Signals.OnGameSaved", handler);
    EXPECT_EQ(Dispatch(), "") << "nobody had asked for the signal yet";
    Signals::AddListenerToHash("Core.Signals.OnGameSaved", handler);
    // Get brings the signal into being, so the name is found. Its dispatch carries a key, though,
    // so a handler without parameters is not accepted; otherwise the last check would see "aa".
    Signals::Get<OnTempBoolChanged>();
    Signals::AddListenerToHash("Core.Signals.OnTempBoolChanged", handler);
    Signals::Get<OnTempBoolChanged>().Dispatch("key");
    EXPECT_EQ(Dispatch(), "a");
}

namespace {
class Skill : public Engine::SharedObject {
public:
    void OnCollect(Collector<Util::PriorityDelegate<ModifyHealPercentFunc>> add) {
        // Handed in from the highest priority to the lowest, while the pipeline runs from the
        // lowest up. The result therefore shows that it sorts.
        add({2147483647, Util::Step<&Skill::Double>(this)});
        add({0, Util::Step<&Skill::AddOne>(this)});
        add({-2147483647, Util::Step<&Skill::Original>(this)});
    }
    float Double(Engine::Ref<Character::Character>, float, float current) { return current * 2; }
    float AddOne(Engine::Ref<Character::Character>, float, float current) { return current + 1; }
    // Ignores the current value, so run later it would throw away what the earlier steps had done.
    float Original(Engine::Ref<Character::Character>, float original, float) { return original * 10; }
};
}

TEST_F(SignalTests, APipelineRunsItsStepsByPriority) {
    const auto heal = [](float original) {
        return RunPipeline<OnModifyBiteHealPercent>(original, [&](const auto& step, float current) { return step({}, original, current); });
    };
    EXPECT_EQ(heal(3), 3);
    const auto skill = Engine::MakeShared<Skill>();
    Signals::Get<OnModifyBiteHealPercent>().AddListener(Engine::Bind<&Skill::OnCollect>(skill.Get()));
    EXPECT_EQ(heal(3), 62) << "(3 x 10 + 1) x 2";
}
