/*
 * Checks that an event keeps its listeners in order through many additions and removals, and that
 * it lets go of listeners that die. The first test runs the event beside a plain vector that
 * serves as the model. The second lets components invoke the event from their own destruction.
 */
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace EventTestTypes {

class Ear : public SharedObject {
public:
    explicit Ear(int number) : _number(number) {}
    void OnCall(std::vector<int>* heard) { heard->push_back(_number); }

private:
    int _number;
};

// Shouts once it is destroyed.
class Shouter : public Component {
public:
    Event<>* Shout = nullptr;
    int* Heard = nullptr;
    void OnShout() { ++*Heard; }

protected:
    // Invokes while its siblings may already be gone, so the event has to drop the dead by itself.
    void OnDestroyed() override { Shout->Invoke(); }

    REFLECTED
};

}

REFLECT(EventTestTypes::Shouter, Engine::Component)
END

using namespace EventTestTypes;

class EventTests : public GameTest {};

// A long list works differently inside.
TEST_F(EventTests, ManyListenersComeAndGoInAnyOrder) {
    std::vector<Shared<Ear>> ears;
    for (int i = 0; i < 300; ++i) ears.push_back(MakeShared<Ear>(i));
    Event<std::vector<int>*> event;
    std::vector<int> expected;
    unsigned draw = 1;
    for (int round = 0; round < 3000; ++round) {
        // Unsigned arithmetic wraps, so the draws are the same in every run and a failing round
        // can be repeated.
        draw = draw * 1103515245 + 12345;
        const int ear = static_cast<int>(draw / 65536 % 300);
        const auto listener = Bind<&Ear::OnCall>(ears[static_cast<std::size_t>(ear)].Get());
        if (draw / 7 % 2 == 0) {
            event.Add(listener);
            expected.push_back(ear);
        } else {
            event.Remove(listener);
            // Searched from the end, because Remove takes the latest of equal listeners. One that
            // was never added is removed without effect.
            const auto last = std::find(expected.rbegin(), expected.rend(), ear);
            // The base of a reverse iterator lies one element further on, hence the step before
            // converting.
            if (last != expected.rend()) expected.erase(std::next(last).base());
        }
        if (round % 100 != 0) continue;
        std::vector<int> heard;
        event.Invoke(&heard);
        ASSERT_EQ(heard, expected) << "round " << round;
    }
}

TEST_F(EventTests, WhoHasHeardOfHisEndHearsNothingMore) {
    Event<> shout;
    int heard = 0;
    const auto parent = Object::Create("Family");
    for (int i = 0; i < 3; ++i) {
        const auto shouter = Object::Create("Shouter", parent)->Add<Shouter>();
        shouter->Shout = &shout;
        shouter->Heard = &heard;
        shout.Add(Bind<&Shouter::OnShout>(shouter.Get()));
    }
    parent->Destroy();
    Frames(1);
    // The first to go still reaches all three, itself included, the next one two, the last only
    // itself.
    EXPECT_EQ(heard, 3 + 2 + 1);
    EXPECT_TRUE(shout.IsEmpty());
}
