#pragma once
#include <atomic>
#include <cstddef>

namespace Engine {

// What somebody holds of the memory that all connections of a process have for long texts: from the first byte that has come until it is answered,
// or sent. However he ends, all of it is given back.
class HeldMemory {
public:
    HeldMemory() = default;
    HeldMemory(const HeldMemory&) = delete;
    ~HeldMemory() { Count(0); }

    // False when all together hold too much, and he should be the one to go. Who holds little is always served.
    [[nodiscard]] bool Take(std::size_t bytes) {
        Count(_bytes + bytes);
        return _bytes <= Little || _all <= MostInAll;
    }
    void GiveBack(std::size_t bytes) { Count(_bytes - bytes); }
    std::size_t Bytes() const { return _bytes; }

private:
    static constexpr std::size_t Little = 100'000, MostInAll = 500'000'000;
    void Count(std::size_t bytes) {
        const auto counted = [](std::size_t held) { return held <= Little ? 0 : held; };
        _all += counted(bytes) - counted(_bytes);
        _bytes = bytes;
    }

    inline static std::atomic<std::size_t> _all = 0;
    std::size_t _bytes = 0;
};

}
