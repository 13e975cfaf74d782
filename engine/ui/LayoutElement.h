#pragma once
#include "engine/ui/UiComponent.h"

namespace Engine {

// Says how much room its object wants in a group, whatever its picture or text would ask for. A number below 0 leaves that to
// them.
class LayoutElement : public UiComponent {
public:
    float MinWidth() const { return _minWidth; }
    void SetMinWidth(float width) { Set(_minWidth, width); }
    float MinHeight() const { return _minHeight; }
    void SetMinHeight(float height) { Set(_minHeight, height); }
    float PreferredWidth() const { return _preferredWidth; }
    void SetPreferredWidth(float width) { Set(_preferredWidth, width); }
    float PreferredHeight() const { return _preferredHeight; }
    void SetPreferredHeight(float height) { Set(_preferredHeight, height); }
    void SetFlexibleWidth(float share) { Set(_flexibleWidth, share); }

protected:
    void OnEnabled() override { MarkLayout(); }
    void OnDisabled() override { MarkLayout(); }
    RoomWish Wish(Axis axis) const override;
    bool StandsOutsideLayout() const override { return _ignoresLayout; }

private:
    void Set(float& field, float value);

    float _minWidth = -1, _minHeight = -1, _preferredWidth = -1, _preferredHeight = -1, _flexibleWidth = -1, _flexibleHeight = -1;
    bool _ignoresLayout = false;

    REFLECTED
};

}
