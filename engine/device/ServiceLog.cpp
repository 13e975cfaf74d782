#include "engine/device/ServiceLog.h"

#include <mutex>
#include <utility>

namespace Engine {

static constexpr std::size_t KeptLines = 2000;

// The hang watchdog may still report while the process ends, so nothing here is ever destroyed.
struct ServiceLines {
    std::mutex Mutex;
    std::vector<std::string> Lines;
};
static ServiceLines& Record() {
    static auto& record = *new ServiceLines();
    return record;
}

void ServiceLog::Write(std::string line) {
    const std::lock_guard lock(Record().Mutex);
    auto& lines = Record().Lines;
    if (lines.size() == 2 * KeptLines) lines.erase(lines.begin(), lines.begin() + KeptLines);
    lines.push_back(std::move(line));
}

std::vector<std::string> ServiceLog::Take() {
    const std::lock_guard lock(Record().Mutex);
    return std::exchange(Record().Lines, {});
}

}
