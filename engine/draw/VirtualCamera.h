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
    void Move();

    Ref<Object> _target;
    float _orthographicSize = 5;
    int _priority = 10;
    Vector3 _damping{0.5f, 0.5f, 0.5f};
    bool _jumps = true;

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
