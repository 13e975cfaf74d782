#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Vector.h"

namespace Engine {

// A place to look from. Among those switched on, the one of the highest priority leads every camera that follows them (see
// Camera::FollowsVirtualCameras); a change of the leader is a cut.
class VirtualCamera : public Component {
public:
    // It moves along with this object and keeps its own depth; without one it stays.
    Ref<Object> Target() const { return _target; }
    void SetTarget(Ref<Object> target) { _target = target; }
    float OrthographicSize() const { return _orthographicSize; }
    void SetOrthographicSize(float size) { _orthographicSize = size; }
    int Priority() const { return _priority; }
    void SetPriority(int priority) { _priority = priority; }
    // Seconds until it has nearly caught up with its target, along each axis; 0: at once.
    Vector3 Damping() const { return _damping; }
    void SetDamping(Vector3 damping) { _damping = damping; }
    // From 0 to 1: how far it keeps to the room that it stands in, see CameraRoom.
    void SetHoldInRooms(float hold) { _holdInRooms = hold; }
    // Looks this part of the picture's height lower, whatever its size: what it looks at stands so much higher in the picture.
    float Lowered() const { return _lowered; }
    void SetLowered(float part) { _lowered = part; }
    // The next move is a jump.
    void ForgetPrevious() { _jumps = true; }

    // The one that leads now.
    static Ref<VirtualCamera> Leader();
    // All cameras stand where they will draw from.
    static Event<> CamerasPlaced;

    static void Install();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static void PlaceCameras();
    Vector3 PlaceWithinRoom(float aspect) const;
    void Move();

    Ref<Object> _target;
    float _orthographicSize = 5;
    int _priority = 10;
    Vector3 _damping{0.5f, 0.5f, 0.5f};
    float _holdInRooms = 0, _lowered = 0;
    bool _jumps = true;

    REFLECTED
};

// Walls around the middle of its object. Cameras that hold to rooms show what lies between them and not what is behind; of a room that is
// smaller than the picture they show the middle.
class CameraRoom : public Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class VirtualCamera;
    Rect Bounds() const;

    Vector2 _size;

    REFLECTED
};

// On the same object: moves what is seen, not the virtual camera itself.
class CameraOffset : public Component {
public:
    Vector3 Offset() const { return _offset; }
    void SetOffset(Vector3 offset) { _offset = offset; }

private:
    Vector3 _offset;

    REFLECTED
};

}
