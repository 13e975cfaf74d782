#pragma once
#include "engine/input/InputDevice.h"

#include <array>

namespace Engine {

enum class TouchPhase { None, Began, Moved, Resting, Ended };

struct Touch {
    int Id = 0;  // the interface's pointer
    TouchPhase Phase = TouchPhase::None;
    Vector2 Position, Delta;  // screen pixels from the lower left corner

    bool IsPressed() const { return Phase == TouchPhase::Began || Phase == TouchPhase::Moved || Phase == TouchPhase::Resting; }
    bool WasPressed() const { return Phase == TouchPhase::Began; }
    bool WasReleased() const { return Phase == TouchPhase::Ended; }
};

// Up to ten fingers, each with a slot of its own while it touches, and one frame longer. Fingers point at the interface by themselves.
class Touchscreen : public InputDevice {
public:
    Touchscreen() : InputDevice(DeviceKind::Touchscreen, "Touchscreen") {}

    const std::array<Touch, 10>& Slots() const { return _slots; }
    // The finger that came down while no other was there.
    const Touch& Primary() const { return _slots[_primary]; }

    void PutDown(int finger, Vector2 position) { _pending.push_back({finger, 1, position}); }
    void Move(int finger, Vector2 position) { _pending.push_back({finger, 0.5f, position}); }
    void Lift(int finger, Vector2 position) { _pending.push_back({finger, 0, position}); }
    void Update() override;
    void ReleaseAll() override;

protected:
    bool Apply(const Change& change) override;

private:
    std::array<Touch, 10> _slots;
    std::size_t _primary = 0;
};

}
