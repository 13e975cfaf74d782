/*
 * Searches the list of live events by id or by modifier. Both searches compare values that
 * EventEntry::Setup fills in, so they find an event only after its Setup, and they need a list
 * without null entries.
 */
#include "game/backend/EventsData.h"

#include "engine/object/Reflect.h"
#include "game/backend/EventEntry.h"

REFLECT(Backend::EventsData)
    FIELD(Events)
END

namespace Backend {

Engine::Shared<EventEntry> EventsData::GetEvent(EventID id) const {
    const auto found = std::find_if(Events.begin(), Events.end(), [&](const auto& entry) { return entry->EventID == id; });
    return found == Events.end() ? nullptr : *found;
}

Engine::Shared<EventEntry> EventsData::GetActiveEvent(EventModifierType modifier) const {
    const auto found = std::find_if(
        Events.begin(), Events.end(), [&](const auto& entry) { return entry->EventModifierType == modifier && entry->IsEventActive(); });
    return found == Events.end() ? nullptr : *found;
}

}
