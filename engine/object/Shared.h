#pragma once
#include "engine/object/Error.h"

#include <cstddef>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace Engine {

// The base of plain objects that take listeners, callbacks or routines, or that are stored by type name: status effects,
// abilities, conditions, actions. Whoever holds a Shared keeps it alive, and so does a routine that runs on it.
class SharedObject : public std::enable_shared_from_this<SharedObject> {
public:
    SharedObject() = default;
    SharedObject(const SharedObject&) : std::enable_shared_from_this<SharedObject>() {}
    SharedObject& operator=(const SharedObject&) { return *this; }
    virtual ~SharedObject() = default;
};

// Shared ownership of a plain object. Using an empty one raises NullReferenceError. Any type will do, also a plain record.
template <class T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    Shared(std::shared_ptr<T> object) : _object(std::move(object)) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Shared(std::shared_ptr<U> object) : _object(std::move(object)) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Shared(const Shared<U>& other) : _object(other.Pointer()) {}

    T* Get() const { return _object.get(); }
    explicit operator bool() const { return _object != nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!_object) ThrowNullReference(typeid(Shared).name());
        return *_object;
    }
    const std::shared_ptr<T>& Pointer() const { return _object; }

    template <class U>
    bool operator==(const Shared<U>& other) const {
        return Get() == other.Get();
    }
    bool operator==(std::nullptr_t) const { return !_object; }

private:
    std::shared_ptr<T> _object;
};

template <class T, class... Arguments>
Shared<T> MakeShared(Arguments&&... arguments) {
    return std::make_shared<T>(std::forward<Arguments>(arguments)...);
}

template <class T, class U>
Shared<T> SharedCast(const Shared<U>& shared) {
    return std::dynamic_pointer_cast<T>(shared.Pointer());
}

// A Shared to an object from inside one of its own methods.
template <class T>
Shared<T> SharedFromThis(T* object) {
    return std::static_pointer_cast<T>(object->shared_from_this());
}

}

template <class T>
struct std::hash<Engine::Shared<T>> {
    std::size_t operator()(const Engine::Shared<T>& shared) const { return std::hash<T*>()(shared.Get()); }
};
