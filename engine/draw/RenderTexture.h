#pragma once
#include "engine/draw/Texture.h"

namespace Engine {

// A texture that a camera, or a material, draws. Its picture lives on the graphics card only, and is lost when the system takes
// the card away.
class RenderTexture : public Texture {
public:
    enum class DepthFormat { None, Bits16, Bits24AndStencil8 };

    RenderTexture(int width, int height, DepthFormat depth = DepthFormat::None, std::string name = {});
    ~RenderTexture() override;

    DepthFormat Depth() const { return _depth; }
    // Happens by itself when something is drawn to it.
    void Create() const;
    void Release() const;
    // Without a screen everything counts as being there that was created.
    bool IsCreated() const { return _isCreated && _run == CardName::Run(); }
    // While nobody looks at it, drawing to it does nothing.
    bool IsWatched() const { return _isWatched; }
    void SetWatched(bool isWatched) { _isWatched = isWatched; }
    // A negative height means that the picture stands on its head.
    Vector2 TexelSize() const { return {1.0f / Width(), 1.0f / Height()}; }

private:
    friend class Graphics;
    DepthFormat _depth;
    bool _isWatched = true;
    mutable bool _isCreated = false;
    mutable int _run = 0;
    mutable unsigned _frameBuffer = 0, _depthBuffer = 0;
};

}
