#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <string>
#include <vector>

namespace Engine {
class SpriteRenderer;
}

namespace Rig {

// Values of a shader for one picture alone, while the others of its material keep theirs.
class SpriteShaderOverride : public Engine::Component {
public:
    struct FloatProperty {
        std::string name;
        float value = 0;
    };
    struct ColorProperty {
        std::string name;
        Engine::Color value;
    };

    void Apply();

protected:
    void OnEnabled() override;

private:
    std::vector<FloatProperty> _floats;
    std::vector<ColorProperty> _colors;
    Engine::Ref<Engine::SpriteRenderer> _spriteRenderer;  // left out: the one beside it

    REFLECTED
};

}
