#pragma once
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {

// Implemented by components that show something: its outline in the object's own space.
class OutlineSource {
public:
    virtual ~OutlineSource() = default;
    virtual std::vector<Vector2> Outline() const = 0;
};

}
