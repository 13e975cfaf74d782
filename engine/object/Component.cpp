/*
 * Switches components on and off, marks them for destruction and settles which one stays when a
 * class allows only one. The flags change here at once, while callbacks and the actual removal are
 * left to Lifecycle.
 */
#include "engine/object/Component.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"

#include <algorithm>

REFLECT(Engine::Component)
    FIELD_AS(_isEnabled, "enabled")
END

REFLECT(Engine::Object)
    OPERATION(SetActive)
    OPERATION(Destroy)
END

namespace Engine {

Component::~Component() = default;

void Component::RaiseWithoutOwner() const {
    throw NullReferenceError(Lives() ? "a component has no object before it is added" : "the component is gone");
}

const std::string& Component::Name() const { return Owner().Name(); }

void Component::SetEnabled(bool enabled) {
    if (_isEnabled == enabled) return;
    _isEnabled = enabled;
    // On an inactive object only the flag changes; no callback is due until the object is active.
    if (!Lives() || !_owner || !_owner->IsActiveInHierarchy()) return;
    std::vector<Component*> one{this};
    if (enabled) Lifecycle::SwitchOn(one);
    else Lifecycle::SwitchOff(one, {});
}

bool Component::IsActiveAndEnabled() const { return _owner && _isEnabled && _owner->IsActiveInHierarchy(); }

// Also true when only the object as a whole was marked.
bool Component::IsMarked() const { return _isMarked || (Lives() && _owner && _owner->IsMarked()); }

bool Component::LeaveAsSecond() {
    // A copy of the first one's object costs nothing. Whatever only this one has is lost.
    std::vector<const Type*> kept;
    // Gathers the types on the objects of the others of exactly this class. If those hold A and B,
    // and this object A, B and C, then C is reported as lost.
    for (const auto& other : FindAll<Component>(true))
        if (other.Get() != this && &other->GetType() == &GetType())
            for (const Component* component : other->Owner().Components()) kept.push_back(&component->GetType());
    std::string lost;
    for (const Component* component : Owner().Components())
        if (component != this && std::find(kept.begin(), kept.end(), &component->GetType()) == kept.end())
            lost += (lost.empty() ? "" : ", ") + component->GetType().ShortName();
    if (!lost.empty())
        Errors::Report(InvalidOperationError(Format(
                           "there is one {0} already: {1} leaves, and takes along {2}", GetType().ShortName(), Owner().Path(), lost)),
            "ClaimInstance");
    // Takes the whole object, not just this component. The false passes through ClaimInstance and
    // tells OnCreated to return.
    Owner().Destroy();
    return false;
}

void Component::Destroy() {
    if (Lives()) Lifecycle::Mark(*this);
}

}
