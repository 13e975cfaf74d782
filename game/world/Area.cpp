/*
 * Finds enabled areas by their id, through a map that they enter and leave by themselves.
 */
#include "game/world/Area.h"

#include "engine/object/Reflect.h"
#include "game/world/AreaID.h"

REFLECT(World::Area, Engine::Component)
    FIELD(_id)
    FIELD(_name)
    FIELD(_notify)
END

namespace World {

static std::map<AreaID, Engine::Ref<Area>> areas;

Engine::Ref<Area> Area::GetArea(AreaID id) {
    const auto area = areas.find(id);
    return area == areas.end() ? Engine::Ref<Area>() : area->second;
}

void Area::OnEnabled() {
    Component::OnEnabled();
    areas[_id] = this;
}

void Area::OnDisabled() {
    // Another area with this id may have taken the place since; its entry has to stay.
    if (GetArea(_id) == this) areas.erase(_id);
    Component::OnDisabled();
}

}
