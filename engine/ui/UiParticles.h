#pragma once
#include "engine/ui/Graphic.h"

namespace Engine {

// Shows the ParticleSystem on the same object at its place in the interface. Sizes and speeds are in canvas units.
class UiParticles : public Graphic {
public:
    bool IsHit(Vector2) const override { return false; }

protected:
    void OnBuilt() override;
    void Paint(DrawList& list, const Engine::Color& color, const UiContext& context) override;

    REFLECTED
};

}
