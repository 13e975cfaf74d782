#pragma once
#include "engine/draw/Renderer.h"

namespace Engine {

// Makes all renderers below it stand before or behind others as one: a character's arm never reaches behind somebody else. Among
// themselves they sort as ever. While it is switched off they stand alone.
class SortingGroup : public Component {
public:
    SortingLayer GetSortingLayer() const { return _sortingLayer; }
    void SetSortingLayer(SortingLayer layer) { _sortingLayer = layer; }
    int SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int order) { _sortingOrder = order; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Renderer;
    friend class SceneView;

    // The nearest that is switched on, from this object upwards.
    static SortingGroup* Above(const Object* object);

    SortingLayer _sortingLayer = SortingLayer::Default;
    int _sortingOrder = 0;
    int _members = -1;  // its list in the view that is being drawn
    std::uint64_t _view = 0;

    REFLECTED
};

}
