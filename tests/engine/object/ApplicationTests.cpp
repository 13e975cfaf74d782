/*
 * Checks the application's own life: pausing, focus, quitting, the clock during a pause, the
 * device's id and the last writes. A listener component writes each callback into one shared list,
 * and so do the registered last writes, so a single comparison shows the order across both. The
 * tests that use the list clear it first, since it outlives them.
 */
#include "engine/object/Application.h"
#include "engine/Engine.h"
#include "engine/object/Loop.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class ApplicationTests : public GameTest {};

static std::vector<std::string> heard;

class LifeListener : public Component {
protected:
    void OnFrame() override { heard.push_back("frame"); }
    void OnApplicationPaused(bool paused) override { heard.push_back(paused ? "paused" : "resumed"); }
    void OnApplicationFocused(bool focused) override { heard.push_back(focused ? "focused" : "unfocused"); }
    void OnApplicationQuit() override { heard.push_back("quit"); }
    void OnDisabled() override { heard.push_back("disabled"); }
    void OnDestroyed() override { heard.push_back("destroyed"); }

    REFLECTED
};
REFLECT(LifeListener, Engine::Component)
END

TEST_F(ApplicationTests, PausesAndEndsInOrder) {
    heard.clear();
    Object::Create("Listener")->Add<LifeListener>();
    // Last writes run at every pause and once more when the engine ends, after the objects are
    // destroyed. That is why "written" stands twice in the list below.
    Application::AddLastWrite([] { heard.push_back("written"); });
    Application::SetPaused(false);
    Application::SetFocused(true);
    EXPECT_TRUE(heard.empty()) << "no resume without a pause, no news without a change";

    Application::RunFrame();
    Application::SetPaused(true);
    // Adds no "frame" to the list, as components aren't called while paused.
    Application::RunFrame();
    Application::SetPaused(false);
    Application::Quit();
    EXPECT_FALSE(Application::RunFrame());
    StopEngine();
    EXPECT_EQ(heard, (std::vector<std::string>{"frame", "paused", "written", "resumed", "quit", "disabled", "destroyed", "written"}));
}

TEST_F(ApplicationTests, GameTimeStandsStillWhilePaused) {
    Frames(1);
    const double before = Time::Now(), realBefore = Time::UnscaledNow();
    Application::SetPaused(true);
    // These 60 seconds fall into the pause: game time gains only the later 0.02, unscaled time all
    // 60.02.
    Clock.Advance(60);
    Application::SetPaused(false);
    Clock.Advance(0.02);
    Loop::RunFrame();
    EXPECT_NEAR(Time::Now() - before, 0.02, 1e-6);
    EXPECT_NEAR(Time::UnscaledNow() - realBefore, 60.02, 1e-6);
}

TEST_F(ApplicationTests, TheDeviceKeepsItsId) {
    const std::string id = Application::DeviceId();
    EXPECT_EQ(id.size(), 36u);
    // A new engine with the same options has to find the id again, so it can't live in the
    // engine's memory alone.
    StopEngine();
    StartEngine(EngineOptions(Options()));
    EXPECT_EQ(Application::DeviceId(), id);
}

TEST_F(ApplicationTests, EndingAtOnceLosesNoWritesAndCallsNobody) {
    heard.clear();
    Object::Create("Listener")->Add<LifeListener>();
    Application::AddLastWrite([] { heard.push_back("written"); });
    // Takes the place of the real end of the process, which would take the test along. No quit,
    // disabled or destroyed is heard on this way out.
    Application::SetProcessEnd([] { heard.push_back("ended"); });
    Application::EndAtOnce();
    EXPECT_EQ(heard, (std::vector<std::string>{"written", "ended"}));
}
