/*
 * Reads the size of a reference rectangle and writes parts of it into a layout group as padding
 * and spacing. The first pass comes at the end of the frame in which the component starts; later
 * ones follow the signal to adjust canvases. If that signal finds the object inactive, the pass is
 * put off through _resizeOnEnable until it is enabled again. Values that are switched off keep
 * what the group already has.
 */
#include "game/ui/framework/LayoutRelativeValuesHelper.h"

#include "engine/object/Reflect.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/RelativeSize.h"
#include "game/util/FloatExtensions.h"

REFLECT(UI::Util::LayoutRelativeValuesHelper, Engine::Component)
    FIELD(_layoutGroup)
    FIELD(_reference)
    FIELD(_leftPadding)
    FIELD(_leftPaddingUsesWidth)
    FIELD(_leftPaddingUsesHeight)
    FIELD(_leftPaddingPercentage)
    FIELD(_rightPadding)
    FIELD(_rightPaddingUsesWidth)
    FIELD(_rightPaddingUsesHeight)
    FIELD(_rightPaddingPercentage)
    FIELD(_topPadding)
    FIELD(_topPaddingUsesWidth)
    FIELD(_topPaddingUsesHeight)
    FIELD(_topPaddingPercentage)
    FIELD(_bottomPadding)
    FIELD(_bottomPaddingUsesWidth)
    FIELD(_bottomPaddingUsesHeight)
    FIELD(_bottomPaddingPercentage)
    FIELD(_xSpacing)
    FIELD(_xSpacingUsesWidth)
    FIELD(_xSpacingUsesHeight)
    FIELD(_xSpacingPercentage)
    FIELD(_ySpacing)
    FIELD(_ySpacingUsesWidth)
    FIELD(_ySpacingUsesHeight)
    FIELD(_ySpacingPercentage)
    OPERATION(UpdateValues)
    OPERATION(UpdateValuesEndOfFrame)
END

namespace UI::Util {

using ::Core::Signals::Signals;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

void LayoutRelativeValuesHelper::OnStarted() {
    Component::OnStarted();
    // A reference set beforehand wins. Otherwise it is the rectangle around the group, or the
    // group's own when nothing lies around it.
    if (!_reference) _reference = _layoutGroup->Rectangle().Outer() ? _layoutGroup->Rectangle().Outer() : &_layoutGroup->Rectangle();
    UpdateValuesEndOfFrame();
    Signals::Get<::Core::Signals::OnForceAdjustCanvases>().AddListener(
        Engine::Bind<&LayoutRelativeValuesHelper::OnForceAdjustCanvases>(this));
}

void LayoutRelativeValuesHelper::OnForceAdjustCanvases() {
    // An inactive object only notes that its values are out of date; OnEnabled catches up.
    if (Owner().IsActiveInHierarchy()) UpdateValues();
    else _resizeOnEnable = true;
}

void LayoutRelativeValuesHelper::OnEnabled() {
    Component::OnEnabled();
    // The exchange clears the mark while reading it, so one missed signal leads to one update, not
    // to one at every enabling.
    if (std::exchange(_resizeOnEnable, false)) UpdateValuesEndOfFrame();
}

void LayoutRelativeValuesHelper::UpdateValuesEndOfFrame() { StartRoutine(UpdateEndOfFrameRoutine()); }

Engine::Routine LayoutRelativeValuesHelper::UpdateEndOfFrameRoutine() {
    co_await Engine::EndOfFrame();
    UpdateValues();
}

void LayoutRelativeValuesHelper::UpdateValues() {
    const Engine::Vector2 size = _reference->Size();
    Engine::Insets padding = _layoutGroup->Padding();
    const auto pad = [&](int& side, bool isOn, bool usesWidth, bool usesHeight, float percentage) {
        // Without a part the side keeps the padding read above. Padding is whole numbers, so a
        // part of 24.6 becomes 25.
        if (const auto part = PartOf(size, isOn, usesWidth, usesHeight, percentage)) side = FloatExtensions::RoundToInt(*part);
    };
    pad(padding.Left, _leftPadding, _leftPaddingUsesWidth, _leftPaddingUsesHeight, _leftPaddingPercentage);
    pad(padding.Right, _rightPadding, _rightPaddingUsesWidth, _rightPaddingUsesHeight, _rightPaddingPercentage);
    pad(padding.Top, _topPadding, _topPaddingUsesWidth, _topPaddingUsesHeight, _topPaddingPercentage);
    pad(padding.Bottom, _bottomPadding, _bottomPaddingUsesWidth, _bottomPaddingUsesHeight, _bottomPaddingPercentage);
    // With all four sides off the group's padding is not written at all.
    if (_leftPadding || _rightPadding || _topPadding || _bottomPadding) _layoutGroup->SetPadding(padding);

    const auto x = PartOf(size, _xSpacing, _xSpacingUsesWidth, _xSpacingUsesHeight, _xSpacingPercentage);
    const auto y = PartOf(size, _ySpacing, _ySpacingUsesWidth, _ySpacingUsesHeight, _ySpacingPercentage);
    // A linear group has one spacing, and it is taken from the X settings whichever way the group
    // runs; the Y settings count for grids only. A grid with just one axis switched on keeps its
    // present spacing on the other.
    if (const auto line = Engine::RefCast<Engine::LinearLayoutGroup>(_layoutGroup)) line->SetSpacing(x.value_or(line->Spacing()));
    else if (const auto grid = Engine::RefCast<Engine::GridLayoutGroup>(_layoutGroup); grid && (_xSpacing || _ySpacing))
        grid->SetSpacing({x.value_or(grid->Spacing().X), y.value_or(grid->Spacing().Y)});
}

Engine::Vector2 LayoutRelativeValuesHelper::ReferenceSize() const { return ReferenceSizeOf(*this, _reference); }

float LayoutRelativeValuesHelper::CalculateRelativePercentage(float value, float referenceValue) {
    // A reference of about zero gives 0 instead of a division by zero. Otherwise 48 of 1920 gives
    // 0.025.
    return FloatExtensions::ApproximatelyEqual(referenceValue, 0) ? 0 : value / referenceValue;
}

bool LayoutRelativeValuesHelper::IsGrid() const { return static_cast<bool>(Engine::RefCast<Engine::GridLayoutGroup>(_layoutGroup)); }

}
