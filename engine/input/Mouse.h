#pragma once
#include "engine/input/InputDevice.h"

namespace Engine {

// A mouse points at the interface by itself. Places are screen pixels from the lower left corner.
class Mouse : public InputDevice {
public:
    Mouse() : InputDevice(DeviceKind::Mouse, "Mouse") {}

    Vector2 Position() const { return _position; }
    Vector2 Wheel() const { return _wheel; }  // notches turned in this frame; up and right are above 0

    void MoveTo(Vector2 position) { _pending.push_back({Moved, 0, position}); }
    void Turn(Vector2 notches) { _pending.push_back({Turned, 0, notches}); }
    void Update() override;
    void ReleaseAll() override;

protected:
    bool Apply(const Change& change) override;

private:
    enum { Moved = -1, Turned = -2 };
    Vector2 _position, _wheel;
};

}
