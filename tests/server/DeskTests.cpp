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
                return [] {};
            });
    }
    std::string Served() {
        _isOpen.set_value();
        _desk.Close();
        return _served;
    }

    std::promise<void> _isOpen;
    std::string _served;
    Town::Desk _desk;
};

TEST_F(DeskTests, AQuietOneWaitsNeitherForALoudOneNorForHisNeighbours) {
    for (int visitor = 1; visitor <= 10; ++visitor) Bring({"a loud house", visitor}, 'x', 4, 3);
    Bring({"a loud house", 11}, 'n', 2, 0);
    Bring({"a quiet house", 12}, 'q', 3, 0);
    const std::string served = Served();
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
    const std::string served = Served();
    EXPECT_LE(served.find('B'), served.find("EEEE")) << "they take turns: " << served;
}
