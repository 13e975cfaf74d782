#include "tests/server/ServerTest.h"
#include "town/Desk.h"

#include <chrono>
#include <future>
#include <thread>

// Many bring jobs while the desk is busy; then it is seen who was served when.
class DeskTests : public ServerTest {
protected:
    DeskTests() : _desk(Settings(), [](const auto&) {}) {
        _desk.Do({"the doorkeeper's", 0}, [this](CloudBackend&) {
            _isOpen.get_future().wait();
            return [] {};
        });
    }
    // Each takes so long. The name tells whose job it was.
    void Bring(const Town::Desk::Row& row, char name, int count, int milliseconds) {
        for (int i = 0; i < count; ++i)
            _desk.Do(row, [this, name, milliseconds](CloudBackend&) {
                std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
                _served += name;
                ++_count;
                return [] {};
            });
    }
    // Once so many jobs are done.
    std::string Served(int count) {
        _isOpen.set_value();
        for (int i = 0; i < 2000 && _count < count; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        _desk.Close();
        return _served;
    }

    std::promise<void> _isOpen;
    std::string _served;
    std::atomic<int> _count = 0;
    Town::Desk _desk;
};

TEST_F(DeskTests, AQuietOneWaitsNeitherForALoudOneNorForHisNeighbours) {
    for (int visitor = 1; visitor <= 10; ++visitor) Bring({"a loud house", visitor}, 'x', 4, 3);
    Bring({"a loud house", 11}, 'n', 2, 0);
    Bring({"a quiet house", 12}, 'q', 3, 0);
    const std::string served = Served(45);
    EXPECT_EQ(served.size(), 45u);
    EXPECT_LE(served.rfind('q'), 4u) << served;
    EXPECT_LE(served.rfind('n'), 16u) << "his neighbours were served once each: " << served;
}

TEST_F(DeskTests, NobodySavesUpTime) {
    Bring({"early", 1}, 'e', 1, 0);
    Bring({"busy", 2}, 'b', 20, 3);
    _desk.Do({"busy", 2}, [&](CloudBackend&) {
        Bring({"early", 1}, 'E', 10, 3);
        Bring({"busy", 2}, 'B', 10, 3);
        return [] {};
    });
    const std::string served = Served(41);
    ASSERT_EQ(served.size(), 41u);
    EXPECT_LT(served.find('B'), served.find('E') + 4) << "they take turns: " << served;
}

TEST_F(DeskTests, OneLongJobShutsNobodyOutWhileNeighboursKeepComing) {
    Bring({"house", 0}, 'o', 2, 50);
    const std::function<void(int)> come = [&](int visitor) {
        _desk.Do({"house", visitor}, [&, visitor](CloudBackend&) {
            if (visitor < 40) come(visitor + 1);
            return [] {};
        });
        Bring({"house", visitor}, 'n', 1, 1);
    };
    come(1);
    const std::string served = Served(42);
    ASSERT_EQ(served.size(), 42u);
    EXPECT_LT(served.rfind('o'), 10u) << served;
}

TEST_F(DeskTests, ClosesSoonHoweverMuchIsAsked) {
    constexpr int Many = 500;
    const auto visitor = std::make_shared<int>();
    Bring({"a loud house", 1}, 'x', Many, 20);
    _desk.Do({"a loud house", 1}, [visitor](CloudBackend&) { return [] {}; });
    const std::string served = Served(1);
    EXPECT_GT(served.size(), 10u) << "what can be done soon is done";
    EXPECT_LT(served.size(), static_cast<std::size_t>(Many));
    EXPECT_EQ(visitor.use_count(), 1) << "who waited for more is let go";
}
