/*
 * Paints the object's ParticleSystem as part of the interface, after hiding it from the cameras so
 * that it isn't drawn twice.
 */
#include "engine/ui/UiParticles.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::UiParticles, Engine::Graphic)
END

namespace Engine {

void UiParticles::OnBuilt() {
    Graphic::OnBuilt();
    if (const auto system = Get<ParticleSystem>()) system->SetSeenByCameras(false);
}

void UiParticles::Paint(DrawList& list, const Engine::Color& color, const UiContext&) {
    const auto system = Get<ParticleSystem>();
    if (!system || !system->IsEnabled()) return;
    list.ResetTransform();
    system->Draw(list, color);
    // Keeps a material the particles may have set from reaching the next graphic.
    list.SetMaterial(nullptr);
}

}
