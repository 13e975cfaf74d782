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
    auto panels = Owner().Children();
    std::erase_if(panels, [](const auto& panel) { return !panel->IsActive(); });
    const int count = static_cast<int>(panels.size());
    const Engine::Vector2 room = Rectangle().Size();
    const auto rowsFor = [count](int columns) { return (count + columns - 1) / columns; };
    const auto length = [this](float panel, int panels) { return (panel + _spacing) * static_cast<float>(panels) - _spacing; };
    int bestColumns = 1;
    float scale = 0;
    for (int columns = count; columns > 0; --columns) {
        const float fits = std::min(room.X / length(_panelSize.X, columns), room.Y / length(_panelSize.Y, rowsFor(columns)));
        if (fits <= scale) continue;
        scale = fits;
        bestColumns = columns;
    }
    scale = std::min(scale, _maxScale);
    for (int i = 0; i < count; ++i) {
        // The last row may be shorter, and stands in the middle.
        const int row = i / bestColumns, inRow = std::min(bestColumns, count - row * bestColumns);
        const Engine::Vector2 place{static_cast<float>(i % bestColumns) - static_cast<float>(inRow - 1) / 2,
            static_cast<float>(rowsFor(bestColumns) - 1) / 2 - static_cast<float>(row)};
        const auto& panel = panels[static_cast<std::size_t>(i)];
        const auto rectangle = panel->Get<Engine::RectTransform>();
        rectangle->SetSizeDelta(_panelSize);
        rectangle->SetAnchoredPosition({place.X * (_panelSize.X + _spacing) * scale, place.Y * (_panelSize.Y + _spacing) * scale});
        panel->SetLocalScale({scale, scale, 1});
    }
}

}
