#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "game/util/VectorExtensions.h"

#include <string>
#include <vector>

namespace World {

// The squares into which the build cuts the world's scenery, and which of them hold any.
class DecorationGridConfig : public Engine::AssetObject {
public:
    using Cell = ::Util::ExtensionMethods::Vector2Int;

    static constexpr float OriginX = -800, OriginY = -250;  // the lower left corner of cell 0, 0
    static constexpr float CellSize = 50;

    static Cell WorldToCell(Engine::Vector2 position);
    static Engine::Vector2 CellCenter(Cell cell);
    // Of the scene that holds a cell's things: "WorldCell_15_4".
    static std::string CellSceneName(int x, int y);
    // False for the names of other scenes.
    static bool TryParseCell(const std::string& sceneName, Cell& cell);

    std::vector<Engine::Vector2> PopulatedCells;  // whole numbers

    REFLECTED
};

}
