#include "game/ui/framework/PanelFitter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(UI::Util::PanelFitter, Engine::UiComponent)
    FIELD(_panelSize)
    FIELD(_spacing)
    FIELD(_maxScale)
END

namespace UI::Util {

void PanelFitter::OnEnabled() {
    UiComponent::OnEnabled();
    Fit();
}

void PanelFitter::Fit() {
    const auto panels = Owner().Children();
    const Engine::Vector2 room = Rectangle().Size();
    const float count = static_cast<float>(panels.size()), gaps = _spacing * (count - 1);
    const float inRow = std::min(room.X / (_panelSize.X * count + gaps), room.Y / _panelSize.Y);
    const float inColumn = std::min(room.X / _panelSize.X, room.Y / (_panelSize.Y * count + gaps));
    const float scale = std::min(std::max(inRow, inColumn), _maxScale);
    const Engine::Vector2 step =
        (inRow >= inColumn ? Engine::Vector2{_panelSize.X + _spacing, 0} : Engine::Vector2{0, -_panelSize.Y - _spacing}) * scale;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        const auto panel = panels[i]->Get<Engine::RectTransform>();
        panel->SetSizeDelta(_panelSize);
        panel->SetAnchoredPosition(step * (static_cast<float>(i) - (count - 1) / 2));
        panels[i]->SetLocalScale({scale, scale, 1});
    }
}

}
