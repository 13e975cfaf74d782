#pragma once
#include "engine/object/Error.h"
#include "engine/object/Referable.h"

#include <cstddef>
#include <functional>
#include <type_traits>

namespace Engine {

// A handle to a scene object or component, also through an interface type. It reads none once the thing is gone; using
// none raises NullReferenceError. All nones are equal. T may be only declared where the handle is merely stored.
template <class T>
class Ref {
public:
    constexpr Ref() = default;
    constexpr Ref(std::nullptr_t) {}

    Ref(T* thing) {
        if (!thing) return;
        const Referable* referable;
        if constexpr (std::is_base_of_v<Referable, T>) referable = thing;
        else referable = dynamic_cast<const Referable*>(thing);
        if (!referable) return;
        _thing = thing;
        _life = referable->Life();
        _generation = referable->Generation();
    }

    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}

    // The thing, or null when it is gone.
    T* Get() const { return _life && _life->Generation == _generation ? _thing : nullptr; }
    explicit operator bool() const { return _life && _life->Generation == _generation; }

    T* operator->() const { return &**this; }
    T& operator*() const {
        T* thing = Get();
        if (!thing) ThrowNullReference(typeid(Ref).name());
        return *thing;
    }

    template <class U>
    bool operator==(const Ref<U>& other) const {
        return static_cast<bool>(*this) ? other && _life == other.Slot() : !other;
    }
    bool operator==(std::nullptr_t) const { return !*this; }
    bool operator==(const T* thing) const { return Get() == thing; }

    // For maps and sets, which must keep telling things apart after they are gone.
    const LifeSlot* Slot() const { return _life; }
    std::uint32_t Generation() const { return _generation; }

private:
    T* _thing = nullptr;
    const LifeSlot* _life = nullptr;
    std::uint32_t _generation = 0;
};

// Hash and equality by the handle itself: use both for every unordered container keyed by Ref.
struct RefHash {
    template <class T>
    std::size_t operator()(const Ref<T>& ref) const {
        return std::hash<const void*>()(ref.Slot()) * 31 + ref.Generation();
    }
};
struct SameRef {
    template <class T>
    bool operator()(const Ref<T>& a, const Ref<T>& b) const {
        return a.Slot() == b.Slot() && a.Generation() == b.Generation();
    }
};

// "Is a" at run time: none when the thing is gone or of another type.
template <class T, class U>
Ref<T> RefCast(const Ref<U>& ref) {
    return Ref<T>(dynamic_cast<T*>(ref.Get()));
}

}
