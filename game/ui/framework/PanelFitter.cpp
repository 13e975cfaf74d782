#include "game/ui/framework/PanelFitter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(UI::Util::PanelFitter, Engine::UiComponent)
    FIELD(_panelSize)
    FIELD(_heights)
    FIELD(_spacing)
    FIELD(_maxScale)
END

namespace UI::Util {

void PanelFitter::OnEnabled() {
    UiComponent::OnEnabled();
    Fit();
}

Engine::Vector2 PanelFitter::SizeOf(std::size_t panel) const {
    return {_panelSize.X, panel < _heights.size() ? _heights[panel] : _panelSize.Y};
}

void PanelFitter::Fit() {
    auto panels = Owner().Children();
    std::erase_if(panels, [](const auto& panel) { return !panel->IsActive(); });
    const std::size_t count = panels.size();
    const Engine::Vector2 room = Rectangle().Size();
    const auto widthOf = [this](std::size_t columns) { return (_panelSize.X + _spacing) * static_cast<float>(columns) - _spacing; };
    const auto rowHeight = [&](std::size_t first, std::size_t columns) {
        float height = 0;
        for (std::size_t i = first; i < std::min(first + columns, count); ++i) height = std::max(height, SizeOf(i).Y);
        return height;
    };
    const auto heightOf = [&](std::size_t columns) {
        float height = -_spacing;
        for (std::size_t first = 0; first < count; first += columns) height += rowHeight(first, columns) + _spacing;
        return height;
    };
    std::size_t columns = 1;
    float scale = 0;
    for (std::size_t tried = count; tried > 0; --tried) {
        const float fits = std::min(room.X / widthOf(tried), room.Y / heightOf(tried));
        if (fits <= scale) continue;
        scale = fits;
        columns = tried;
    }
    scale = std::min(scale, _maxScale);
    float top = heightOf(columns) / 2;
    for (std::size_t first = 0; first < count; first += columns) {
        // The last row may be shorter, and stands in the middle.
        const std::size_t inRow = std::min(columns, count - first);
        for (std::size_t i = first; i < first + inRow; ++i) {
            const float column = static_cast<float>(i - first) - static_cast<float>(inRow - 1) / 2;
            const auto rectangle = panels[i]->Get<Engine::RectTransform>();
            rectangle->SetSizeDelta(SizeOf(i));
            rectangle->SetAnchoredPosition({column * (_panelSize.X + _spacing) * scale, (top - SizeOf(i).Y / 2) * scale});
            panels[i]->SetLocalScale({scale, scale, 1});
        }
        top -= rowHeight(first, columns) + _spacing;
    }
}

}
