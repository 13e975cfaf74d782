#pragma once
#include "engine/object/Shared.h"

#include <string>

namespace Engine {

// The base of everything that designers or the build make and the game only reads: textures, sounds, templates, tables,
// item definitions. An asset is loaded once, so two handles with the same key are the same asset.
class AssetObject : public SharedObject {
public:
    // The name without folder, as designers know it.
    const std::string& Name() const { return _name; }
    // The path below content/ without extension; empty for one made at run time.
    const std::string& Key() const { return _key; }
    void SetIdentity(std::string key);

private:
    std::string _name;
    std::string _key;
};

// A handle to an immutable, shared asset. Using an empty one raises NullReferenceError.
template <class T>
class Asset {
public:
    Asset() = default;
    Asset(std::nullptr_t) {}
    Asset(std::shared_ptr<const T> asset) : _asset(std::move(asset)) {}
    template <class U>
        requires std::is_convertible_v<U*, const T*>
    Asset(std::shared_ptr<U> asset) : _asset(std::move(asset)) {}
    template <class U>
        requires std::is_convertible_v<const U*, const T*>
    Asset(const Asset<U>& other) : _asset(other.Pointer()) {}

    const T* Get() const { return _asset.get(); }
    explicit operator bool() const { return _asset != nullptr; }
    const T* operator->() const { return &**this; }
    const T& operator*() const {
        if (!_asset) ThrowNullReference(typeid(Asset).name());
        return *_asset;
    }
    const std::shared_ptr<const T>& Pointer() const { return _asset; }

    template <class U>
    bool operator==(const Asset<U>& other) const {
        return Get() == other.Get();
    }
    bool operator==(std::nullptr_t) const { return !_asset; }

private:
    std::shared_ptr<const T> _asset;
};

}

template <class T>
struct std::hash<Engine::Asset<T>> {
    std::size_t operator()(const Engine::Asset<T>& asset) const { return std::hash<const T*>()(asset.Get()); }
};
