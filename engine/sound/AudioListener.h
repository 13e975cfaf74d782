#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <optional>

namespace Engine {

// The ear in the world, usually on the camera. The first active one hears.
class AudioListener : public Component {
public:
    static std::optional<Vector3> Position();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    REFLECTED
};

}
