#pragma once
#include "engine/object/Asset.h"
#include "engine/object/TextForm.h"
#include "engine/routine/Routine.h"

#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Engine {

// How one kind of asset comes from its files. Definitions that are listed with REFLECT need none: they are content files.
struct AssetLoader {
    // Reads and decodes; on any thread. Raises an error when there is nothing of that key.
    std::function<std::shared_ptr<void>(const std::string& key)> Decode;
    // Makes the asset of it, on the main thread.
    std::function<std::shared_ptr<AssetObject>(const std::string& key, std::shared_ptr<void> decoded)> Finish;
    std::function<std::vector<std::string>()> Keys;
};

// A load under way, or its result. The asset lives while anything shows it, whether or not the handle is released.
class AssetRequest {
public:
    enum class State { None, Running, Done, Failed };

    State GetState() const { return _load ? _load->State : State::None; }
    bool IsValid() const { return _load != nullptr; }
    bool IsDone() const { return _load && _load->State != State::Running; }
    bool HasSucceeded() const { return _load && _load->State == State::Done; }
    const std::string& Error() const;
    std::shared_ptr<const AssetObject> Result() const { return _load ? _load->Result : nullptr; }
    // Ends what this handle asked for: a load that ends later changes nothing.
    void Release() { _load = nullptr; }
    // For the rare caller that can't go on without it.
    void WaitNow() const;
    auto GetWait() const {
        return Until([load = _load] { return !load || load->State != State::Running; });
    }

private:
    friend class AssetStore;
    struct Load {
        AssetRequest::State State = State::Running;
        std::string Error;
        std::shared_ptr<const AssetObject> Result;
    };
    std::shared_ptr<Load> _load;
};

// All assets of the game by key: the path below content/ without extension. Each is loaded once.
class AssetStore {
public:
    // At once; raises an error when there is no such asset. Lower case first: "items/village".
    static std::shared_ptr<const AssetObject> Load(const std::type_info& type, const std::string& key);
    // Never ends inside this call, not even for an asset that is loaded already.
    static AssetRequest Request(const std::type_info& type, const std::string& key);

    static void AddLoader(const std::type_info& type, AssetLoader loader);
    // Every load by path asks here first; answer another path, or the same.
    static void SetRedirect(std::function<std::string(const std::string& key)> redirect);

    struct Location {
        std::string Key;
        const std::type_info* Type;
    };
    // What there is of a key, and all keys in order.
    static std::vector<Location> Locations(const std::string& key);
    static std::vector<std::string> Keys();
    static std::vector<std::string> Keys(const std::type_info& type);

    // An asset made in code, found by its key from now on.
    static void Add(std::shared_ptr<const AssetObject> asset);
    // Lets go of everything that nobody else holds.
    static void ReleaseUnused();
    static void Clear();

    // A file below content/, looked up in each content folder; empty when there is none.
    static std::string FindFile(const std::string& pathWithExtension);
    // All files with this extension below a folder, as paths below content/, in order.
    static std::vector<std::string> FilesBelow(const std::string& folder, std::string_view extension);
};

template <class T>
Asset<T> LoadAsset(const std::string& key) {
    return std::dynamic_pointer_cast<const T>(AssetStore::Load(typeid(T), key));
}

template <class T>
class AssetHandle : public AssetRequest {
public:
    AssetHandle() = default;
    AssetHandle(AssetRequest request) : AssetRequest(std::move(request)) {}
    Asset<T> Result() const { return std::dynamic_pointer_cast<const T>(AssetRequest::Result()); }
};
template <class T>
AssetHandle<T> RequestAsset(const std::string& key) { return AssetStore::Request(typeid(T), key); }

// A designer's reference to an asset that is loaded only when needed. None, empty and set are three different things.
class AssetReference {
public:
    AssetReference() = default;
    explicit AssetReference(std::string key) : _key(std::move(key)) {}
    const std::string& RuntimeKey() const { return _key; }
    bool IsValid() const { return !_key.empty(); }
    bool operator==(const AssetReference&) const = default;
    template <class T>
    AssetHandle<T> Request() const { return RequestAsset<T>(_key); }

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
