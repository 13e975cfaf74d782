/*
 * Turns a method chosen at compile time into a small callable and pairs it with a number to sort
 * by. Step picks the traits that fit the method's signature; their Invoke casts the untyped object
 * pointer back to its class and calls the method. StepFunction carries that pointer, the address
 * of Invoke and, for shared objects, a share in their ownership.
 */
#pragma once
#include "engine/object/Callback.h"

#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

namespace Util {

// A method of an object as one step of a modifier pipeline. It costs no allocation and keeps a shared object alive while the
// pipeline runs. Made with Step<&Class::Method>(this).
template <class Signature>
class StepFunction;

template <class R, class... Arguments>
class StepFunction<R(Arguments...)> {
public:
    using Call = R (*)(void* object, Arguments... arguments);

    StepFunction(void* object, std::shared_ptr<const void> keepAlive, Call call)
        : _object(object), _keepAlive(std::move(keepAlive)), _call(call) {}
    R operator()(Arguments... arguments) const { return _call(_object, std::forward<Arguments>(arguments)...); }

private:
    void* _object;
    // Empty for objects that aren't shared; those must outlive the step.
    std::shared_ptr<const void> _keepAlive;
    Call _call;
};

namespace Detail {
template <class Method>
struct StepTraits;
template <class C, class R, class... A>
struct StepTraits<R (C::*)(A...)> {
    using Class = C;
    using Function = StepFunction<R(A...)>;
    template <auto Method>
    static R Invoke(void* object, A... arguments) {
        return (static_cast<C*>(object)->*Method)(std::forward<A>(arguments)...);
    }
};
// Function is inherited, so const and other methods with the same signature give the same step
// type and fit into one list.
template <class C, class R, class... A>
struct StepTraits<R (C::*)(A...) const> : StepTraits<R (C::*)(A...)> {
    using Class = const C;
    template <auto Method>
    static R Invoke(void* object, A... arguments) {
        return (static_cast<const C*>(object)->*Method)(std::forward<A>(arguments)...);
    }
};
}

template <auto Method, class T>
auto Step(T* object) {
    using Traits = Detail::StepTraits<decltype(Method)>;
    // Converted to the method's own class before the type is lost, because Invoke casts back to
    // exactly that class and a base can lie at another address than T.
    typename Traits::Class* target = object;
    std::shared_ptr<const void> keepAlive;
    if constexpr (std::is_base_of_v<Engine::SharedObject, T>) keepAlive = object->shared_from_this();
    return typename Traits::Function(
        const_cast<void*>(static_cast<const void*>(target)), std::move(keepAlive), &Traits::template Invoke<Method>);
}

// One step with its priority: lower numbers run first.
template <class T>
struct PriorityDelegate {
    std::int32_t Priority;
    T Delegate;

    PriorityDelegate(std::int32_t priority, T del) : Priority(priority), Delegate(std::move(del)) {}
    // Equal priorities count as equivalent, so only a stable sort keeps their order.
    bool operator<(const PriorityDelegate& other) const { return Priority < other.Priority; }
};

}
