#pragma once
#include "engine/object/Shared.h"
#include "game/backend/EventID.h"
#include "game/backend/EventModifierType.h"

#include <vector>

namespace Backend {

class EventEntry;

// The calendar of live events. In both searches the first of the list wins; none when there is none.
struct EventsData {
    Engine::Shared<EventEntry> GetEvent(EventID id) const;
    Engine::Shared<EventEntry> GetActiveEvent(EventModifierType modifier) const;

    std::vector<Engine::Shared<EventEntry>> Events;
};

}
