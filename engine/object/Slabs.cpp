#include "engine/object/Slabs.h"

#include <cstdint>
#include <cstdlib>
#include <new>
#include <utility>

namespace Engine {

// Each begins at a multiple of this, so that a thing's place tells its slab. So large a block goes back to the system at once.
static constexpr std::size_t SlabSize = 256 * 1024;

struct Slabs::Slab {
    std::size_t ThingSize;
    std::size_t Count = 0;
    std::size_t Untouched = 64;                 // where the room begins that was never taken
    void* Freed = nullptr;                      // each begins with the place of the next one
    Slab *Next = nullptr, *Previous = nullptr;  // among those with room for things of this size

    bool HasRoom() const { return Freed || Untouched + ThingSize <= SlabSize; }
    void* Take() {
        ++Count;
        if (Freed) return std::exchange(Freed, *static_cast<void**>(Freed));
        return reinterpret_cast<std::byte*>(this) + std::exchange(Untouched, Untouched + ThingSize);
    }
};

void Slabs::Link(Slab& slab) {
    slab.Next = std::exchange(_withRoom[slab.ThingSize / Step], &slab);
    if (slab.Next) slab.Next->Previous = &slab;
}

void Slabs::Unlink(Slab& slab) {
    (slab.Previous ? slab.Previous->Next : _withRoom[slab.ThingSize / Step]) = slab.Next;
    if (slab.Next) slab.Next->Previous = slab.Previous;
    slab.Next = slab.Previous = nullptr;
}

void* Slabs::Take(std::size_t size) {
    const std::size_t rounded = (size + Step - 1) / Step * Step;
    if (!_withRoom[rounded / Step]) {
        void* const memory = std::aligned_alloc(SlabSize, SlabSize);
        if (!memory) throw std::bad_alloc();
        Link(*new (memory) Slab{.ThingSize = rounded});
    }
    Slab& slab = *_withRoom[rounded / Step];
    void* const thing = slab.Take();
    if (!slab.HasRoom()) Unlink(slab);
    return thing;
}

void Slabs::GiveBack(void* thing) {
    Slab& slab = *reinterpret_cast<Slab*>(reinterpret_cast<std::uintptr_t>(thing) & ~(SlabSize - 1));
    if (!slab.HasRoom()) Link(slab);
    *static_cast<void**>(thing) = std::exchange(slab.Freed, thing);
    const bool isOnlyOne = !slab.Next && !slab.Previous;  // stays, for things that come and go
    if (--slab.Count > 0 || isOnlyOne) return;
    Unlink(slab);
    std::free(&slab);
}

}
