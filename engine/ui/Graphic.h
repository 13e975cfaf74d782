#pragma once
#include "engine/object/Vector.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

class DrawList;

// The base of everything in the interface that can be seen and hit. By itself it is an invisible area that takes hits.
class Graphic : public UiComponent {
public:
    Engine::Color Color() const { return _color; }
    void SetColor(const Engine::Color& color) { _color = color; }
    float Alpha() const { return _color.A; }
    void SetAlpha(float alpha) { _color.A = alpha; }

    // A second colour that multiplies the first: widgets show their state with it.
    Engine::Color Tint() const { return _tint; }
    // At once when the time is 0 or nobody sees it. Replaces a fade that still runs; goes on while the game stands still.
    void FadeTint(const Engine::Color& tint, float seconds);

    // Whether a finger on it is meant for it, and not for what lies behind.
    bool IsHitTarget() const { return _isHitTarget; }
    void SetHitTarget(bool hitTarget) { _isHitTarget = hitTarget; }
    virtual bool IsHit(Vector2 screenPoint) const;

protected:
    friend class UiWalk;

    // Draws it in units of its own rectangle. `color` is its colour with everything that changes it.
    virtual void Paint(DrawList& /*list*/, const Engine::Color& /*color*/, const UiContext& /*context*/) {}
    PictureLook Look() const;
    Graphic* AsGraphic() override { return this; }

private:
    Engine::Color _color, _tint;
    bool _isHitTarget = true;

    REFLECTED
};

}
