#pragma once
#include "engine/object/Component.h"
#include "engine/scene/LayerMask.h"

#include <cstdint>
#include <vector>

namespace Engine {

class Collider;

// A way to walk: the start, each corner, the goal.
struct NavigationPath {
    std::vector<Vector2> Corners;
};

// Knows where a walker gets through between solid scenery, inside the area of a collider. Things with a Body don't count: they
// may be gone when he comes.
class NavigationSurface : public Component {
public:
    void SetArea(Ref<Collider> area) { _area = area; }
    // Looks at the world anew; quick enough to do it while the player's finger is still on the screen.
    void Rebuild();
    void RebuildAround(Vector2 center);  // moves the area there first
    bool IsDirty() const { return _isDirty; }
    bool IsInArea(Vector2 point) const;

    // Over all surfaces. A goal inside something solid is replaced by the free place nearest to it. False when no way leads there;
    // the path is then empty.
    static bool FindPath(Vector2 from, Vector2 to, NavigationPath& path);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool Find(Vector2 from, Vector2 to, NavigationPath& path) const;
    std::vector<int> FindCells(int start, int goal) const;
    int CellAt(Vector2 point) const;        // -1 outside
    int FreeCellNear(Vector2 point) const;  // -1 when there is none
    Vector2 CenterOf(int cell) const;
    bool IsFree(int column, int row) const;
    bool IsInSight(Vector2 from, Vector2 to) const;

    Ref<Collider> _area;
    LayerMask _obstacles = LayerMask::Everything();
    float _walkerRadius = 0.3f;
    bool _isDirty = true;

    Vector2 _origin;  // lower left corner of the cells
    int _columns = 0, _rows = 0;
    std::vector<std::uint8_t> _isBlocked;

    REFLECTED
};

}
