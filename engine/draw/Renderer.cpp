/*
 * Holds what renderers share: colour, sorting, material and shader values, and their place in the
 * SceneView while they are enabled. Draw settles the colour and the material, hands the material
 * to the list and leaves the shapes to the derived class's Paint. Changes of sorting, visibility
 * or bounds must reach the view through Touch.
 */
#include "engine/draw/Renderer.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/Texture.h"
#include "engine/object/Reflect.h"

REFLECT_ENUM(Engine::SortingLayer, Background, Ground, Default, Foreground)
REFLECT(Engine::Renderer, Engine::Component)
    FIELD(_color)
    FIELD(_sortingLayer)
    FIELD(_sortingOrder)
    FIELD(_material)
    WRITABLE_PROPERTY(Color)
END

namespace Engine {

void Renderer::OnEnabled() { SceneView::Add(*this); }
void Renderer::OnDisabled() { SceneView::Remove(*this); }
void Renderer::BoundsChanged() { SceneView::Touch(*this); }

void Renderer::SetSortingLayer(SortingLayer layer) {
    _sortingLayer = layer;
    SceneView::Touch(*this);
}

void Renderer::SetSortingOrder(int order) {
    _sortingOrder = order;
    SceneView::Touch(*this);
}

void Renderer::SetSeenByCameras(bool isSeen) {
    _isSeenByCameras = isSeen;
    SceneView::Touch(*this);
}

// --- material ---

const Asset<Material>& Renderer::SharedMaterial() const { return _material ? _material : Material::Standard(); }

void Renderer::SetSharedMaterial(Asset<Material> material) {
    _material = std::move(material);
    // UsedMaterial prefers the own copy, which would go on hiding the new material.
    _ownMaterial = nullptr;
}

Material& Renderer::OwnMaterial() {
    // Copied at the first request, so that changes reach this renderer alone; later calls give the
    // same copy.
    if (!_ownMaterial) _ownMaterial = Material::Copy(SharedMaterial());
    return *_ownMaterial;
}

const Material& Renderer::UsedMaterial() const { return _ownMaterial ? *_ownMaterial : *SharedMaterial(); }
const Texture* Renderer::MaterialPicture() const { return UsedMaterial().MainTexture().Get(); }

const ShaderValues& Renderer::Values() const {
    // One empty set for all, so that the reference is valid even where no values were set.
    static const ShaderValues none;
    return _values ? *_values : none;
}

void Renderer::SetValues(ShaderValues values) { _values = std::make_unique<ShaderValues>(std::move(values)); }

// --- drawing ---

void Renderer::Draw(DrawList& list, const Engine::Color& tint) const {
    Engine::Color color = _color * tint;
    if (color.A <= 0) return;
    // With neither a material nor a copy the list gets null, not the standard material.
    const Material* material = _material || _ownMaterial ? UsedMaterial().DrawnAs(color) : nullptr;
    const ShaderValues* values = _values.get();
    // Without a material the values aren't handed to the list, so their colour has to be
    // multiplied in here or it would be lost.
    if (!material && values && values->HasColor()) color = _color * tint * values->Color("_Color");
    list.SetMaterial(material, material ? values : nullptr);
    Paint(list, color);
}

// The upright box around the rectangle, however it is turned. A side that points left or down
// shifts the start by that much: 2 x 1 at the origin, turned by 90 degrees, has the sides (0, 2)
// and (-1, 0), so the box starts at (-1, 0) and is 1 wide and 2 high.
Rect Renderer::ToWorld(const Object& object, const Rect& local) {
    const Matrix& matrix = object.LocalToWorld();
    const Vector2 x = matrix.X * local.Width, y = matrix.Y * local.Height;
    const Vector2 start = matrix.Point({local.X, local.Y});
    return {start.X + std::min(x.X, 0.0f) + std::min(y.X, 0.0f), start.Y + std::min(x.Y, 0.0f) + std::min(y.Y, 0.0f),
        std::abs(x.X) + std::abs(y.X), std::abs(x.Y) + std::abs(y.Y)};
}

}
