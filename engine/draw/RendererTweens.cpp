/*
 * Builds tweens that change colors, a camera's size or a material over time. Most pass a getter
 * and a setter to a shared helper, so the start value isn't handed over here. Fading a whole
 * branch of objects runs on bare progress instead, because each renderer has a start of its own.
 */
#include "engine/draw/RendererTweens.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/routine/ComponentTween.h"

namespace Engine {

Tween FadeTo(Renderer& renderer, float alpha, float duration) {
    return TweenOf(renderer, [](auto& r) { return r.Alpha(); }, [](auto& r, float a) { r.SetAlpha(a); }, alpha, duration);
}

Tween ColorTo(Renderer& renderer, const Color& color, float duration) {
    return TweenOf(renderer, [](auto& r) { return r.Color(); }, [](auto& r, Color c) { r.SetColor(c); }, color, duration);
}

Tween ZoomTo(Camera& camera, float size, float duration) {
    return TweenOf(
        camera, [](auto& c) { return c.OrthographicSize(); }, [](auto& c, float s) { c.SetOrthographicSize(s); }, size, duration);
}

Tween FadeTo(Material& material, float alpha, float duration) {
    // The callbacks keep a plain pointer, so the material must outlive the tween.
    Material* const target = &material;
    const auto color = [target] { return target->HasColor() ? target->Color("_Color") : Color::White; };
    return Tween::To(
        target, [color] { return color().A; }, [target, color](float a) { target->SetColor("_Color", color().WithAlpha(a)); }, alpha,
        duration)
        .SetTarget(target);
}

Tween FadeBelow(Object& object, float alpha, float duration) {
    struct Faded {
        Ref<Renderer> Thing;
        float Start;
    };
    // The start values are read when the tween begins, as with any other.
    const auto all = std::make_shared<std::vector<Faded>>();
    Object* const root = &object;
    return Tween::Progress(
        root,
        [all, root, alpha](float progress) {
            // Filled at the first step and shared by later ones; while no renderer is found, each
            // step searches again. From 0.8 to 0.2, progress 0.5 gives 0.5. Renderers that are
            // gone meanwhile are skipped.
            if (all->empty())
                for (const auto& renderer : root->FindAllBelow<Renderer>(true)) all->push_back({renderer, renderer->Alpha()});
            for (const Faded& faded : *all)
                if (faded.Thing) faded.Thing->SetAlpha(faded.Start + (alpha - faded.Start) * progress);
        },
        duration)
        .SetTarget(root)
        .SetLink(Ref<Object>(root));
}

}
