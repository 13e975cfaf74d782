/*
 * Feeds calendars of events to the client through a simulated backend, moves the clock and checks
 * which start and end signals come out. Fetch() installs the reply and runs the request, a
 * listener writes each signal into one static list, and Signals() runs a frame and empties that
 * list. The clock must therefore be set before Fetch() or Signals(). Other tests build event
 * entries and bootstrap data directly, to check yearly repetition and the reading of damaged JSON.
 */
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/VersionStatus.h"
#include "game/core/signals/WorldSignals.h"
#include "tests/game/backend/BackendTest.h"

using Backend::ClientBootstrapData;
using Backend::EventEntry;
using Backend::EventModifierType;
using Engine::Cloud;
using Engine::DateTime;
using Engine::Shared;
using Engine::Value;
using testing::ElementsAre;
using testing::IsEmpty;

static std::vector<std::string> signals;
// The state is asked while the signal is being delivered, so the text shows what a listener would
// see at that moment.
static void OnEvent(Shared<EventEntry> event) { signals.push_back(event->Id + (event->IsEventActive() ? " on" : " off")); }

class LiveEventTests : public BackendTest {
protected:
    LiveEventTests() {
        // The list is static and outlives the fixture, so what an earlier test left is dropped
        // here.
        signals.clear();
        Core::Signals::Signals::Get<Core::Signals::OnEventStateChanged>().AddListener(Engine::Bind<&OnEvent>());
    }
    ~LiveEventTests() override { Core::Signals::Signals::Init(); }
    void SetTime(const char* iso) { Clock.SetUtcTicks(DateTime::ParseIso(iso).value().Ticks()); }

    // The backend sends a calendar of these events.
    struct Event {
        const char *Id, *Start, *End;
        bool IsYearly = false;
        const char* Modifier = "";
    };
    void Fetch(const std::vector<Event>& events) {
        Value::List list;
        for (const auto& event : events)
            list.push_back(Value::MapOf({{"Id", event.Id}, {"StartDateUTC", event.Start}, {"EndDateUTC", event.End},
                {"RepeatsYearly", event.IsYearly}, {"EventTypeModifier", event.Modifier}}));
        // An empty value ends the list in each calendar, so the tests also show that such an entry
        // doesn't disturb its neighbours.
        list.push_back({});
        Cloud::Simulated.Answer = [list](const std::string&, const Value&) {
            return Value::MapOf({{"events", Value::MapOf({{"events", list}})}});
        };
        Backend->GetClientBootstrapData({}, Failed());
        Frames(1);
    }
    std::vector<std::string> Signals() {
        Frames(1);
        // Taking the list leaves it empty, so that an expectation sees only what came since the
        // last call.
        return std::exchange(signals, {});
    }
};

TEST_F(LiveEventTests, EachStartAndEndIsToldOnce) {
    SetTime("2024-06-01T11:59:59.5Z");
    // 14:00:02+02:00 is 12:00:02 UTC, so the event lasts two seconds. The other one has a start
    // that is no date: it is announced as off and stays so.
    Fetch({{"abyssal-event", "2024-06-01T12:00:00Z", "2024-06-01T14:00:02+02:00"}, {"unreadable", "soon", "2024-06-02"}});
    EXPECT_THAT(Signals(), ElementsAre("abyssal-event off", "unreadable off"));
    // The clock stands near 11:59:59.94 after this, still before the start. The 0.2 seconds below
    // carry it past noon.
    Seconds(0.4);
    EXPECT_THAT(Signals(), IsEmpty());
    Seconds(0.2);
    EXPECT_THAT(Signals(), ElementsAre("abyssal-event on"));
    SetTime("2024-06-01T12:00:01.9Z");
    EXPECT_THAT(Signals(), IsEmpty());
    // A frame lasts 0.02 seconds, so the one that Signals() runs brings the clock to exactly
    // 12:00:02, the end.
    SetTime("2024-06-01T12:00:01.98Z");
    EXPECT_THAT(Signals(), ElementsAre("abyssal-event off")) << "the end itself is outside";
    Seconds(5);
    EXPECT_THAT(Signals(), IsEmpty());
}

TEST_F(LiveEventTests, YearlyEventsComeBackOnTheirDays) {
    // December 20 to January 5 crosses the new year: January 2, 2025 belongs to the period that
    // began in 2024, and January 5 is already outside. A start on February 29 counts from the 28th
    // in 2025, which has no 29th, but in the leap year 2028 the 28th is still too early. The last
    // row uses the first and last years a date can have, where moving by a year could leave the
    // range.
    const struct {
        const char *Start, *End, *Now;
        bool IsActive;
    } cases[] = {
        {"2024-10-25T00:00:00Z", "2024-11-02T00:00:00Z", "2025-10-30T12:00:00Z", true},
        {"2024-10-25T00:00:00Z", "2024-11-02T00:00:00Z", "2025-11-03T00:00:00Z", false},
        {"2024-10-25T00:00:00Z", "2024-11-02T00:00:00Z", "2025-10-24T23:59:59Z", false},
        {"2023-12-20", "2024-01-05", "2025-01-02T00:00:00Z", true},
        {"2023-12-20", "2024-01-05", "2025-01-05T00:00:00Z", false},
        {"2023-12-20", "2024-01-05", "2025-12-25T00:00:00Z", true},
        {"2024-02-29", "2024-03-02", "2025-02-28T00:00:00Z", true},
        {"2024-02-29", "2024-03-02", "2025-03-02T00:00:00Z", false},
        {"2024-02-29", "2024-03-02", "2028-02-28T23:00:00Z", false},
        {"0001-01-01", "9999-12-31", "2025-01-01T00:00:00Z", true},
    };
    for (const auto& each : cases) {
        SetTime(each.Now);
        const auto event = Engine::MakeShared<EventEntry>();
        event->StartDateUTC = each.Start;
        event->EndDateUTC = each.End;
        event->RepeatsYearly = true;
        // These entries don't come from a calendar, so the loop itself calls Setup() once the
        // fields are filled, and CleanUp() after the question.
        event->Setup();
        EXPECT_EQ(event->IsEventActive(), each.IsActive) << each.Start << " at " << each.Now;
        event->CleanUp();
    }
}

TEST_F(LiveEventTests, ANewCalendarSilencesTheOldOne) {
    SetTime("2024-06-01T00:00:00Z");
    Fetch({{"halloween-event", "2024-06-02", "2024-06-03"}});
    const auto old = Backend->CachedBootstrapData();
    EXPECT_EQ(old->Events->GetEvent(Backend::EventID::HalloweenEvent)->Id, "halloween-event");
    // Drops the notice about the first calendar, so that the next expectation sees only the
    // second.
    Signals();
    Fetch({{"Halloween-Event", "2024-06-02", "2024-06-03", false, "extra_essence"},
        {"later", "2024-06-02T12:00:00Z", "2024-06-03", false, "extra_essence"}});
    EXPECT_THAT(Signals(), ElementsAre("Halloween-Event off", "later off"));
    // This refers into the calendar that the client has cached, so no other Fetch() may come
    // between here and the last use of it.
    const auto& events = *Backend->CachedBootstrapData()->Events;
    EXPECT_FALSE(events.GetEvent(Backend::EventID::HalloweenEvent)) << "ids are exact";
    EXPECT_FALSE(events.GetActiveEvent(EventModifierType::ExtraEssence));
    SetTime("2024-06-02T13:00:00Z");
    EXPECT_THAT(Signals(), ElementsAre("Halloween-Event on", "later on")) << "nothing of the old one";
    // Both events are active and have this modifier; the one that stands first in the calendar is
    // given.
    EXPECT_EQ(events.GetActiveEvent(EventModifierType::ExtraEssence)->Id, "Halloween-Event");
    // Whoever holds an entry may still ask it.
    EXPECT_TRUE(old->Events->Events.at(0)->IsEventActive());
}

TEST_F(LiveEventTests, BootstrapDataKeepWhatCanBeRead) {
    const auto read = [](const char* json) { return ClientBootstrapData(Value::FromJson(json)); };
    const auto empty = read("{}");
    EXPECT_FALSE(empty.VersionStatus || empty.PVPSeasonData || empty.Events);
    EXPECT_THAT(empty.DevNews, IsEmpty());
    // Two of the seven news entries remain. "a" is complete, and the last one is read although its
    // seconds are a string and it has no id. The others fall out: seconds that are no number,
    // missing nanoseconds, a bare 7, and seconds far beyond any date.
    const auto data = read(R"({"versionStatus":{"isSupported":"true","shouldUpdate":true,"message":3},"devNews":[
        {"id":"a","date":{"_seconds":10,"_nanoseconds":0},"title":"A"}, {"id":"b","date":{"_seconds":"x","_nanoseconds":0}}, {"id":"c","date":{"_seconds":5}}, 7,
        {"id":"d","date":{"_seconds":9223372036854775807,"_nanoseconds":0}}, {"date":{"_seconds":"5","_nanoseconds":500},"title":"E","message":"m"}]})");
    EXPECT_FALSE(data.VersionStatus->IsSupported) << "only the boolean counts";
    EXPECT_TRUE(data.VersionStatus->ShouldUpdate);
    EXPECT_EQ(data.VersionStatus->Message, "");
    ASSERT_EQ(data.DevNews.size(), 2u);
    EXPECT_TRUE(data.DevNews[1].CompareTo(data.DevNews[0]) < 0);
}
