#pragma once
#include <algorithm>
#include <atomic>
#include <cstddef>
#include <memory>

namespace Engine {

// What somebody holds of the memory that all connections of a process have for texts: from the first byte that has come until it is answered, or
// sent. However he ends, all of it is given back. Any thread may take.
class HeldMemory {
public:
    // What some hold together, those of one address for example. None of them alone can be the one who takes it all from others.
    // With a sign: what one thread gives back may be counted before another has counted that it was taken.
    using Sum = std::atomic<std::ptrdiff_t>;
    explicit HeldMemory(std::shared_ptr<Sum> neighbours = nullptr) : _neighbours(std::move(neighbours)) {}
    HeldMemory(const HeldMemory&) = delete;
    ~HeldMemory() { GiveBack(_bytes); }

    // False when all together hold too much, and he should be the one to go. Who holds little is always served.
    [[nodiscard]] bool Take(std::size_t bytes) {
        const std::size_t before = _bytes.fetch_add(bytes);
        Count(before, before + bytes);
        // No neighbours hold more than a fifth of what is left: however many addresses somebody has, there is some for others.
        return before + bytes <= Little || _all + (_neighbours ? 5 * *_neighbours : 0) <= MostInAll;
    }
    void GiveBack(std::size_t bytes) {
        const std::size_t before = _bytes.fetch_sub(bytes);
        Count(before, before - bytes);
    }
    std::size_t Bytes() const { return _bytes; }

private:
    static constexpr std::size_t Little = 50'000;  // of each is his own, and counted nowhere else
    static constexpr std::ptrdiff_t MostInAll = 500'000'000;
    void Count(std::size_t before, std::size_t now) {
        const auto counted = [](std::size_t held) { return static_cast<std::ptrdiff_t>(std::max(held, Little) - Little); };
        const std::ptrdiff_t more = counted(now) - counted(before);
        _all += more;
        if (_neighbours) *_neighbours += more;
    }

    inline static Sum _all = 0;
    const std::shared_ptr<Sum> _neighbours;
    std::atomic<std::size_t> _bytes = 0;
};

}
