#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <optional>

namespace Util {
enum class ScreenChangeType;
}

namespace UI::Util {

// What stands elsewhere, or is larger or smaller, on an upright phone: there fingers need more room, and a page is as high as wide. What
// isn't given stays as it is.
class PlacedUpright : public Engine::Component {
protected:
    void OnCreated() override;

private:
    struct Place {
        std::optional<Engine::Vector2> Position, Size;
        std::optional<float> PreferredHeight;
        std::optional<Engine::Vector2> CellSize;
    };

    void Adjust();
    void OnScreenChanged(::Util::ScreenChangeType /*change*/) { Adjust(); }

    std::optional<Engine::Vector2> _anchoredPosition, _sizeDelta;
    std::optional<float> _preferredHeight;     // of the LayoutElement beside it
    std::optional<Engine::Vector2> _cellSize;  // of the GridLayoutGroup beside it
    Place _usual;

    REFLECTED
};

}
