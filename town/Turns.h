#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <unordered_map>
#include <utility>

namespace Town {

// Who of all that wait is served next: whoever has used least time so far, of equals the one who came first. Who is new, or comes back, begins no
// lower than those who wait: nobody saves up time.
template <class Who>
class Turns {
public:
    bool IsEmpty() const { return _waiting.empty(); }

    // Whoever is here already keeps his place.
    void Wait(const Who& who) {
        Place& place = _places[who];
        if (std::exchange(place.IsHere, true)) return;
        place.Used = std::max(place.Used, _least);
        _waiting.emplace(std::pair(place.Used, ++_lastComer), who);
    }
    // He is served now, until he returns.
    Who Next() { return std::move(_waiting.extract(_waiting.begin()).mapped()); }
    // The same for whoever has waited longest, whatever he has used.
    Who Longest() {
        const auto came = [](const auto& each) { return each.first.second; };
        return std::move(_waiting.extract(std::ranges::min_element(_waiting, {}, came)).mapped());
    }
    void Return(const Who& who, double timeUsed, bool waitsAgain) {
        Place& place = _places[who];
        place.Used += timeUsed;
        place.IsHere = false;
        _least = std::max(_least, IsEmpty() ? place.Used : std::min(place.Used, _waiting.begin()->first.first));
        if (waitsAgain) Wait(who);
        if (_places.size() > _mostPlaces) ForgetWhoOwesNothing();
    }

private:
    struct Place {
        double Used = 0;
        bool IsHere = false;
    };
    void ForgetWhoOwesNothing() {
        std::erase_if(_places, [this](const auto& each) { return !each.second.IsHere && each.second.Used <= _least; });
        _mostPlaces = std::max<std::size_t>(1000, _places.size() * 2);
    }

    std::map<std::pair<double, std::uint64_t>, Who> _waiting;  // by what they have used, then by when they came
    std::unordered_map<Who, Place> _places;
    std::size_t _mostPlaces = 1000;
    std::uint64_t _lastComer = 0;
    double _least = 0;
};

}
