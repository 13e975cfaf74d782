/*
 * Lays named numbers and colours over the shader values of one sprite renderer, each time the
 * component is enabled or Apply is called.
 */
#include "game/presentation/rig/SpriteShaderOverride.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"

REFLECT(Rig::SpriteShaderOverride::FloatProperty)
    FIELD(name)
    FIELD(value)
END
REFLECT(Rig::SpriteShaderOverride::ColorProperty)
    FIELD(name)
    FIELD(value)
END
REFLECT(Rig::SpriteShaderOverride, Engine::Component)
    FIELD(_floats)
    FIELD(_colors)
    FIELD(_spriteRenderer)
    OPERATION(Apply)
END

namespace Rig {

void SpriteShaderOverride::OnEnabled() {
    Component::OnEnabled();
    Apply();
}

void SpriteShaderOverride::Apply() {
    if (!_spriteRenderer) _spriteRenderer = Get<Engine::SpriteRenderer>();
    if (!_spriteRenderer) return;
    // Starts from what the renderer has now, so values not named here are handed back unchanged.
    // Entries with an empty name are passed over.
    Engine::ShaderValues values = _spriteRenderer->Values();
    for (const auto& [name, value] : _floats)
        if (!name.empty()) values.SetFloat(name, value);
    for (const auto& [name, value] : _colors)
        if (!name.empty()) values.SetColor(name, value);
    _spriteRenderer->SetValues(std::move(values));
}

}
