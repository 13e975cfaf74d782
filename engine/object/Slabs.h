#pragma once
#include <array>
#include <cstddef>

namespace Engine {

// Memory for things that each frame walks through: those of one size lie side by side. A slab goes back to the system with the last thing on
// it, for while a world opens, four times as many things are built as stay.
class Slabs {
public:
    static constexpr std::size_t Largest = 2048;

    void* Take(std::size_t size);
    void GiveBack(void* thing);

private:
    struct Slab;
    void Link(Slab& slab);
    void Unlink(Slab& slab);

    static constexpr std::size_t Step = 16;  // sizes in between are rounded up
    std::array<Slab*, Largest / Step + 1> _withRoom{};
};

}
