#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

// What all listeners have in common, whatever they are told.
class AnyHandler {
public:
    using AnyCall = void (*)();

    AnyHandler() = default;  // nobody
    AnyHandler(const void* tag, void* object, Ref<const Referable> referable, std::shared_ptr<const void> shared, AnyCall call)
        : _tag(tag), _object(object), _referable(referable), _shared(std::move(shared)), _call(call) {}

    bool operator==(const AnyHandler& other) const {
        return _tag == other._tag && _object == other._object && SameRef()(_referable, other._referable);
    }
    // False once the component has heard that it is destroyed.
    bool Lives() const {
        if (!_referable.Slot()) return _tag != nullptr;
        const Referable* const referable = _referable.Get();
        return referable && !referable->IsEnding();
    }
    const void* Tag() const { return _tag; }
    const void* Object() const { return _object; }
    template <class... Arguments>
    void Tell(Arguments... arguments) const {
        reinterpret_cast<void (*)(void*, Arguments...)>(_call)(_object, std::forward<Arguments>(arguments)...);
    }

private:
    const void* _tag = nullptr;
    void* _object = nullptr;
    Ref<const Referable> _referable;
    std::shared_ptr<const void> _shared;
    AnyCall _call = nullptr;
};

// One listener: an object and one of its methods, comparable, so that it can be made anew to remove it:
// `event.Remove(Bind<&Shop::OnNewDay>(this))`. A component is held by handle, a shared object is kept alive.
template <class... Arguments>
class Handler : public AnyHandler {
public:
    using Call = void (*)(void* object, Arguments... arguments);

    Handler(const void* tag, void* object, Ref<const Referable> referable, std::shared_ptr<const void> shared, Call call)
        : AnyHandler(tag, object, referable, std::move(shared), reinterpret_cast<AnyCall>(call)) {}
    void operator()(Arguments... arguments) const { Tell<Arguments...>(std::forward<Arguments>(arguments)...); }
};

namespace Detail {
// One address per method. A variable, since the linker may merge functions with equal code.
template <auto Method>
inline char MethodTag = 0;

template <class T>
struct MethodTraits;
template <class C, class R, class... A>
struct MethodTraits<R (C::*)(A...)> {
    using Class = C;
    using HandlerType = Handler<A...>;
    template <auto Method>
    static void Invoke(void* object, A... arguments) {
        (static_cast<C*>(object)->*Method)(std::forward<A>(arguments)...);
    }
};
template <class C, class R, class... A>
struct MethodTraits<R (C::*)(A...) const> {
    using Class = const C;
    using HandlerType = Handler<A...>;
    template <auto Method>
    static void Invoke(void* object, A... arguments) {
        (static_cast<const C*>(object)->*Method)(std::forward<A>(arguments)...);
    }
};
template <class R, class... A>
struct MethodTraits<R (*)(A...)> {
    using HandlerType = Handler<A...>;
    template <auto Function>
    static void Invoke(void*, A... arguments) {
        Function(std::forward<A>(arguments)...);
    }
};
}

// A method of an object as a listener: Bind<&Class::Method>(this).
template <auto Method, class T>
auto Bind(T* object) {
    using Traits = Detail::MethodTraits<decltype(Method)>;
    typename Traits::Class* target = object;
    void* address = const_cast<void*>(static_cast<const void*>(target));
    Ref<const Referable> referable;
    std::shared_ptr<const void> shared;
    if constexpr (std::is_base_of_v<SharedObject, T>) shared = object->shared_from_this();
    else referable = Ref<const Referable>(dynamic_cast<const Referable*>(object));
    return
        typename Traits::HandlerType(&Detail::MethodTag<Method>, address, referable, std::move(shared), &Traits::template Invoke<Method>);
}

// A static function as a listener: Bind<&Function>().
template <auto Function>
auto Bind() {
    using Traits = Detail::MethodTraits<decltype(Function)>;
    return typename Traits::HandlerType(&Detail::MethodTag<Function>, nullptr, {}, nullptr, &Traits::template Invoke<Function>);
}

// The listeners of an event, in the order of their coming. A list that somebody still walks is never changed, but copied.
class ListenerList {
public:
    void Add(AnyHandler listener);
    // The last one that equals this; nothing when there is none.
    void Remove(const AnyHandler& listener);
    bool Contains(const AnyHandler& listener) const;
    std::size_t Count() const;  // without those whose component is gone
    void Clear() { _list = nullptr; }

    class Snapshot {
    public:
        explicit Snapshot(const ListenerList& listeners) : _list(listeners._list) {}
        const AnyHandler* begin() const;
        const AnyHandler* end() const;

    private:
        std::shared_ptr<const struct ListenerEntries> _list;
    };

private:
    struct ListenerEntries& Own();

    std::shared_ptr<struct ListenerEntries> _list;
};

// Tells its listeners. Invoke walks the list as it was when the call began: a listener removed meanwhile is still called,
// an added one is not. Calls may nest. An error leaves the call and reaches the caller. Components that are destroyed hear nothing any
// more, so nobody removes himself in OnDestroyed: what OnEnabled adds, OnDisabled removes, and the rest goes by itself.
template <class... Arguments>
class Event {
public:
    using Listener = Handler<Arguments...>;

    void Add(Listener listener) { _listeners.Add(std::move(listener)); }
    // Adds at the end, after removing the same listener.
    void AddAfterRemoving(Listener listener) {
        _listeners.Remove(listener);
        _listeners.Add(std::move(listener));
    }
    void AddOnce(Listener listener) {
        if (!Contains(listener)) Add(std::move(listener));
    }
    // Removes the last listener that equals this one; nothing when there is none.
    void Remove(const Listener& listener) { _listeners.Remove(listener); }
    void Clear() { _listeners.Clear(); }
    bool Contains(const Listener& listener) const { return _listeners.Contains(listener); }
    bool IsEmpty() const { return _listeners.Count() == 0; }
    std::size_t Count() const { return _listeners.Count(); }

    void Invoke(Arguments... arguments) const {
        for (const AnyHandler& listener : ListenerList::Snapshot(_listeners))
            if (listener.Lives()) listener.Tell<Arguments...>(arguments...);
    }

private:
    ListenerList _listeners;
};

}
