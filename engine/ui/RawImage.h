#pragma once
#include "engine/object/Asset.h"
#include "engine/ui/Graphic.h"

namespace Engine {

class Texture;

// A texture in the interface: what a camera drew, or a picture made at run time.
class RawImage : public Graphic {
public:
    const Asset<Texture>& Picture() const { return _texture; }
    void SetPicture(Asset<Texture> texture) { _texture = std::move(texture); }
    // The part that is shown, 0..1 from the lower left corner. A negative width or height flips it.
    Rect Source() const { return _source; }
    void SetSource(const Rect& source) { _source = source; }

protected:
    void Paint(DrawList& list, const Engine::Color& color, const UiContext& context) override;

private:
    Asset<Texture> _texture;
    Rect _source{0, 0, 1, 1};

    REFLECTED
};

}
