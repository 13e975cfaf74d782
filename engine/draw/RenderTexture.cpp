/*
 * Makes and releases the card's side of a texture that is drawn to. It notes the run in which that
 * happened: when CardName::Run() changes, the texture counts as not created, so Create makes it
 * anew and Release does nothing.
 */
#include "engine/draw/RenderTexture.h"

#include "engine/draw/Graphics.h"

namespace Engine {

RenderTexture::RenderTexture(int width, int height, DepthFormat depth, std::string name) : Texture(TextureKind::Color), _depth(depth) {
    // At least 1 x 1, since TexelSize divides by both.
    SetSize(std::max(width, 1), std::max(height, 1));
    if (!name.empty()) SetIdentity(std::move(name));
}

RenderTexture::~RenderTexture() { Release(); }

void RenderTexture::Create() const {
    if (IsCreated()) return;
    _isCreated = true;
    _run = CardName::Run();
    Graphics::Create(*this);
}

void RenderTexture::Release() const {
    if (!IsCreated()) return;
    _isCreated = false;
    Graphics::Release(*this);
}

}
