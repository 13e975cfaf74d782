/*
 * Awaits a routine; success ends it there, while an exception is reported under `where` and then
 * `instead` runs, if given.
 */
#include "game/core/Guarded.h"

namespace Core {

Engine::Routine Guarded(Engine::Routine routine, std::string where, std::function<void()> instead) {
    try {
        co_await std::move(routine);
        co_return;
    } catch (...) {
        Engine::Errors::ReportCurrent(where);
    }
    if (instead) instead();
}

}
