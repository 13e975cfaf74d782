#include "engine/scene/PersistentGuid.h"

#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"

REFLECT(Engine::PersistentGuid, Engine::Component)
    FIELD(_guid)
END

namespace Engine {

// Inactive objects get no callbacks, so the registry is filled by looking: anew only after something has come, gone or changed.
static std::unordered_map<Guid, Ref<PersistentGuid>> known;
static bool isStale = true;

PersistentGuid::PersistentGuid() { isStale = true; }
PersistentGuid::~PersistentGuid() { isStale = true; }

void PersistentGuid::OnCreated() {
    Component::OnCreated();
    if (_guid.IsEmpty()) SetId(Guid::New());
}

void PersistentGuid::SetId(const Guid& id) {
    _guid = id;
    isStale = true;
}

Ref<Object> PersistentGuid::Find(const Guid& id) {
    if (id.IsEmpty()) return {};
    if (isStale) {
        known.clear();
        for (const auto& found : FindAll<PersistentGuid>(true)) known.emplace(found->_guid, found);
        isStale = false;
    }
    const auto found = known.find(id);
    return found != known.end() && found->second ? Ref<Object>(&found->second->Owner()) : Ref<Object>();
}

}
