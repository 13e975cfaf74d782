#include "engine/object/Referable.h"

#include "engine/object/Slabs.h"

#include <deque>
#include <vector>

namespace Engine {

namespace {

// Slots live to the end of the process: a handle may ask long after its thing, and its scene, are gone.
struct SlotPool {
    std::deque<LifeSlot> Slots;
    std::vector<LifeSlot*> Free;
};

SlotPool& Pool() {
    static auto& pool = *new SlotPool();
    return pool;
}

Slabs& Memory() {
    static auto& slabs = *new Slabs();
    return slabs;
}

#if __has_feature(address_sanitizer)  // which watches only what comes from the system
constexpr std::size_t LargestOnSlabs = 0;
#else
constexpr std::size_t LargestOnSlabs = Slabs::Largest;
#endif

}

void* Referable::operator new(std::size_t size) { return size <= LargestOnSlabs ? Memory().Take(size) : ::operator new(size); }
void Referable::operator delete(void* memory, std::size_t size) {
    if (size <= LargestOnSlabs) Memory().GiveBack(memory);
    else ::operator delete(memory);
}

Referable::Referable() {
    SlotPool& pool = Pool();
    if (pool.Free.empty()) _life = &pool.Slots.emplace_back();
    else {
        _life = pool.Free.back();
        pool.Free.pop_back();
    }
    _generation = _life->Generation;
}

Referable::~Referable() { EndLife(); }

void Referable::EndLife() {
    if (!Lives()) return;
    ++_life->Generation;
    Pool().Free.push_back(_life);
}

MemoryHold::MemoryHold(const Referable* thing) : _thing(thing) {
    if (thing) ++const_cast<Referable*>(thing)->_holds;
}

MemoryHold::~MemoryHold() {
    if (_thing && --const_cast<Referable*>(_thing)->_holds == 0) delete _thing;
}

}
