#include "game/ui/framework/PlacedUpright.h"

#include "engine/object/Reflect.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/ScreenChecker.h"

REFLECT(UI::Util::PlacedUpright, Engine::Component)
    FIELD(_anchoredPosition)
    FIELD(_sizeDelta)
    FIELD(_preferredHeight)
    FIELD(_cellSize)
END

namespace UI::Util {

void PlacedUpright::OnCreated() {
    Component::OnCreated();
    const auto rect = Get<Engine::RectTransform>();
    if (_anchoredPosition) _usual.Position = rect->AnchoredPosition();
    if (_sizeDelta) _usual.Size = rect->SizeDelta();
    if (_preferredHeight) _usual.PreferredHeight = Get<Engine::LayoutElement>()->PreferredHeight();
    if (_cellSize) _usual.CellSize = Get<Engine::GridLayoutGroup>()->CellSize();
    ::Core::Signals::Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&PlacedUpright::OnScreenChanged>(this));
    Adjust();
}

void PlacedUpright::Adjust() {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    const Place place = isUpright ? Place{_anchoredPosition, _sizeDelta, _preferredHeight, _cellSize} : _usual;
    const auto rect = Get<Engine::RectTransform>();
    if (place.Position) rect->SetAnchoredPosition(*place.Position);
    if (place.Size) rect->SetSizeDelta(*place.Size);
    if (place.PreferredHeight) Get<Engine::LayoutElement>()->SetPreferredHeight(*place.PreferredHeight);
    if (place.CellSize) Get<Engine::GridLayoutGroup>()->SetCellSize(*place.CellSize);
}

}
