#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {

// A flat shape of triangles with texture coordinates.
class Mesh : public AssetObject {
public:
    struct Corner {
        Vector2 Place, Source;
    };

    // `triangles`: three corners each, by number.
    Mesh(std::vector<Corner> corners, std::vector<int> triangles);

    const std::vector<Corner>& Corners() const { return _corners; }
    const std::vector<int>& Triangles() const { return _triangles; }
    const Rect& Bounds() const { return _bounds; }

    // One unit wide and high, about the middle.
    static const Asset<Mesh>& Square();

private:
    std::vector<Corner> _corners;
    std::vector<int> _triangles;
    Rect _bounds;
};

}
