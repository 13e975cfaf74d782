/*
 * Keeps a purse for each name, refilled by the time passed whenever it is asked for.
 */
#include "engine/cloud/Allowance.h"

#include <algorithm>

namespace Engine {

double Allowance::Refill(const Purse& purse, Clock::time_point now) const {
    const double seconds = std::max(std::chrono::duration<double>(now - purse.Counted).count(), 0.0);  // a clock may be set back
    return std::min(_atOnce, purse.Left + seconds * _perMinute / 60);
}

bool Allowance::Take(const std::string& who, double amount, Clock::time_point now) {
    const std::lock_guard lock(_mutex);
    if (_purses.size() > _mostPurses) {
        // Full purses can go: a new one starts just as full.
        std::erase_if(_purses, [&](const auto& each) { return Refill(each.second, now) >= _atOnce; });
        _mostPurses = std::max<std::size_t>(1000, _purses.size() * 2);
    }
    Purse& purse = _purses.try_emplace(who, _atOnce, now).first->second;
    purse = {Refill(purse, now), now};
    if (purse.Left <= 0) return false;
    // With 60 a minute, taking 100 from 10 leaves -60, not -90, so a debt is paid off within a
    // minute.
    purse.Left = std::max(purse.Left - amount, -_perMinute);
    return true;
}

}
