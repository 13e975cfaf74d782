#pragma once
#include "engine/object/Vector.h"
#include "engine/ui/UiComponent.h"

#include <optional>

namespace ControllerSupport {
enum class InputDeviceType;
enum class ShowOnInputMode;
}
namespace Util {
enum class ScreenChangeType;
}

namespace UI::Util {

// What stands elsewhere, or is larger or smaller, on an upright phone: there fingers need more room, and a page is as high as wide. What
// isn't given stays as it is.
//
// Widgets bring the least size that a thumb hits (`like: thumb`), so no page has to think of it. It holds wherever the page doesn't say
// itself how large they are upright.
//
// A pad has no thumbs, and shows its buttons: what is placed for only one of both names it, `_onlyFor: Controller`.
class PlacedUpright : public Engine::UiComponent {
protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnContextChanged() override;

private:
    struct Place {
        std::optional<Engine::Vector2> Position, Size;
        std::optional<float> PreferredWidth, PreferredHeight;
        std::optional<Engine::Vector2> CellSize;
        std::optional<float> Spacing, FontSize;
    };

    void Adjust();
    void OnScreenChanged(::Util::ScreenChangeType /*change*/) { Adjust(); }
    void OnDeviceChanged(ControllerSupport::InputDeviceType /*device*/) { Adjust(); }
    bool IsPlaced() const;
    Engine::Vector2 LeastSize() const;

    std::optional<Engine::Vector2> _anchoredPosition, _sizeDelta;
    std::optional<float> _preferredWidth, _preferredHeight;  // of the LayoutElement beside it
    std::optional<Engine::Vector2> _cellSize;                // of the GridLayoutGroup beside it
    std::optional<float> _spacing;                           // of the row or column beside it
    std::optional<float> _fontSize;                          // of the text beside it, or the largest one if it shrinks
    float _belowWidth = 0;                                   // lying, too, it is placed so where there is less room around it
    Engine::Vector2 _leastSize;                              // in pixels of a screen that is 1080 wide
    std::optional<ControllerSupport::ShowOnInputMode> _onlyFor;
    std::optional<Place> _usual;  // none before it was created
    Engine::Vector2 _usualSize, _usualLeast;

    REFLECTED
};

}
