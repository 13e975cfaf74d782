#pragma once
#include <cstddef>
#include <cstdint>

namespace Engine {

// The place that says whether a thing still lives. Places are reused but never freed, so a stale handle may always look.
struct LifeSlot {
    std::uint32_t Generation = 0;
};

// What a Ref can point at: scene objects and components. Identity is the life slot and its generation, never the address.
class Referable {
public:
    Referable();
    virtual ~Referable();
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;
    // Things of one size lie side by side in memory, so that whoever goes through a crowd finds them quickly.
    static void* operator new(std::size_t size);
    static void operator delete(void* memory, std::size_t size);

    const LifeSlot* Life() const { return _life; }
    std::uint32_t Generation() const { return _generation; }
    // False once the thing is gone, though its memory may still be readable: a running method routine holds it.
    bool Lives() const { return _life->Generation == _generation; }
    // It has had its last callback, and goes at once.
    bool IsEnding() const { return _isEnding; }

protected:
    // From here on every handle reads none. The memory is freed with the last MemoryHold.
    void EndLife();

private:
    friend class Lifecycle;
    friend class MemoryHold;

    LifeSlot* _life;
    std::uint32_t _generation;
    int _holds = 0;
    bool _isEnding = false;
};

// Keeps the memory of a thing, not its life: after its end, its fields stay readable to whoever still runs in it.
class MemoryHold {
public:
    MemoryHold() = default;
    explicit MemoryHold(const Referable* thing);
    MemoryHold(const MemoryHold& other) : MemoryHold(other._thing) {}
    MemoryHold(MemoryHold&& other) noexcept : _thing(other._thing) { other._thing = nullptr; }
    MemoryHold& operator=(MemoryHold other) noexcept {
        const Referable* thing = _thing;
        _thing = other._thing;
        other._thing = thing;
        return *this;
    }
    ~MemoryHold();

private:
    const Referable* _thing = nullptr;
};

}
