/*
 * Tints a part of the body through a single renderer, settled when the part is built; a renderer
 * set in the field wins, and without any, colour and alpha calls do nothing.
 */
#include "game/presentation/rig/SkinRigPart.h"

#include "engine/draw/Renderer.h"
#include "engine/object/Reflect.h"

REFLECT(Rig::SkinRigPart, Rig::AddressableRigPart)
    FIELD(_renderer)
END

namespace Rig {

// Parts that are switched off get their colour, too.
void SkinRigPart::OnBuilt() {
    AddressableRigPart::OnBuilt();
    if (!_renderer) _renderer = Get<Engine::Renderer>();
}

void SkinRigPart::SetSkinColor(const Engine::Color& color) {
    if (_renderer) _renderer->SetColor(color);
}
void SkinRigPart::SetAlpha(float alpha) {
    if (_renderer) _renderer->SetAlpha(alpha);
}

}
