#pragma once
#include "engine/draw/Material.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <memory>

namespace Engine {

class DrawList;

// The depths of the world, the farthest first. Inside one, the sorting order decides, then the place: what stands lower on the
// screen is in front.
enum class SortingLayer { Background, Ground, Default, Foreground };

// The base of everything that cameras see.
class Renderer : public Component {
public:
    Engine::Color Color() const { return _color; }
    void SetColor(const Engine::Color& color) { _color = color; }
    float Alpha() const { return _color.A; }
    void SetAlpha(float alpha) { _color.A = alpha; }

    SortingLayer GetSortingLayer() const { return _sortingLayer; }
    void SetSortingLayer(SortingLayer layer);
    int SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int order);

    // Never none.
    const Asset<Material>& SharedMaterial() const;
    void SetSharedMaterial(Asset<Material> material);
    // A copy that only this renderer has, made at the first call.
    Material& OwnMaterial();
    // Replace values of the material for this renderer alone, and leave the material as it is.
    const ShaderValues& Values() const;
    void SetValues(ShaderValues values);

    // Off for what somebody else draws, such as particles in the interface.
    void SetSeenByCameras(bool isSeen);
    // Adds it to a list in world units.
    void Draw(DrawList& list, const Engine::Color& tint = Engine::Color::White) const;

    // In the world; also of inactive renderers. Nothing to show: no size. Whoever overrides it calls BoundsChanged when something else
    // than the object's placement changes them.
    virtual Rect Bounds() const = 0;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    void BoundsChanged();
    // Adds itself in world units. The color is the renderer's own with what its material adds.
    virtual void Paint(DrawList& list, const Engine::Color& color) const = 0;
    // The picture of the material, for renderers that have none themselves.
    const Texture* MaterialPicture() const;
    static Rect ToWorld(const Object& object, const Rect& local);

private:
    friend class SceneView;
    const Material& UsedMaterial() const;

    Engine::Color _color;
    SortingLayer _sortingLayer = SortingLayer::Default;
    int _sortingOrder = 0;
    bool _isSeenByCameras = true;
    Asset<Material> _material;
    std::shared_ptr<Material> _ownMaterial;
    std::unique_ptr<ShaderValues> _values;

    std::size_t _place = 0;  // in the list of all

    REFLECTED
};

}
