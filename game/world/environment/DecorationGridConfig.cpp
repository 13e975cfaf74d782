/*
 * Converts between world positions, grid cells and the names of the scenes that hold them. The
 * build and the game must agree on origin, size and naming, or cells are looked for in the wrong
 * place.
 */
#include "game/world/environment/DecorationGridConfig.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/util/FloatExtensions.h"

#include <charconv>

REFLECT(World::DecorationGridConfig, Engine::AssetObject)
    FIELD(PopulatedCells)
END

namespace World {

using ::Util::ExtensionMethods::FloatExtensions::FloorToInt;

static constexpr std::string_view ScenePrefix = "WorldCell_";

DecorationGridConfig::Cell DecorationGridConfig::WorldToCell(Engine::Vector2 position) {
    // Rounds down, not towards 0, so -810 lies in column -1. The position (-40, -30) gives 15.2
    // and 4.4, thus cell 15, 4, whose centre is (-25, -25).
    return {FloorToInt((position.X - OriginX) / CellSize), FloorToInt((position.Y - OriginY) / CellSize)};
}

Engine::Vector2 DecorationGridConfig::CellCenter(Cell cell) {
    return {(static_cast<float>(cell.X) + 0.5f) * CellSize + OriginX, (static_cast<float>(cell.Y) + 0.5f) * CellSize + OriginY};
}

std::string DecorationGridConfig::CellSceneName(int x, int y) { return Engine::Format("{0}{1}_{2}", std::string(ScenePrefix), x, y); }

bool DecorationGridConfig::TryParseCell(const std::string& sceneName, Cell& cell) {
    cell = {};
    if (!sceneName.starts_with(ScenePrefix)) return false;
    const char* const end = sceneName.data() + sceneName.size();
    Cell parsed;
    const auto x = std::from_chars(sceneName.data() + ScenePrefix.size(), end, parsed.X);
    // The end is checked before the character is read, as in "WorldCell_15".
    if (x.ec != std::errc() || x.ptr == end || *x.ptr != '_') return false;
    const auto y = std::from_chars(x.ptr + 1, end, parsed.Y);
    // Anything behind the second number makes it another scene's name, and cell stays 0, 0.
    if (y.ec != std::errc() || y.ptr != end) return false;
    cell = parsed;
    return true;
}

}
