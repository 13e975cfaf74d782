#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "game/world/environment/DecorationGridConfig.h"

namespace World {

// Puts a season's decoration, which designers lay out loosely below one object, where it belongs: into one group, or into one for each
// cell of the world.
class HalloweenWorldOrganizer : public Engine::Component {
public:
    void Reorganize(bool split);

protected:
    void OnCreated() override;

private:
    using Cell = DecorationGridConfig::Cell;

    bool TryParseCellName(const std::string& name, Cell& cell) const;
    std::string CellName(Cell cell) const;
    Engine::Ref<Engine::Object> CreateContainer(Cell cell) const;

    Engine::Ref<Engine::Object> _unorganizedRoot;
    Engine::Ref<Engine::Object> _prototype;  // things go below its first child

    REFLECTED
};

}
