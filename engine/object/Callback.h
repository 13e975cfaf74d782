#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace Engine {

// Whose life a call depends on: a component or scene object, or a shared plain object.
class CallbackOwner {
public:
    CallbackOwner() = default;
    template <class T>
    CallbackOwner(T* owner) {
        if constexpr (std::is_base_of_v<Referable, T>) _referable = Ref<const Referable>(owner);
        else _shared = std::static_pointer_cast<const void>(std::shared_ptr<const SharedObject>(owner->shared_from_this()));
        _kind = std::is_base_of_v<Referable, T> ? Kind::Referable : Kind::Shared;
    }
    template <class T>
    CallbackOwner(const Ref<T>& owner) : CallbackOwner(owner.Get()) {}
    template <class T>
    CallbackOwner(const Shared<T>& owner) : _kind(Kind::Shared), _shared(owner.Pointer()) {}
    template <class T>
    CallbackOwner(const std::shared_ptr<T>& owner) : _kind(Kind::Shared), _shared(owner) {}

    // Keeps a shared owner alive while the result lives; false when the owner is gone.
    std::pair<bool, std::shared_ptr<const void>> Lock() const {
        if (_kind == Kind::None) return {true, nullptr};
        if (_kind == Kind::Referable) return {static_cast<bool>(_referable), nullptr};
        auto owner = _shared.lock();
        const bool lives = owner != nullptr;
        return {lives, std::move(owner)};
    }

private:
    enum class Kind { None, Referable, Shared };
    Kind _kind = Kind::None;
    Ref<const Referable> _referable;
    std::weak_ptr<const void> _shared;
};

// Something to call later, once: an answer, a reply, the end of a tween. Made from an owner and a function,
// `{this, [this](bool yes) { ... }}`; once the owner is gone the call does nothing. Without an owner only a function that
// captures nothing compiles, since nobody could vouch for what it holds.
template <class Signature>
class Callback;

template <class... Arguments>
class Callback<void(Arguments...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template <class Function>
        requires(std::is_convertible_v<Function, void (*)(Arguments...)>)
    Callback(Function function) : _function(static_cast<void (*)(Arguments...)>(function)) {}

    template <class Owner, class Function>
        requires std::is_invocable_v<Function, Arguments...>
    Callback(Owner&& owner, Function function) : _owner(std::forward<Owner>(owner)), _function(std::move(function)) {}

    template <class Owner, class Base>
        requires std::is_base_of_v<Base, Owner>
    Callback(Owner* owner, void (Base::*method)(Arguments...))
        : _owner(owner), _function([owner, method](Arguments... arguments) { (owner->*method)(std::forward<Arguments>(arguments)...); }) {}

    explicit operator bool() const { return static_cast<bool>(_function); }

    // Does nothing when empty or when the owner is gone.
    void operator()(Arguments... arguments) const {
        if (!_function) return;
        auto [lives, keepAlive] = _owner.Lock();
        if (!lives) return;
        auto function = _function;  // the call may replace or destroy this callback
        function(std::forward<Arguments>(arguments)...);
    }

private:
    CallbackOwner _owner;
    std::function<void(Arguments...)> _function;
};

}
