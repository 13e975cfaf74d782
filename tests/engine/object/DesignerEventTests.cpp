/*
 * Checks events whose calls are described as text: a target, the name of an operation and an
 * argument. A puppet component exposes operations with different argument types through reflection
 * and notes what reached it. Invoke finds each operation by name, turns the text into the
 * parameter's type, and then calls the listeners added in code.
 */
#include "engine/object/DesignerEvent.h"
#include "engine/object/Reflect.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

enum class Mood { Calm, Angry };

class Puppet : public Component {
public:
    std::vector<std::string> Heard;

    void Wave() { Heard.push_back("wave"); }
    void Count(int number) { Heard.push_back("count " + std::to_string(number)); }
    void Say(std::string text) { Heard.push_back("say " + text); }
    void Feel(Mood mood) { Heard.push_back(mood == Mood::Angry ? "angry" : "calm"); }
    void Follow(Ref<Puppet> other) { Heard.push_back("follow " + (other ? other->Name() : "none")); }

    REFLECTED
};

}

REFLECT_ENUM(Mood, Calm, Angry)
REFLECT(Puppet, Engine::Component)
    OPERATION(Wave)
    OPERATION(Count)
    OPERATION(Say)
    OPERATION(Feel)
    OPERATION(Follow)
END

class DesignerEventTests : public GameTest {
protected:
    Ref<Puppet> Target = Object::Create("Target")->Add<Puppet>();

    DesignerCall Call(std::string operation, std::string argument = {}) {
        return {&Target->Owner(), std::move(operation), std::move(argument), {}, {}};
    }
    // Empties the list as it reads it, so each check sees only what came since the last one.
    std::vector<std::string> Heard() { return std::exchange(Target->Heard, {}); }
};

TEST_F(DesignerEventTests, CallsOperationsWithTheirOwnArgumentElseWithTheEventsValue) {
    DesignerEvent<int> changed;
    // Without an argument Count gets the event's 7, with "-3" its own number. A name may also
    // carry its class, as in Puppet.Say.
    changed.Calls = {Call("Wave"), Call("Count"), Call("Count", "-3"), Call("Puppet.Say", "hello"), Call("Feel", "Angry")};
    // Here the target is the component itself, and the argument is an object on which the wanted
    // Puppet is found.
    changed.Calls.push_back({Target.Get(), "Follow", {}, &Target->Owner(), {}});
    changed.Add(Bind<&Puppet::Count>(Target.Get()));
    changed.Invoke(7);
    EXPECT_EQ(Heard(), (std::vector<std::string>{"wave", "count 7", "count -3", "say hello", "angry", "follow Target", "count 7"}));
    changed.Clear();
    // SetActive belongs to the object and not to Puppet, so operations of both can be named.
    changed.Calls = {Call("SetActive", "false")};
    changed.Invoke(7);
    EXPECT_FALSE(Target->Owner().IsActive());
    EXPECT_TRUE(Heard().empty());
}

TEST_F(DesignerEventTests, SkipsWhatIsGoneAndRefusesWhatDoesNotFit) {
    DesignerEvent<> clicked;
    clicked.Calls = {Call("Wave")};
    EXPECT_FALSE(clicked.HasMissingTarget());
    clicked.Calls[0].Operation = "Wive";
    EXPECT_THROW(clicked.Invoke(), ArgumentError);
    clicked.Calls[0] = Call("Count", "many");
    EXPECT_THROW(clicked.Invoke(), ArgumentError);
    Target->Owner().Destroy();
    Frames(1);
    // The call still says "many", which threw before. With its target gone it is skipped before
    // the argument matters.
    clicked.Invoke();
    EXPECT_TRUE(clicked.HasMissingTarget());
}
