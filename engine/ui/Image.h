#pragma once
#include "engine/draw/PictureQuads.h"
#include "engine/object/Asset.h"
#include "engine/ui/Graphic.h"

namespace Engine {

class Sprite;

// A picture in the interface, or a plain coloured area when it has none. Frames and buttons keep their edges when stretched.
class Image : public Graphic {
public:
    const Asset<Sprite>& Picture() const { return _sprite; }
    void SetPicture(Asset<Sprite> sprite);
    // Bars show only this share of themselves.
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount) { _fillAmount = std::clamp(amount, 0.0f, 1.0f); }
    void SetPreservesAspect(bool preserves) { _preservesAspect = preserves; }

protected:
    void Paint(DrawList& list, const Engine::Color& color, const UiContext& context) override;
    // As large as the picture.
    RoomWish Wish(Axis axis) const override;

private:
    Asset<Sprite> _sprite;
    float _fillAmount = 1;
    FillDirection _fillDirection = FillDirection::LeftToRight;
    bool _preservesAspect = false;
    bool _coversArea = false;  // fills it without being stretched: what is too long is cut off on both sides

    REFLECTED
};

}
