#pragma once
#include "engine/object/Component.h"
#include "game/world/environment/DecorationGridConfig.h"

#include <memory>
#include <optional>
#include <vector>

namespace World {

class DecorationGridCellData;

// Keeps the scenery around the camera loaded, cell by cell, and the rest of the world's away. In dungeons it rests.
class DecorationGridStreamer : public Engine::Component {
public:
    // The cells around the corner that is nearest to the camera, or those around its own.
    enum class BlockMode { Nearest2x2 = 0, CenteredRadius };

    // The player stands in a cell that is still loading: he waits.
    static inline bool PlayerInLoadingCell = false;
    // The first cells aren't there yet.
    static bool IsWarmingUp();
    // Some cell is on its way, or going.
    static bool IsBusy();

    DecorationGridStreamer();
    ~DecorationGridStreamer() override;

protected:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    using Cell = DecorationGridConfig::Cell;

    void Evaluate();
    Cell ComputeBlockKey(Engine::Vector2 position) const;
    // Who walks to and fro on a border changes nothing.
    Cell ComputeBlockKeyWithHysteresis(Engine::Vector2 position) const;
    bool IsDesired(Cell cell) const;
    void UpdatePlayerLoadingState() const;

    Engine::Asset<DecorationGridConfig> _config;
    BlockMode _blockMode = BlockMode::Nearest2x2;
    int _cellRadius = 1;
    float _phaseSeconds = 1;
    float _hysteresis = 2;

    std::vector<std::unique_ptr<DecorationGridCellData>> _cells;
    std::vector<DecorationGridCellData*> _activeCells;  // that have work
    std::optional<Cell> _lastBlockKey;
    bool _warmingUp = true;
    static inline Engine::Ref<DecorationGridStreamer> _instance;

    REFLECTED
};

}
