#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <algorithm>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

// One listener: an object and one of its methods, comparable, so that it can be made anew to remove it:
// `event.Remove(Bind<&Shop::OnNewDay>(this))`. A component is held by handle, a shared object is kept alive.
template <class... Arguments>
class Handler {
public:
    using Call = void (*)(void* object, Arguments... arguments);

    Handler(const void* tag, void* object, Ref<const Referable> referable, std::shared_ptr<const void> shared, Call call)
        : _tag(tag), _object(object), _referable(referable), _shared(std::move(shared)), _call(call) {}

    bool operator==(const Handler& other) const {
        return _tag == other._tag && _object == other._object && SameRef()(_referable, other._referable);
    }
    // False once the component is gone.
    bool Lives() const { return !_referable.Slot() || _referable; }
    void operator()(Arguments... arguments) const { _call(_object, std::forward<Arguments>(arguments)...); }
    const void* Tag() const { return _tag; }
    const void* Object() const { return _object; }

private:
    const void* _tag;
    void* _object;
    Ref<const Referable> _referable;
    std::shared_ptr<const void> _shared;
    Call _call;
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

// A list of listeners. Invoke walks the list as it was when the call began: a listener removed meanwhile is still called,
// an added one is not. Calls may nest. An error leaves the call and reaches the caller. Listeners whose component is gone
// are skipped and dropped.
template <class... Arguments>
class Event {
public:
    using Listener = Handler<Arguments...>;

    void Add(Listener listener) {
        Change([&](auto& list) { list.push_back(std::move(listener)); });
    }
    // Adds at the end, after removing the same listener.
    void AddAfterRemoving(Listener listener) {
        Change([&](auto& list) {
            EraseLast(list, listener);
            list.push_back(std::move(listener));
        });
    }
    void AddOnce(Listener listener) {
        if (!Contains(listener)) Add(std::move(listener));
    }
    // Removes the last listener that equals this one; nothing when there is none.
    void Remove(const Listener& listener) {
        if (Contains(listener)) Change([&](auto& list) { EraseLast(list, listener); });
    }
    void Clear() { _listeners = nullptr; }
    bool Contains(const Listener& listener) const {
        return _listeners && std::find(_listeners->begin(), _listeners->end(), listener) != _listeners->end();
    }
    bool IsEmpty() const { return !_listeners || _listeners->empty(); }
    std::size_t Count() const { return _listeners ? _listeners->size() : 0; }

    void Invoke(Arguments... arguments) const {
        const auto snapshot = _listeners;
        if (!snapshot) return;
        for (const Listener& listener : *snapshot)
            if (listener.Lives()) listener(arguments...);
    }

private:
    using List = std::vector<Listener>;

    template <class Action>
    void Change(Action action) {
        // A dispatch may still walk the old list.
        auto list = std::make_shared<List>();
        if (_listeners) {
            list->reserve(_listeners->size() + 1);
            for (const Listener& listener : *_listeners)
                if (listener.Lives()) list->push_back(listener);
        }
        action(*list);
        _listeners = std::move(list);
    }
    static void EraseLast(List& list, const Listener& listener) {
        const auto found = std::find(list.rbegin(), list.rend(), listener);
        if (found != list.rend()) list.erase(std::next(found).base());
    }

    std::shared_ptr<const List> _listeners;
};

}
