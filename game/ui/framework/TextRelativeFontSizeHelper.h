/*
 * Declares the component that ties a text's font sizes to a rectangle. UpdateValues writes them at
 * once, UpdateValuesEndOfFrame after the frame's layout has had its turn.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

namespace Engine {
class RectTransform;
class UiText;
}

namespace UI::Util {

// A text's size, and the limits of its automatic size, as parts of a rectangle's width or height.
class TextRelativeFontSizeHelper : public Engine::Component {
public:
    void UpdateValues();
    void UpdateValuesEndOfFrame();

    // For designers.
    Engine::Vector2 ReferenceSize() const;
    float CalculateRelativeHorizontalPercentage(float value) const;
    float CalculateRelativeVerticalPercentage(float value) const;

protected:
    void OnStarted() override;
    void OnEnabled() override;

private:
    void OnForceAdjustCanvases();
    static Engine::Routine UpdateEndOfFrameRoutine(Engine::Ref<TextRelativeFontSizeHelper> helper);

    // Both may be left empty: OnStarted fills them in. While either is missing, UpdateValues does
    // nothing.
    Engine::Ref<Engine::UiText> _text;
    Engine::Ref<Engine::RectTransform> _reference;
    // Three groups of the same form follow, for the size and its two limits. Each is handed to
    // PartOf together with its percentage.
    bool _fontSize = false, _fontSizeUsesWidth = false, _fontSizeUsesHeight = false;
    float _fontSizePercentage = 0.1f;
    bool _fontSizeMin = false, _fontSizeMinUsesWidth = false, _fontSizeMinUsesHeight = false;
    float _fontSizeMinPercentage = 0.1f;
    bool _fontSizeMax = false, _fontSizeMaxUsesWidth = false, _fontSizeMaxUsesHeight = false;
    float _fontSizeMaxPercentage = 0.1f;
    bool _resizeImmediatelyEvenIfNotEnabled = false;
    // Set when a canvas signal was put off; OnEnabled clears it.
    bool _resizeOnEnable = false;

    REFLECTED
};

}
