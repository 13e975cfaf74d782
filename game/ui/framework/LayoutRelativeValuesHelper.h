/*
 * Declares a component with the same group of settings for each of four paddings and two spacings:
 * a switch, a choice of width or height, and a share. Updates can run at once or at the end of the
 * frame. The calculating methods go the other way, from a size to the share that would yield it.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

namespace Engine {
class LayoutGroup;
class RectTransform;
}

namespace UI::Util {

// Padding and spacing of a layout group as parts of a rectangle's size, so that a screen looks the same on every device. Width
// goes before height; with neither a value stays as it is.
class LayoutRelativeValuesHelper : public Engine::Component {
public:
    void UpdateValues();
    void UpdateValuesEndOfFrame();

    // For designers.
    Engine::Vector2 ReferenceSize() const;
    // With a reference 1920 wide, a value of 96 gives 0.05, the number to enter as a percentage
    // that uses width.
    float CalculateRelativeHorizontalPercentage(float value) const { return CalculateRelativePercentage(value, ReferenceSize().X); }
    float CalculateRelativeVerticalPercentage(float value) const { return CalculateRelativePercentage(value, ReferenceSize().Y); }
    static float CalculateRelativePercentage(float value, float referenceValue);
    bool IsGrid() const;
    std::string XSpacingLabel() const { return SpacingLabel(""); }
    std::string XSpacingUsesWidthLabel() const { return SpacingLabel(" Uses Width"); }
    std::string XSpacingUsesHeightLabel() const { return SpacingLabel(" Uses Height"); }
    std::string XSpacingPercentageLabel() const { return SpacingLabel(" Percentage"); }

protected:
    void OnStarted() override;
    void OnEnabled() override;

private:
    void OnForceAdjustCanvases();
    Engine::Routine UpdateEndOfFrameRoutine();
    // Only a grid has two spacings to tell apart: the same field reads "X Spacing Percentage"
    // there and "Spacing Percentage" on other groups.
    std::string SpacingLabel(const char* what) const { return std::string(IsGrid() ? "X Spacing" : "Spacing") + what; }

    Engine::Ref<Engine::LayoutGroup> _layoutGroup;
    // May be left empty; OnStarted then picks one. UpdateValues reads it unchecked, so it must be
    // set by then.
    Engine::Ref<Engine::RectTransform> _reference;
    bool _leftPadding = false, _leftPaddingUsesWidth = false, _leftPaddingUsesHeight = false;
    // A fraction, not a number out of 100: 1 is the whole side.
    float _leftPaddingPercentage = 1;
    bool _rightPadding = false, _rightPaddingUsesWidth = false, _rightPaddingUsesHeight = false;
    float _rightPaddingPercentage = 1;
    bool _topPadding = false, _topPaddingUsesWidth = false, _topPaddingUsesHeight = false;
    float _topPaddingPercentage = 1;
    bool _bottomPadding = false, _bottomPaddingUsesWidth = false, _bottomPaddingUsesHeight = false;
    float _bottomPaddingPercentage = 1;
    bool _xSpacing = false, _xSpacingUsesWidth = false, _xSpacingUsesHeight = false;
    float _xSpacingPercentage = 1;
    bool _ySpacing = false, _ySpacingUsesWidth = false, _ySpacingUsesHeight = false;
    float _ySpacingPercentage = 1;
    bool _resizeOnEnable = false;

    REFLECTED
};

}
