#pragma once
#include "engine/ui/LayoutGroup.h"

#include <vector>

namespace Engine {

// Places children in a row or column. By default each gets the size it prefers, less when there isn't room for all, and
// those with a flexible size share what is left over.
class LinearLayoutGroup : public LayoutGroup {
public:
    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing);

protected:
    virtual Axis Direction() const = 0;

    void Measure(Axis axis) override;
    // The pass along one axis. An override may force further layouts of this group.
    void Arrange(Axis axis) override;

private:
    struct Sizes {
        float Minimum, Preferred, Flexible;
    };
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? _controlsWidth : _controlsHeight; }
    bool Expands(Axis axis) const { return axis == Axis::Horizontal ? _expandsWidth : _expandsHeight; }
    Sizes SizesOf(const RectTransform& member, Axis axis) const;

    float _spacing = 0;
    // Sizes that the group leaves alone are the children's own business.
    bool _controlsWidth = true, _controlsHeight = true;
    // Children take all the room there is, flexible or not.
    bool _expandsWidth = false, _expandsHeight = false;

    REFLECTED
};

class HorizontalLayoutGroup : public LinearLayoutGroup {
protected:
    Axis Direction() const override { return Axis::Horizontal; }
};

class VerticalLayoutGroup : public LinearLayoutGroup {
protected:
    Axis Direction() const override { return Axis::Vertical; }
};

}
