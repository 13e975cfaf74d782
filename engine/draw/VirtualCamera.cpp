/*
 * Lets the virtual camera with the highest priority lead the real ones. Components enter a list
 * when they are switched on and leave it when switched off, so the choice is among active ones.
 * PlaceCameras then moves the leader towards its target, holds the picture within a room for each
 * following camera, adds offsets and finally tells CamerasPlaced.
 */
#include "engine/draw/VirtualCamera.h"

#include "engine/draw/Camera.h"
#include "engine/object/Loop.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Engine::VirtualCamera, Engine::Component)
    FIELD(_target)
    FIELD(_orthographicSize)
    FIELD(_priority)
    FIELD(_damping)
END
REFLECT(Engine::CameraRoom, Engine::Component)
    FIELD(_size)
END
REFLECT(Engine::CameraOffset, Engine::Component)
    FIELD(_offset)
END

namespace Engine {

static std::vector<Ref<VirtualCamera>> virtualCameras;  // those switched on
static Ref<VirtualCamera> lastLeader;
static std::vector<Ref<CameraRoom>> rooms;

Event<> VirtualCamera::CamerasPlaced;

void VirtualCamera::OnEnabled() { virtualCameras.emplace_back(this); }
void VirtualCamera::OnDisabled() { std::erase(virtualCameras, Ref<VirtualCamera>(this)); }

void CameraRoom::OnEnabled() { rooms.emplace_back(this); }
void CameraRoom::OnDisabled() { std::erase(rooms, Ref<CameraRoom>(this)); }
Rect CameraRoom::Bounds() const {
    // The room lies around its object, which marks the middle and not a corner.
    const Vector3 middle = Owner().Position();
    return {middle.X - _size.X / 2, middle.Y - _size.Y / 2, _size.X, _size.Y};
}

Ref<VirtualCamera> VirtualCamera::Leader() {
    // Among equal priorities the first in the list leads, which is the one switched on earliest.
    const auto leader = std::max_element(
        virtualCameras.begin(), virtualCameras.end(), [](const auto& a, const auto& b) { return a->_priority < b->_priority; });
    return leader != virtualCameras.end() ? *leader : Ref<VirtualCamera>();
}

void VirtualCamera::Move() {
    // Taken and cleared at once, so a jump counts for one move.
    const bool jumps = std::exchange(_jumps, false);
    if (!_target) return;
    const Vector3 from = Owner().Position(), to = _target->Position();
    // After the damping time a hundredth of the way is left, however long the frames are.
    const auto moved = [&](float start, float end, float damping) {
        // With a damping of 1 second, a frame of 0.5 leaves a tenth of the way and a second one a
        // hundredth. Without damping it goes straight to the end, which also avoids dividing by
        // zero.
        return jumps || damping <= 0 ? end : end + (start - end) * std::pow(0.01f, Time::Delta() / damping);
    };
    Owner().SetPosition({moved(from.X, to.X, _damping.X), moved(from.Y, to.Y, _damping.Y), from.Z});
}

Vector3 VirtualCamera::PlaceWithinRoom(float aspect) const {
    const Vector3 place = Owner().Position();
    // Where rooms overlap, the one switched on first holds the picture.
    const auto room = std::find_if(rooms.begin(), rooms.end(), [&](const auto& one) { return one->Bounds().Contains({place.X, place.Y}); });
    if (_holdInRooms <= 0 || room == rooms.end()) return place;
    const auto held = [this](float at, float start, float length, float halfPicture) {
        // In a room from 0 to 20 with half a picture of 6, the play is 4 and the camera stays
        // within 6 and 14. At 18 it is drawn to 14, or to 16 when _holdInRooms is 0.5. A picture
        // larger than the room has no play and is centred.
        const float play = std::max(length / 2 - halfPicture, 0.0f), middle = start + length / 2;
        return std::lerp(at, std::clamp(at, middle - play, middle + play), _holdInRooms);
    };
    const Rect bounds = (*room)->Bounds();
    // The orthographic size is half the picture's height; times the aspect it is half the width.
    return {held(place.X, bounds.X, bounds.Width, _orthographicSize * aspect), held(place.Y, bounds.Y, bounds.Height, _orthographicSize),
        place.Z};
}

void VirtualCamera::PlaceCameras() {
    if (const auto leader = Leader()) {
        if (lastLeader != leader) leader->ForgetPrevious();
        lastLeader = leader;
        leader->Move();
        const auto offset = leader->Get<CameraOffset>();
        Vector3 shift = offset && offset->IsEnabled() ? offset->Offset() : Vector3{};
        // _lowered is a part of the picture's full height, twice the orthographic size: 0.25 at a
        // size of 5 lowers the camera by 2.5.
        shift.Y -= leader->_lowered * 2 * leader->_orthographicSize;
        for (const auto& camera : Camera::Followers()) {
            // The room is worked out for each camera, as their aspects may differ. The shift is
            // added afterwards, so it can take the picture past the room's edge.
            camera->Owner().SetPositionAndRotation(leader->PlaceWithinRoom(camera->Aspect()) + shift, leader->Owner().Rotation());
            camera->SetOrthographicSize(leader->_orthographicSize);
        }
    }
    // Invoked even when no virtual camera leads.
    CamerasPlaced.Invoke();
}

void VirtualCamera::Install() {
    lastLeader = nullptr;
    // Drops earlier listeners, so they have to be added after Install.
    CamerasPlaced.Clear();
    Loop::AddStep(Phase::Cameras, &PlaceCameras);
}

}
