/*
 * Follows each finger in a slot from touch to lift and reports every accepted step to the
 * interface. In a change, 1 is a touch, 0 a lift and any other value a move.
 */
#include "engine/input/Touchscreen.h"

#include "engine/ui/UiEvents.h"

namespace Engine {

void Touchscreen::Update() {
    for (Touch& touch : _slots) {
        touch.Delta = {};
        // A lifted finger keeps its slot for the rest of that frame, and the next Update frees it.
        if (touch.Phase == TouchPhase::Ended) touch.Phase = TouchPhase::None;
        else if (touch.Phase != TouchPhase::None) touch.Phase = TouchPhase::Resting;
    }
    InputDevice::Update();
}

bool Touchscreen::Apply(const Change& change) {
    const auto slot = std::find_if(
        _slots.begin(), _slots.end(), [&](const Touch& touch) { return touch.Phase != TouchPhase::None && touch.Id == change.Control; });
    if (change.Value == 1) {
        if (slot != _slots.end()) return slot->Phase != TouchPhase::Ended;  // the same finger again: in a frame of its own
        const auto free = std::find_if(_slots.begin(), _slots.end(), [](const Touch& touch) { return touch.Phase == TouchPhase::None; });
        // With all slots taken the finger is dropped, and its later moves and lift find no slot
        // and do nothing.
        if (free == _slots.end()) return true;
        // The first finger on an untouched screen becomes the primary one.
        if (std::none_of(_slots.begin(), _slots.end(), [](const Touch& touch) { return touch.IsPressed(); }))
            _primary = static_cast<std::size_t>(free - _slots.begin());
        *free = {change.Control, TouchPhase::Began, change.Place, {}};
        UiEvents::Feed({change.Control, PointerAction::Down, change.Place, {}});
        return true;
    }
    if (slot == _slots.end() || slot->Phase == TouchPhase::Ended) return true;
    const bool isLifted = change.Value == 0;
    // A quick tap is lifted a frame later, so that Began can be seen for one frame.
    if (isLifted && slot->Phase == TouchPhase::Began) return false;
    // Added up, as several moves may come in one frame.
    slot->Delta += change.Place - slot->Position;
    slot->Position = change.Place;
    if (isLifted) slot->Phase = TouchPhase::Ended;
    else if (slot->Phase != TouchPhase::Began) slot->Phase = TouchPhase::Moved;
    UiEvents::Feed({change.Control, isLifted ? PointerAction::Up : PointerAction::Move, change.Place, {}});
    return true;
}

void Touchscreen::ReleaseAll() {
    InputDevice::ReleaseAll();
    for (Touch& touch : _slots) {
        if (!touch.IsPressed()) continue;
        touch.Phase = TouchPhase::Ended;
        UiEvents::Feed({touch.Id, PointerAction::Cancel, touch.Position, {}});
    }
}

}
