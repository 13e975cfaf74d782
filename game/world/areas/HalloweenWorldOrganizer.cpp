/*
 * Moves loosely placed decoration below a prototype group or, when split, below one copy of that
 * group per world cell. OnCreated runs the unsplit form. With split, Reorganize first gathers the
 * containers that exist already, by name, and creates the others on demand. CellName and
 * TryParseCellName must therefore stay opposites of each other.
 */
#include "game/world/areas/HalloweenWorldOrganizer.h"

#include "engine/object/Format.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"

#include <map>

REFLECT(World::HalloweenWorldOrganizer, Engine::Component)
    FIELD(_unorganizedRoot)
    FIELD(_prototype)
END

namespace World {

void HalloweenWorldOrganizer::OnCreated() {
    Component::OnCreated();
    Reorganize(false);
}

void HalloweenWorldOrganizer::Reorganize(bool split) {
    if (!_prototype || _prototype->ChildCount() == 0)
        return Engine::Log::Error("[HalloweenWorldHelper] Prototype missing or has no child to nest under.");
    std::map<std::pair<int, int>, Engine::Ref<Engine::Object>> containers;
    Cell cell;
    // Containers from an earlier split are picked up again, so that a second run adds to them
    // instead of making twins.
    if (split)
        for (const auto& child : Owner().Children())
            if (child != _prototype && TryParseCellName(child->Name(), cell)) containers[{cell.X, cell.Y}] = child;
    if (!split) _prototype->SetActive(true);
    for (const auto& thing : _unorganizedRoot->Children()) {
        auto container = _prototype;
        if (split) {
            cell = DecorationGridConfig::WorldToCell(thing->Position());
            // The lookup inserts an empty entry for a new cell, and the reference lets the next
            // line fill it in place.
            auto& found = containers[{cell.X, cell.Y}];
            if (!found) found = CreateContainer(cell);
            container = found;
        }
        thing->SetParent(container->Child(0));
    }
}

std::string HalloweenWorldOrganizer::CellName(Cell cell) const { return Engine::Format("{0} {1}_{2}", _prototype->Name(), cell.X, cell.Y); }

bool HalloweenWorldOrganizer::TryParseCellName(const std::string& name, Cell& cell) const {
    // With a prototype named Decor, the name "Decor 3_2" leaves "3_2", which is parsed as
    // "WorldCell_3_2".
    const std::string prefix = _prototype->Name() + " ";
    // The rest is written as in the names of the cells' scenes.
    return name.starts_with(prefix) && DecorationGridConfig::TryParseCell("WorldCell_" + name.substr(prefix.size()), cell);
}

Engine::Ref<Engine::Object> HalloweenWorldOrganizer::CreateContainer(Cell cell) const {
    const auto container = Engine::Instantiate(*_prototype, Engine::Ref<Engine::Object>(&Owner()));
    container->SetName(CellName(cell));
    container->SetTag("decoration");
    container->SetPosition(DecorationGridConfig::CellCenter(cell));
    container->SetActive(true);
    return container;
}

}
