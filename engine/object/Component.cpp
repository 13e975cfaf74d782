#include "engine/object/Component.h"

#include "engine/object/Lifecycle.h"
#include "engine/object/Reflect.h"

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
    if (!Lives() || !_owner || !_owner->IsActiveInHierarchy()) return;
    std::vector<Component*> one{this};
    if (enabled) Lifecycle::SwitchOn(one);
    else Lifecycle::SwitchOff(one, {});
}

bool Component::IsActiveAndEnabled() const { return _owner && _isEnabled && _owner->IsActiveInHierarchy(); }

bool Component::IsMarked() const { return _isMarked || (Lives() && _owner && _owner->IsMarked()); }

void Component::Destroy() {
    if (Lives()) Lifecycle::Mark(*this);
}

}
