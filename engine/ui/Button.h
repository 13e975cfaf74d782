#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// Whoever presses twice by accident mustn't agree to what his first press has brought up. So a button that gives away what can't be had
// back lets him read first:
//
//     _buyButton->AwaitReader();            // it has come up, or stands for something else now
//
// For a moment from then on, and from whenever it comes back into view, his presses do nothing. Cancelling needs no reader,
// unless it gives something away, too.
class Button : public Selectable, public PointerClickHandler {
public:
    static constexpr float ReadingTime = 0.5f;

    DesignerEvent<> Clicked;

    // What programs do: only when the button is active and interactable.
    void Click();
    // What the player does: a finger by itself, keys and pads through whoever hears them. The same, once he could read it.
    void Press();
    void AwaitReader(float seconds = ReadingTime);
    bool CouldBeRead() const;  // by who presses now

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnEnabled() override;

private:
    bool CouldBeRead(double until) const;

    float _readingTime = 0;
    double _shownAt = 0, _touchedAt = 0;

    REFLECTED
};

}
