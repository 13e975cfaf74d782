#pragma once
#include <atomic>
#include <cstddef>

namespace Engine {

// What somebody holds of the memory that all connections of a process have for long texts: from the first byte that has come until it is answered,
// or sent. However he ends, all of it is given back.
class HeldMemory {
public:
    // What some hold together, those of one address for example. None of them alone can be the one who takes it all from others.
    using Sum = std::atomic<std::size_t>;
    explicit HeldMemory(Sum* neighbours = nullptr) : _neighbours(neighbours) {}
    HeldMemory(const HeldMemory&) = delete;
    ~HeldMemory() { Count(0); }

    // False when all together hold too much, and he should be the one to go. Who holds little is always served.
    [[nodiscard]] bool Take(std::size_t bytes) {
        Count(_bytes + bytes);
        return _bytes <= Little || (_all <= MostInAll && (!_neighbours || *_neighbours <= MostOfNeighbours));
    }
    void GiveBack(std::size_t bytes) { Count(_bytes - bytes); }
    std::size_t Bytes() const { return _bytes; }

private:
    static constexpr std::size_t Little = 100'000, MostInAll = 500'000'000, MostOfNeighbours = MostInAll / 5;
    void Count(std::size_t bytes) {
        const auto counted = [](std::size_t held) { return held <= Little ? 0 : held; };
        const std::size_t more = counted(bytes) - counted(_bytes);
        _all += more;
        if (_neighbours) *_neighbours += more;
        _bytes = bytes;
    }

    inline static Sum _all = 0;
    Sum* const _neighbours;
    std::size_t _bytes = 0;
};

}
