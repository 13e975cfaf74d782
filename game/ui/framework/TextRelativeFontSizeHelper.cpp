/*
 * Derives a text's font size, and the lower and upper limits of its automatic size, from the
 * measured size of a reference rectangle. Requests start a routine that waits for the end of the
 * frame and then calls UpdateValues, which writes up to three sizes to the text. Starting up and
 * the canvas signal ask for such a pass. When the signal finds the object inactive it may only
 * leave a mark, which OnEnabled turns into a pass.
 */
#include "game/ui/framework/TextRelativeFontSizeHelper.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/CoroutineManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/ui/framework/LayoutRelativeValuesHelper.h"
#include "game/ui/framework/RelativeSize.h"

REFLECT(UI::Util::TextRelativeFontSizeHelper, Engine::Component)
    FIELD(_text)
    FIELD(_reference)
    FIELD(_fontSize)
    FIELD(_fontSizeUsesWidth)
    FIELD(_fontSizeUsesHeight)
    FIELD(_fontSizePercentage)
    FIELD(_fontSizeMin)
    FIELD(_fontSizeMinUsesWidth)
    FIELD(_fontSizeMinUsesHeight)
    FIELD(_fontSizeMinPercentage)
    FIELD(_fontSizeMax)
    FIELD(_fontSizeMaxUsesWidth)
    FIELD(_fontSizeMaxUsesHeight)
    FIELD(_fontSizeMaxPercentage)
    FIELD(_resizeImmediatelyEvenIfNotEnabled)
    OPERATION(UpdateValues)
    OPERATION(UpdateValuesEndOfFrame)
END

namespace UI::Util {

using ::Core::Signals::Signals;

void TextRelativeFontSizeHelper::OnStarted() {
    Component::OnStarted();
    if (!_text) _text = Get<Engine::UiText>();
    // Without a reference set by hand, the text is measured against the rectangle around it, or
    // against its own if nothing surrounds it.
    if (!_reference && _text) _reference = _text->Rectangle().Outer() ? _text->Rectangle().Outer() : &_text->Rectangle();
    UpdateValuesEndOfFrame();
    Signals::Get<::Core::Signals::OnForceAdjustCanvases>().AddListener(
        Engine::Bind<&TextRelativeFontSizeHelper::OnForceAdjustCanvases>(this));
}

void TextRelativeFontSizeHelper::OnForceAdjustCanvases() {
    // An inactive text puts the work off until it is enabled, unless the switch asks for it now.
    // Several signals while hidden still leave a single mark.
    if (Owner().IsActiveInHierarchy() || _resizeImmediatelyEvenIfNotEnabled) UpdateValuesEndOfFrame();
    else _resizeOnEnable = true;
}

void TextRelativeFontSizeHelper::OnEnabled() {
    Component::OnEnabled();
    // The exchange clears the mark as it reads it, so enabling again without a new signal starts
    // no pass.
    if (std::exchange(_resizeOnEnable, false)) UpdateValuesEndOfFrame();
}

// Also while the text is hidden, so that it comes back in its right size.
void TextRelativeFontSizeHelper::UpdateValuesEndOfFrame() {
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(UpdateEndOfFrameRoutine(this));
}

Engine::Routine TextRelativeFontSizeHelper::UpdateEndOfFrameRoutine(Engine::Ref<TextRelativeFontSizeHelper> helper) {
    co_await Engine::EndOfFrame();
    // The helper can be gone once the wait is over, so the reference is tested here and not before
    // the wait.
    if (helper) helper->UpdateValues();
}

void TextRelativeFontSizeHelper::UpdateValues() {
    if (!_text || !_reference) return;
    const Engine::Vector2 size = _reference->Size();
    // An empty result writes nothing: the text keeps the value it already has. The three sizes are
    // decided independently from one measurement.
    if (const auto part = PartOf(size, _fontSize, _fontSizeUsesWidth, _fontSizeUsesHeight, _fontSizePercentage)) _text->SetFontSize(*part);
    if (const auto part = PartOf(size, _fontSizeMin, _fontSizeMinUsesWidth, _fontSizeMinUsesHeight, _fontSizeMinPercentage))
        _text->SetMinFontSize(*part);
    if (const auto part = PartOf(size, _fontSizeMax, _fontSizeMaxUsesWidth, _fontSizeMaxUsesHeight, _fontSizeMaxPercentage))
        _text->SetMaxFontSize(*part);
}

Engine::Vector2 TextRelativeFontSizeHelper::ReferenceSize() const { return ReferenceSizeOf(*this, _reference); }
float TextRelativeFontSizeHelper::CalculateRelativeHorizontalPercentage(float value) const {
    return LayoutRelativeValuesHelper::CalculateRelativePercentage(value, ReferenceSize().X);
}
float TextRelativeFontSizeHelper::CalculateRelativeVerticalPercentage(float value) const {
    return LayoutRelativeValuesHelper::CalculateRelativePercentage(value, ReferenceSize().Y);
}

}
