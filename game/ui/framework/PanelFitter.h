#pragma once
#include "engine/object/Vector.h"
#include "engine/ui/UiComponent.h"

#include <vector>

namespace UI::Util {

// Shows panels as large as they can be: side by side on a wide screen, one below the other on a high one, many in rows.
class PanelFitter : public Engine::UiComponent {
public:
    // For who hides some of them: the others take their room.
    void Fit();

protected:
    void OnEnabled() override;
    void OnRectChanged() override { Fit(); }

private:
    Engine::Vector2 SizeOf(std::size_t panel, bool isAlone) const;

    Engine::Vector2 _panelSize{600, 600};
    std::vector<Engine::Vector2> _sizes;  // of the first panels, where they aren't all the same; those of a row stand at its upper edge
    std::vector<Engine::Vector2> _sizesUpright;  // the same on an upright phone
    Engine::Vector2 _sizeAloneUpright;           // there, of one that has no other beside it; 0 0: the same
    float _spacing = 40;
    float _maxScale = 1.5f;

    REFLECTED
};

}
