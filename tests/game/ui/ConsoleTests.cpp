/*
 * Drives the developer consoles as their user would: registering and clicking actions, filtering
 * the log, and searching live objects to edit a field. Each test starts with OpenConsoles, which
 * sets the static IsKept flags and loads a small scene, and then works through the static Instance
 * of a console. After opening, logging or searching, a test lets frames pass before it reads the
 * lists.
 */
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/ui/TextField.h"
#include "game/ui/framework/NewContentPopup.h"
#include "game/ui/framework/consoles/ActionConsole.h"
#include "game/ui/framework/consoles/ActionEntry.h"
#include "game/ui/framework/consoles/GameObjectInspector.h"
#include "game/ui/framework/consoles/HierarchyEntry.h"
#include "game/ui/framework/consoles/HierarchyViewer.h"
#include "game/ui/framework/consoles/LogAndActionConsole.h"
#include "game/ui/framework/consoles/LogConsole.h"
#include "game/ui/framework/consoles/LogEntry.h"
#include "tests/game/ui/InterfaceTest.h"

using namespace UI::Cheats;

class ConsoleTests : public InterfaceTest {
protected:
    // The flags are static and would outlive the test, so kept consoles could turn up in a later
    // one.
    ~ConsoleTests() override { LogAndActionConsole::IsKept = HierarchyViewer::IsKept = false; }
    void OpenConsoles(bool areKept) {
        // The flags go first, so that they already hold when the scene brings its consoles to
        // life.
        LogAndActionConsole::IsKept = HierarchyViewer::IsKept = areKept;
        OpenScene(R"(
objects:
  Canvas:
    Canvas:
    CanvasScaler: {like: screen}
    children:
      Console: {template: developer/Console}
      Viewer: {template: developer/HierarchyViewer}
  Door:
    NewContentPopup: {_scrollSpeed: 7}
    children: {Lock: {position: 1 2}}
)");
        // Consoles that aren't kept have left the canvas after these frames; PlayersHaveNone
        // counts on it.
        Frames(2);
    }
};

TEST_F(ConsoleTests, PlayersHaveNone) {
    OpenConsoles(false);
    // With no console there, registering and opening must still be harmless calls.
    ActionConsole::RegisterAction("Gold", {});
    ActionConsole::Open();
    EXPECT_FALSE(LogAndActionConsole::Instance);
    EXPECT_FALSE(HierarchyViewer::Instance);
    EXPECT_EQ(Thing("Canvas")->ChildCount(), 0);
}

TEST_F(ConsoleTests, ActionsAreListedByCategory) {
    OpenConsoles(true);
    std::string done;
    const auto owner = Engine::MakeShared<Engine::SharedObject>();
    const auto note = [&](const char* text) { return ActionConsole::Action{owner, [&done, text] { done += text; }}; };
    ActionConsole::RegisterAction("Sleep", note("s"));
    ActionConsole::RegisterAction("Gold", note("g"));
    ActionConsole::RegisterAction("World", "Rain", note("r"));
    ActionConsole::RegisterAction("World", "Fog", note("f"));
    ActionConsole::RegisterAction("World", "Fog", note("!"));
    // A repeated name is handled in two ways: the later Gold replaces the earlier one, so G is
    // noted and not g, while inside a category the first Fog stays, so f is noted and not the
    // exclamation mark.
    ActionConsole::RegisterAction("Gold", note("G"));
    ActionConsole::Open();
    Frames(3);
    const auto& entries = ActionConsole::Instance->Entries();
    std::string order;
    for (const auto& entry : entries) order += entry->Identifier + " ";
    // World, a category, precedes the loose actions, which are sorted by name: Sleep was
    // registered before Gold but follows it.
    EXPECT_EQ(order, "World Gold Sleep ");
    for (const auto& entry : entries) entry->OnClick();
    // Rain was registered first, yet the first child is Fog, as children are sorted too.
    entries[0]->ChildEntries[0]->OnClick();
    // The click on World itself adds no letter: G and s come from the loop, f from the child.
    EXPECT_EQ(done, "Gsf");
    EXPECT_TRUE(entries[0]->ChildEntries[0]->Owner().IsActiveInHierarchy());
    ActionConsole::UnregisterAction("World", "Fog");
    ActionConsole::UnregisterAction("World", "Rain");
    // A category goes with its last action, which leaves Gold and Sleep. No frame passes before
    // the check, so the removal must be immediate.
    EXPECT_EQ(entries.size(), 2u);
}

TEST_F(ConsoleTests, TheLogIsListedByKind) {
    OpenConsoles(true);
    LogAndActionConsole::Instance->OpenLogConsole();
    Frames(2);
    // Anything logged while the scene opened would spoil the exact texts compared below.
    LogConsole::Instance->Clear();
    Engine::Log::Info("the door creaks");
    Engine::Log::Warning("the lock is old");
    Frames(2);
    // Joins the messages of active rows only, since a row hidden by a filter may still be in the
    // list.
    const auto shown = [] {
        std::string texts;
        for (const auto& entry : LogConsole::Instance->Entries())
            if (entry->Owner().IsActive()) texts += entry->LogMessage().LogString + ";";
        return texts;
    };
    EXPECT_EQ(shown(), "the door creaks;the lock is old;");
    UI::Cheats::LogMessage onTheMinute;
    onTheMinute.Time = Engine::DateTime(2026, 1, 2, 3, 4);
    EXPECT_EQ(onTheMinute.GetTimeString(), "03:04:00.000");
    LogConsole::Instance->ToggleShowNormal();
    EXPECT_EQ(shown(), "the lock is old;");
    LogConsole::Instance->ToggleShowNormal();
    // A pause only delays: the message logged during it is missing at first and joins the list
    // once the console runs again.
    LogConsole::Instance->TogglePaused();
    Engine::Log::Info("somebody knocks");
    Frames(2);
    EXPECT_EQ(shown(), "the door creaks;the lock is old;");
    LogConsole::Instance->TogglePaused();
    Frames(2);
    EXPECT_EQ(shown(), "the door creaks;the lock is old;somebody knocks;");
}

TEST_F(ConsoleTests, LiveObjectsAreFoundAndChanged) {
    OpenConsoles(true);
    const auto viewer = HierarchyViewer::Instance;
    viewer->Open();
    Frames(4);
    // The text is set without an event, so the refresh has to be requested by hand.
    const auto search = [&](const char* text) {
        Thing("Search")->Get<Engine::TextField>()->SetTextWithoutEvent(text);
        viewer->RefreshEntries();
        Frames(4);
        std::string names;
        for (const auto& entry : viewer->Entries())
            if (entry->GameObject) names += entry->GameObject->Name() + " ";  // its own rows come and go
        return names;
    };
    EXPECT_EQ(search("lock"), "Lock ");
    EXPECT_NE(search("t:Object").find("Lock "), std::string::npos) << "things are objects, too";
    EXPECT_EQ(search("t:NewContentPopup"), "Door ");
    viewer->Entries().at(0)->Expand();
    viewer->Entries().at(0)->InspectGameObject();
    Frames(2);
    const auto popup = Find<UI::NewContentPopup>();
    const auto sections = viewer->GameObjectInspector()->ComponentInspectors();
    ASSERT_EQ(sections.size(), 1u);
    for (const auto& field : sections[0]->Fields()) {
        if (field->MemberInfo.Name() != "_scrollSpeed") continue;
        const auto edited = Engine::RefCast<RuntimeInspector::ComponentInspectorStringField>(field);
        // The field starts at 7. A text that is no number goes in first, and 12 must still arrive
        // after it.
        edited->SetField("fast");
        edited->SetField("12");
        // The cast is unchecked, so it must match the member's real type, here float.
        EXPECT_EQ(*static_cast<float*>(field->MemberInfo.Read(popup.Get()).get()), 12);
        // Success leaves here; falling out of the loop means that no field had the name.
        return;
    }
    FAIL() << "the speed isn't listed";
}
