#pragma once
#include "engine/object/TextForm.h"
#include "engine/scene/AssetRequest.h"

#include <functional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

namespace Engine {

class Type;

// How one kind of asset comes from its files. Definitions that are listed with REFLECT need none: they are content files.
struct AssetLoader {
    // Reads and decodes; on any thread. Raises an error when there is nothing of that key.
    std::function<std::shared_ptr<void>(const std::string& key)> Decode;
    // Makes the asset of it, on the main thread.
    std::function<std::shared_ptr<AssetObject>(const std::string& key, std::shared_ptr<void> decoded)> Finish;
    std::function<bool(const std::string& key)> Has;
    std::function<std::vector<std::string>()> Keys;
    // A loaded asset may let go of what was decoded. Then it is decoded again when something that needs it is loaded.
    bool MayLetGo = false;
};

// All assets of the game by key: the path below content/ without extension. Each is loaded once.
class AssetStore {
public:
    // At once; raises an error when there is no such asset. Prefer Request in a running game.
    static std::shared_ptr<const AssetObject> Load(const std::type_info& type, const std::string& key);
    // Files are read and decoded on other threads, with those of all assets that it refers to. Never ends inside this call,
    // not even for an asset that is loaded already. `ended` gets the asset or none; it isn't called once the request is released.
    static AssetRequest Request(
        const std::type_info& type, const std::string& key, Callback<void(std::shared_ptr<const AssetObject>)> ended = {});

    static void AddLoader(const std::type_info& type, AssetLoader loader);
    // The usual case, one file for each asset: AddFiles<Sound>(".ogg", &DecodeSound, &MakeSound). `decode` runs on any thread.
    template <class T, class Decoded>
    static void AddFiles(std::string extension, std::shared_ptr<Decoded> (*decode)(const std::string& path),
        std::shared_ptr<T> (*make)(std::shared_ptr<Decoded> decoded)) {
        AddFiles(
            typeid(T), std::move(extension), [decode](const std::string& path) -> std::shared_ptr<void> { return decode(path); },
            [make](std::shared_ptr<void> decoded) -> std::shared_ptr<AssetObject> {
                return make(std::static_pointer_cast<Decoded>(decoded));
            });
    }

    struct Location {
        std::string Key;
        std::type_index Type;
    };
    // What there is of a key: perhaps a definition and a picture of one name.
    static std::vector<Location> Locations(const std::string& key);
    // All there are, in order.
    static std::vector<std::string> Keys();
    static std::vector<std::string> Keys(const std::type_info& type);
    // The definitions of one kind in a folder, file by file in the order of their names. On any thread.
    static std::vector<std::string> KeysIn(const std::string& folder, const Type& type);

    // An asset made in code, found by its key from now on.
    static void Add(std::shared_ptr<const AssetObject> asset);
    // Lets go of everything that nobody else holds.
    static void ReleaseUnused();
    // Of this one alone, without looking at all the others: hand over the last handle.
    static void Release(std::shared_ptr<const AssetObject> asset);
    template <class T>
    static void Release(Asset<T>&& asset) {
        std::shared_ptr<const AssetObject> last = asset.Pointer();
        asset = {};
        Release(std::move(last));
    }

    // A file below content/, looked up in each content folder; empty when there is none.
    static std::string FindFile(const std::string& pathWithExtension);
    // All files with this extension below a folder, as paths below content/, in order.
    static std::vector<std::string> FilesBelow(const std::string& folder, std::string_view extension);

    static void Install();
    static void Uninstall();

private:
    static void EndRequests();
    static void AddFiles(const std::type_info& type, std::string extension, std::function<std::shared_ptr<void>(const std::string&)> decode,
        std::function<std::shared_ptr<AssetObject>(std::shared_ptr<void>)> make);
};

template <class T>
Asset<T> LoadAsset(const std::string& key) {
    return std::dynamic_pointer_cast<const T>(AssetStore::Load(typeid(T), key));
}
template <class T>
AssetHandle<T> RequestAsset(const std::string& key) {
    return AssetStore::Request(typeid(T), key);
}

// For whoever shows one asset at a time, perhaps another one before the first has come: only the newest request counts.
template <class T>
class NewestAsset {
public:
    NewestAsset() = default;
    NewestAsset(const NewestAsset&) = delete;
    NewestAsset& operator=(const NewestAsset&) = delete;
    ~NewestAsset() { Release(); }

    // `show` gets none when the asset can't be loaded.
    void Request(const std::string& key, Callback<void(Asset<T>)> show) {
        Release();
        _show = std::move(show);
        _handle = AssetHandle<T>(AssetStore::Request(typeid(T), key,
            {_owner, [this](std::shared_ptr<const AssetObject> asset) { _show(Asset<T>(std::dynamic_pointer_cast<const T>(asset))); }}));
    }
    void Release() { _handle.Release(); }
    bool IsLoading() const { return _handle.GetState() == AssetRequest::State::Running; }

private:
    AssetHandle<T> _handle;
    Callback<void(Asset<T>)> _show;
    std::shared_ptr<int> _owner = std::make_shared<int>();
};

// A designer's reference to an asset that is loaded only when needed. Where none and empty differ it is an optional one.
class AssetReference {
public:
    AssetReference() = default;
    explicit AssetReference(std::string key) : _key(std::move(key)) {}
    const std::string& RuntimeKey() const { return _key; }
    bool IsValid() const { return !_key.empty(); }
    bool operator==(const AssetReference&) const = default;
    template <class T>
    AssetHandle<T> Request() const {
        return RequestAsset<T>(_key);
    }

private:
    std::string _key;
};

template <>
struct TextForm<AssetReference> {
    static constexpr const char* JsonMember = "guid";
    static std::string ToText(const AssetReference& reference) { return reference.RuntimeKey(); }
    static AssetReference FromText(std::string_view text) { return AssetReference(std::string(text)); }
};

}

template <>
struct std::hash<Engine::AssetReference> {
    std::size_t operator()(const Engine::AssetReference& reference) const { return std::hash<std::string>()(reference.RuntimeKey()); }
};
