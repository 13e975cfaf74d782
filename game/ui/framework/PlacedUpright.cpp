#include "game/ui/framework/PlacedUpright.h"

#include "engine/draw/Screen.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/input/ButtonPrompts.h"
#include "game/input/GameInput.h"
#include "game/util/ScreenChecker.h"

REFLECT(UI::Util::PlacedUpright, Engine::UiComponent)
    FIELD(_anchoredPosition)
    FIELD(_sizeDelta)
    FIELD(_preferredWidth)
    FIELD(_preferredHeight)
    FIELD(_cellSize)
    FIELD(_spacing)
    FIELD(_fontSize)
    FIELD(_belowWidth)
    FIELD(_leastSize)
    FIELD(_onlyFor)
END

namespace UI::Util {

using ::Core::Signals::Signals;
using Engine::Vector2;

static float FontSizeOf(const Engine::UiText& text) { return text.IsAutoSized() ? text.MaxFontSize() : text.Style().Size; }

void PlacedUpright::OnCreated() {
    UiComponent::OnCreated();
    const auto& rect = Rectangle();
    _usualSize = rect.SizeDelta();
    _usual.emplace();
    if (_anchoredPosition) _usual->Position = rect.AnchoredPosition();
    if (_sizeDelta) _usual->Size = _usualSize;
    const auto element = Get<Engine::LayoutElement>();
    if (_preferredWidth) _usual->PreferredWidth = element->PreferredWidth();
    if (_preferredHeight) _usual->PreferredHeight = element->PreferredHeight();
    if (element) _usualLeast = {element->MinWidth(), element->MinHeight()};
    if (_cellSize) _usual->CellSize = Get<Engine::GridLayoutGroup>()->CellSize();
    if (_spacing) _usual->Spacing = Get<Engine::LinearLayoutGroup>()->Spacing();
    if (_fontSize) _usual->FontSize = FontSizeOf(*Get<Engine::UiText>());
    Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&PlacedUpright::OnScreenChanged>(this));
    // The chat has taken its part of the screen.
    Signals::Get<::Core::Signals::OnForceAdjustCanvases>().AddListener(Engine::Bind<&PlacedUpright::Adjust>(this));
    if (_onlyFor) ControllerSupport::GameInput::OnDeviceChanged.Add(Engine::Bind<&PlacedUpright::OnDeviceChanged>(this));
    Adjust();
}

// By then whatever stands around it has its size.
void PlacedUpright::OnEnabled() {
    UiComponent::OnEnabled();
    Adjust();
}

// What stands around it is drawn larger or smaller.
void PlacedUpright::OnContextChanged() {
    UiComponent::OnContextChanged();
    if (IsActiveAndEnabled()) Adjust();
}

// In units of its own, however large it is drawn by what stands around it. While a popup unfolds that isn't its real size yet. A tablet is
// wider than phones are, and the thumbs on it aren't.
Vector2 PlacedUpright::LeastSize() const {
    const Vector2 screen = Engine::Screen::Size();
    const float scale = std::max(Owner().WorldScale().X, Context().PixelsPerUnit * 0.75f);
    return _leastSize * (std::min(screen.X / 1080, screen.Y / 1920) / scale);
}

bool PlacedUpright::IsPlaced() const {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    if (!isUpright && (_belowWidth == 0 || Rectangle().Outer()->Width() >= _belowWidth)) return false;
    return !_onlyFor || (*_onlyFor == ControllerSupport::ShowOnInputMode::Controller) == ControllerSupport::GameInput::IsUsingGamepad();
}

void PlacedUpright::Adjust() {
    if (!_usual) return;  // what stands beside it was there first, and has told of its size
    const bool isPlaced = IsPlaced();
    const Place place =
        isPlaced ? Place{_anchoredPosition, _sizeDelta, _preferredWidth, _preferredHeight, _cellSize, _spacing, _fontSize} : *_usual;
    auto& rect = Rectangle();
    if (place.Position) rect.SetAnchoredPosition(*place.Position);
    if (place.Size) rect.SetSizeDelta(*place.Size);
    if (place.PreferredWidth) Get<Engine::LayoutElement>()->SetPreferredWidth(*place.PreferredWidth);
    if (place.PreferredHeight) Get<Engine::LayoutElement>()->SetPreferredHeight(*place.PreferredHeight);
    if (place.CellSize) Get<Engine::GridLayoutGroup>()->SetCellSize(*place.CellSize);
    if (place.Spacing) Get<Engine::LinearLayoutGroup>()->SetSpacing(*place.Spacing);
    if (place.FontSize) {
        const auto text = Get<Engine::UiText>();
        text->IsAutoSized() ? text->SetMaxFontSize(*place.FontSize) : text->SetFontSize(*place.FontSize);
    }

    if (_leastSize == Vector2() || _sizeDelta || _preferredHeight) return;
    const Vector2 least = isPlaced ? LeastSize() : Vector2();
    if (const auto element = Get<Engine::LayoutElement>()) {
        element->SetMinWidth(std::max(_usualLeast.X, least.X));
        element->SetMinHeight(std::max(_usualLeast.Y, least.Y));
    }
    // Where it fills its surroundings, they say how large it is.
    Vector2 size = rect.SizeDelta();
    if (rect.AnchorMin().X == rect.AnchorMax().X) size.X = std::max(_usualSize.X, least.X);
    if (rect.AnchorMin().Y == rect.AnchorMax().Y) size.Y = std::max(_usualSize.Y, least.Y);
    rect.SetSizeDelta(size);
}

}
