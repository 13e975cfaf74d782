/*
 * Sets which sides of the device are allowed and then the wanted orientation, with a frame between
 * them in which a wrongly held device is turned to an allowed side. SideInstead picks that side.
 * The routine is static and takes its settings by value, so it also runs without a component;
 * OnStarted passes it the fields.
 */
#include "game/util/ScreenOrientationSetter.h"

#include "engine/object/Reflect.h"

REFLECT(Util::ScreenOrientationSetter, Engine::Component)
    FIELD(_screenOrientation)
    FIELD(_autoRotateToPortrait)
    FIELD(_autoRotateToPortraitUpsideDown)
    FIELD(_autoRotateToLandscapeLeft)
    FIELD(_autoRotateToLandscapeRight)
END

namespace Util {

using Engine::DeviceOrientation, Engine::Screen, Engine::ScreenOrientation;

// The first allowed side that may stand in for the way the device is held; none when that way is allowed itself.
static std::optional<ScreenOrientation> SideInstead(DeviceOrientation held, const Screen::Sides& allowed) {
    using enum ScreenOrientation;
    // Whatever isn't one of the first three counts as LandscapeRight, which holds because the
    // lists below contain just these four sides.
    const auto isAllowed = [&](ScreenOrientation side) {
        return side == Portrait          ? allowed.Portrait
            : side == PortraitUpsideDown ? allowed.PortraitUpsideDown
            : side == LandscapeLeft      ? allowed.LandscapeLeft
                                         : allowed.LandscapeRight;
    };
    // In order of preference: the side that is held, its opposite, then the other pair. A device
    // that lies flat or is unknown starts with the landscape sides.
    std::vector<ScreenOrientation> sides;
    switch (held) {
        case DeviceOrientation::Portrait: sides = {Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight}; break;
        case DeviceOrientation::PortraitUpsideDown: sides = {PortraitUpsideDown, Portrait, LandscapeLeft, LandscapeRight}; break;
        case DeviceOrientation::LandscapeLeft: sides = {LandscapeLeft, LandscapeRight, Portrait, PortraitUpsideDown}; break;
        case DeviceOrientation::LandscapeRight: sides = {LandscapeRight, LandscapeLeft, Portrait, PortraitUpsideDown}; break;
        default: sides = {LandscapeLeft, LandscapeRight, Portrait, PortraitUpsideDown}; break;  // it lies somewhere
    }
    const auto side = std::find_if(sides.begin(), sides.end(), isAllowed);
    const bool isHeldUpright =
        held != DeviceOrientation::Unknown && held != DeviceOrientation::FaceUp && held != DeviceOrientation::FaceDown;
    // Held in Portrait with both landscape sides allowed, the search skips two entries and gives
    // LandscapeLeft. A flat device gets a side even when the first entry is allowed, since that
    // entry says nothing about how it is held.
    if (side == sides.end() || (isHeldUpright && side == sides.begin())) return {};
    return *side;
}

Engine::Routine ScreenOrientationSetter::SetScreenOrientationRoutine(
    ScreenOrientation orientation, bool autoPortrait, bool autoPortraitUpsideDown, bool autoLandscapeLeft, bool autoLandscapeRight) {
    const Screen::Sides allowed{autoPortrait, autoPortraitUpsideDown, autoLandscapeLeft, autoLandscapeRight};
    const auto held = Screen::PhysicalOrientation();
    Screen::SetAllowedSides(allowed);
    if (const auto side = SideInstead(held, allowed)) Screen::SetOrientation(*side);
    // Without this wait the next call would replace the side just set before a frame had passed
    // with it.
    co_await Engine::NextFrame();
    Screen::SetOrientation(orientation);
}

void ScreenOrientationSetter::OnStarted() {
    Component::OnStarted();
    StartRoutine(SetScreenOrientationRoutine(_screenOrientation, _autoRotateToPortrait, _autoRotateToPortraitUpsideDown,
        _autoRotateToLandscapeLeft, _autoRotateToLandscapeRight));
}

}
