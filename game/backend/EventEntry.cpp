/*
 * Turns an event's texts into ids and dates and watches the clock for its start and end. Setup
 * must run first: until then the dates are invalid and IsEventActive is false. It announces the
 * event once and starts a routine that announces each later change, until CleanUp stops it.
 */
#include "game/backend/EventEntry.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/WorldSignals.h"

REFLECT(Backend::EventEntry)
    FIELD(Id)
    FIELD(Name)
    FIELD(Description)
    FIELD(StartDateUTC)
    FIELD(EndDateUTC)
    FIELD(EventTypeModifier)
    FIELD(ModifierValue)
    FIELD(RepeatsYearly)
END

namespace Backend {

using Engine::DateTime;
using ::Core::Signals::OnEventStateChanged;
using ::Core::Signals::Signals;
using ::Util::CoroutineManager::CoroutineManager;

// An id that this client doesn't know becomes None; the event is still set up and announced.
static EventID EventOf(const std::string& id) {
    if (id == "dungeons-update") return EventID::DungeonsUpdate;
    if (id == "abyssal-phase-weekend") return EventID::AbyssalPhaseWeekend;
    if (id == "abyssal-event") return EventID::AbyssalEvent;
    if (id == "abyssal-weapon-drop-chance") return EventID::AbyssalWeaponDropChance;
    if (id == "halloween-event") return EventID::HalloweenEvent;
    return EventID::None;
}

static EventModifierType ModifierOf(const std::string& text) {
    if (text == "extra_essence") return EventModifierType::ExtraEssence;
    if (text == "abyssal_weapon_drop_chance") return EventModifierType::AbyssalWeaponDropChance;
    return EventModifierType::None;
}

// Without an offset a date is meant as UTC.
static std::optional<DateTime> ParseUtc(const std::string& text) {
    const auto date = DateTime::ParseIso(text);
    if (!date) return std::nullopt;
    // Only a local date is converted. Any other keeps its clock reading and is merely marked as
    // UTC.
    return date->GetKind() == DateTime::Kind::Local ? date->ToUtc() : DateTime(date->Ticks(), DateTime::Kind::Utc);
}

void EventEntry::Setup() {
    EventID = EventOf(Id);
    EventModifierType = ModifierOf(EventTypeModifier);
    const auto start = ParseUtc(StartDateUTC), end = ParseUtc(EndDateUTC);
    // One unreadable date is enough to keep the event inactive.
    _datesValid = start && end;
    if (_datesValid) {
        _start = *start;
        _end = *end;
    }
    // Sent whether or not the event is active, and after the ids and dates are set, so listeners
    // can ask for the current state.
    Signals::Get<OnEventStateChanged>().Dispatch(Engine::SharedFromThis(this));
    _stateRoutine = CoroutineManager::StartRoutine(StateCheckRoutine());
}

void EventEntry::CleanUp() { CoroutineManager::StopRoutine(_stateRoutine); }

std::string EventEntry::ShownName() const {
    return ::Localization::LocalizationHelper::TryGetLocalizedString("Events/" + Id).value_or(Name);
}

bool EventEntry::IsEventActive() const {
    if (!_datesValid) return false;
    const DateTime now = DateTime::UtcNow();
    if (!RepeatsYearly) return now >= _start && now < _end;
    // For a yearly event only the length and the start's place in the year count. Take 20 December
    // to 5 January, on 2 January 2025: the start moves to 20 December 2025, which is ahead, so it
    // goes back to 2024. 13 days have passed, fewer than 16, so it is active.
    DateTime start = RebaseToYear(_start, now.Year());
    if (now < start) start = start.AddYears(-1);
    return now - start < _end - _start;
}

DateTime EventEntry::RebaseToYear(const DateTime& date, int year) {
    const DateTime moved = date.AddYears(year - date.Year());
    // Cuts off the fraction of a second.
    return DateTime(moved.Ticks() - moved.Ticks() % Engine::TimeSpan::TicksPerSecond, DateTime::Kind::Utc);
}

Engine::Routine EventEntry::StateCheckRoutine() {
    while (true) {
        // Read anew in each round, so the wait is for the opposite state each time.
        const bool wasActive = IsEventActive();
        co_await Engine::Until([this, wasActive] { return IsEventActive() != wasActive; });
        Signals::Get<OnEventStateChanged>().Dispatch(Engine::SharedFromThis(this));
    }
}

}
