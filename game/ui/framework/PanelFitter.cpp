/*
 * Arranges the active children in centred rows and scales them all alike to fill the rectangle.
 * Fit tries each number of columns, keeps the one that allows the largest scale, and then places
 * the panels row by row from the top. It runs when the component is enabled, when its rectangle
 * changes, and when others call it after hiding panels.
 */
#include "game/ui/framework/PanelFitter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/util/ScreenChecker.h"

#include <algorithm>
#include <span>

REFLECT(UI::Util::PanelFitter, Engine::UiComponent)
    FIELD(_panelSize)
    FIELD(_sizes)
    FIELD(_sizesUpright)
    FIELD(_sizeAloneUpright)
    FIELD(_spacing)
    FIELD(_maxScale)
END

namespace UI::Util {

void PanelFitter::OnEnabled() {
    UiComponent::OnEnabled();
    Fit();
}

// The panel's index counts hidden children, too. Upright, a size for a lone panel goes first, then
// the upright list, if it has entries; an index beyond the chosen list gets _panelSize.
Engine::Vector2 PanelFitter::SizeOf(std::size_t panel, bool isAlone) const {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    if (isUpright && isAlone && _sizeAloneUpright != Engine::Vector2()) return _sizeAloneUpright;
    const auto& sizes = isUpright && !_sizesUpright.empty() ? _sizesUpright : _sizes;
    return panel < sizes.size() ? sizes[panel] : _panelSize;
}

void PanelFitter::Fit() {
    struct Panel {
        Engine::Ref<Engine::Object> Object;
        Engine::Vector2 Size;
    };
    std::vector<Panel> panels;
    const bool isAlone = std::ranges::count_if(Owner().Children(), [](const auto& panel) { return panel->IsActive(); }) == 1;
    for (std::size_t i = 0; const auto& panel : Owner().Children()) {
        if (panel->IsActive()) panels.push_back({panel, SizeOf(i, isAlone)});
        // Counted for hidden panels as well, so that each keeps its own entry in the size lists.
        ++i;
    }
    const auto rowsOf = [&](std::size_t columns) {
        std::vector<std::span<const Panel>> rows;
        for (std::size_t first = 0; first < panels.size(); first += columns)
            rows.push_back(std::span(panels).subspan(first, std::min(columns, panels.size() - first)));
        return rows;
    };
    // With the room to the next one.
    const auto sizeOfRow = [this](std::span<const Panel> row) {
        Engine::Vector2 size;
        // Two panels of 600 by 600 with spacing 40 give 1280 by 640. The surplus spacing is taken
        // off once for the whole, which leaves 1240 by 600.
        for (const Panel& panel : row) size = {size.X + panel.Size.X + _spacing, std::max(size.Y, panel.Size.Y + _spacing)};
        return size;
    };
    const auto sizeOfAll = [&](std::size_t columns) {
        Engine::Vector2 size;
        for (const auto& row : rowsOf(columns)) size = {std::max(size.X, sizeOfRow(row).X), size.Y + sizeOfRow(row).Y};
        return size - Engine::Vector2{_spacing, _spacing};
    };
    const Engine::Vector2 room = Rectangle().Size();
    std::size_t columns = 1;
    float scale = 0;
    // Begins with a single row, and a tie keeps the larger number of columns. Three panels of 600
    // with spacing 40 in a room of 1240 by 1240: three columns fit at 0.66, two at 1, one at 0.66,
    // so two win. Without active panels neither this loop nor the placing does anything.
    for (std::size_t tried = panels.size(); tried > 0; --tried) {
        const Engine::Vector2 size = sizeOfAll(tried);
        const float fits = std::min(room.X / size.X, room.Y / size.Y);
        if (fits <= scale) continue;
        scale = fits;
        columns = tried;
    }
    scale = std::min(scale, _maxScale);
    float top = sizeOfAll(columns).Y / 2;
    // The last row may be shorter, and stands in the middle.
    for (const auto& row : rowsOf(columns)) {
        // Half the row's width without its surplus spacing, to the left of the middle: for two
        // panels of 600, (40 - 1280) / 2 = -620, which puts their centres at -320 and 320.
        float left = (_spacing - sizeOfRow(row).X) / 2;
        for (const auto& [object, size] : row) {
            const auto rectangle = object->Get<Engine::RectTransform>();
            rectangle->SetSizeDelta(size);
            // Positions are scaled along with the panels, so the spacing shrinks or grows with
            // them.
            rectangle->SetAnchoredPosition({(left + size.X / 2) * scale, (top - size.Y / 2) * scale});
            object->SetLocalScale({scale, scale, 1});
            left += size.X + _spacing;
        }
        top -= sizeOfRow(row).Y;
    }
    TellContextChanged();  // letters may have become too small
}

}
