/*
 * Keeps a table from GUIDs to the components that bear them, through which objects are found by
 * identity. A component enters it when it is built, and also waits in a list until CheckScene
 * reports missing and doubled identities. The first living bearer of a GUID keeps the entry.
 */
#include "engine/scene/PersistentGuid.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"

REFLECT(Engine::PersistentGuid, Engine::Component)
    FIELD(_guid)
    AFTER_READING(DefineName)
END

namespace Engine {

// Entries of things that are gone read none and give way to the next of that identity.
static std::unordered_map<Guid, Ref<PersistentGuid>> known;
static std::vector<Ref<PersistentGuid>> unchecked;  // built since the last scene was

void PersistentGuid::OnBuilt() {
    Component::OnBuilt();
    // Asked before SetId, which fills the GUID and clears _isNew; that is why the flag is set only
    // afterwards.
    const bool isNew = _guid.IsEmpty();
    SetId(isNew ? Guid::New() : _guid);
    _isNew = isNew;
    unchecked.push_back(this);
}

void PersistentGuid::CheckScene(const Scene& scene) {
    // Takes the whole list, so each entry is looked at once; those that are gone or stand in
    // another scene are dropped.
    for (const auto& each : std::exchange(unchecked, {})) {
        if (!each || &each->Owner().GetScene() != &scene) continue;
        const std::string path = each->Owner().Path();
        // The second bearer of a GUID never got the entry, so finding somebody else here shows the
        // double.
        const auto& owner = known[each->_guid];
        if (each->_isNew)
            Errors::Report(
                ArgumentError(path + " is saved, but has no GUID: write \"PersistentGuid:\" below it, and tools/ids fills it in"),
                scene.Name());
        else if (owner && owner != each)
            Errors::Report(
                ArgumentError(Format("{0} has the GUID of {1}: {2}", path, owner->Owner().Path(), each->_guid.ToText())), scene.Name());
    }
}

void PersistentGuid::SetId(const Guid& id) {
    const auto old = known.find(_guid);
    // Only its own entry may go: a double that changes its GUID must not remove the first
    // bearer's.
    if (old != known.end() && old->second == this) known.erase(old);
    _guid = id;
    _isNew = false;
    auto& place = known[id];
    if (!place) place = this;
}

Ref<Object> PersistentGuid::Find(const Guid& id) {
    const auto found = known.find(id);
    return found != known.end() && found->second ? Ref<Object>(&found->second->Owner()) : Ref<Object>();
}

}
