#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/routine/Routine.h"

#include <string>
#include <typeinfo>

namespace Engine {

class AssetPreload;
class Object;

// An asset that is being loaded, or was. All copies of a handle are one: once released, none is valid. The asset itself lives
// while anything shows it, released or not.
class AssetRequest {
public:
    enum class State { None, Running, Done, Failed };

    State GetState() const { return IsValid() ? _load->At : State::None; }
    bool IsValid() const { return _load && !_load->IsReleased; }
    bool IsDone() const { return IsValid() && _load->At != State::Running; }
    bool HasSucceeded() const { return GetState() == State::Done; }
    std::string Error() const { return IsValid() ? _load->Error : std::string(); }
    std::shared_ptr<const AssetObject> Result() const { return IsValid() ? _load->Result : nullptr; }
    // Also while it is loading: what comes of it then reaches nobody. Twice is harmless.
    void Release();
    // For the rare caller that can't go on without it.
    void WaitNow() const;
    auto GetWait() const {
        return Until([request = *this] { return request.GetState() != State::Running; });
    }

private:
    friend class AssetStore;
    struct Load {
        State At = State::Running;
        bool IsReleased = false;
        std::string Error;
        std::shared_ptr<const AssetObject> Result;
        Callback<void(std::shared_ptr<const AssetObject>)> Ended;
        const std::type_info* Type;
        std::string Key;
        std::shared_ptr<AssetPreload> Preload;

        void End();
    };
    std::shared_ptr<Load> _load;
};

template <class T>
class AssetHandle : public AssetRequest {
public:
    AssetHandle() = default;
    AssetHandle(AssetRequest request) : AssetRequest(std::move(request)) {}
    Asset<T> Result() const { return std::dynamic_pointer_cast<const T>(AssetRequest::Result()); }
};

// A copy of a template that is made as soon as the template is loaded. Releasing it destroys the copy.
class InstanceRequest {
public:
    InstanceRequest() = default;
    InstanceRequest(const std::string& key, Ref<Object> parent);

    bool IsValid() const { return _made && _template.IsValid(); }
    bool IsDone() const { return _template.IsDone(); }
    bool HasSucceeded() const { return _template.HasSucceeded() && *_made; }
    std::string Error() const { return _template.Error(); }
    Ref<Object> Result() const { return _made ? *_made : Ref<Object>(); }
    void Release();
    auto GetWait() const { return _template.GetWait(); }

private:
    AssetRequest _template;
    std::shared_ptr<Ref<Object>> _made;
};

}
