/*
 * Takes up to 64 entries of the current call stack and joins their names, leaving out entry 0,
 * which is StackTrace itself.
 */
#include "engine/object/StackTrace.h"

#include <cstdlib>
#include <execinfo.h>
#include <memory>

namespace Engine {

std::string StackTrace() {
    void* calls[64];
    const int count = backtrace(calls, static_cast<int>(std::size(calls)));
    // The names come as one allocated block, so a single free releases them all; if there is none,
    // the trace stays empty.
    const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(calls, count), &std::free);
    std::string trace;
    for (int i = 1; names && i < count; ++i) trace += std::string(i > 1 ? "\n" : "") + names.get()[i];
    return trace;
}

}
