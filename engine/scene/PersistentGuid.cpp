#include "engine/scene/PersistentGuid.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::PersistentGuid, Engine::Component)
    FIELD(_guid)
END

namespace Engine {

// Entries of things that are gone read none and give way to the next of that identity.
static std::unordered_map<Guid, Ref<PersistentGuid>> known;

void PersistentGuid::OnBuilt() {
    Component::OnBuilt();
    SetId(_guid.IsEmpty() ? Guid::New() : _guid);
}

void PersistentGuid::SetId(const Guid& id) {
    const auto old = known.find(_guid);
    if (old != known.end() && old->second == this) known.erase(old);
    _guid = id;
    auto& place = known[id];
    if (!place) place = this;
}

Ref<Object> PersistentGuid::Find(const Guid& id) {
    const auto found = known.find(id);
    return found != known.end() && found->second ? Ref<Object>(&found->second->Owner()) : Ref<Object>();
}

}
