#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Event.h"

#include <string>
#include <typeinfo>
#include <vector>

namespace Engine {

// One call that a scene file asks for when something happens: an operation of a component or of a whole object.
struct DesignerCall {
    Ref<Referable> Target;
    // "Close"; "View.Close" when several components of the target have one.
    std::string Operation;
    // What the operation gets, if it takes anything: a text or number, a thing of the scene, or an asset. When all three
    // are left out it gets the event's own value.
    std::string Argument;
    Ref<Referable> ArgumentObject;
    Asset<AssetObject> ArgumentAsset;
};

struct DesignerValue {
    const std::type_info* Type = nullptr;
    const void* Value = nullptr;
};

// Skips calls whose target is gone. A missing operation or an argument of a wrong kind raises ArgumentError.
void MakeCalls(const std::vector<DesignerCall>& calls, DesignerValue value = {});
// Why a call to a living target can't be made; empty when it can.
std::string FindMistake(const DesignerCall& call);

// An event that designers fill in scene files and code listens to as well. The designers' calls come first, and clearing the
// listeners leaves them.
template <class... Arguments>
class DesignerEvent : public Event<Arguments...> {
    static_assert(sizeof...(Arguments) <= 1, "an operation takes at most one argument");

public:
    std::vector<DesignerCall> Calls;

    void Invoke(Arguments... arguments) const {
        if (!Calls.empty()) {
            if constexpr (sizeof...(Arguments) == 0) MakeCalls(Calls);
            else MakeCalls(Calls, {&typeid(arguments)..., &arguments...});
        }
        Event<Arguments...>::Invoke(arguments...);
    }
    bool HasMissingTarget() const {
        return std::any_of(Calls.begin(), Calls.end(), [](const DesignerCall& call) { return !call.Target; });
    }
};

}
