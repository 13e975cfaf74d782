#pragma once
#include "engine/ui/UiComponent.h"

#include <optional>

namespace Engine {

// Makes its rectangle as large as its content - a text, a picture, a group - prefers to be.
class SizeFitter : public UiComponent {
public:
protected:
    void OnEnabled() override { MarkLayout(); }
    void OnContextChanged() override;
    void FitItself(Axis axis) override;
    bool NeedsLayout() const override { return _fitsWidth || _fitsHeight; }

private:
    bool _fitsWidth = false, _fitsHeight = true;
    std::optional<float> _spare;  // of the width around it, so much stays free: a longer content is squeezed

    REFLECTED
};

}
