/*
 * Waits for a routine and reports what it throws under `where`.
 */
#include "game/battles/Guarded.h"

namespace Battles {

Engine::Routine Guarded(Engine::Routine routine, std::string where) {
    try {
        co_await std::move(routine);
    } catch (...) {
        Engine::Errors::ReportCurrent(where);
    }
}

}
