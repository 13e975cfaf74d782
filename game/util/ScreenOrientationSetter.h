#pragma once
#include "engine/draw/Screen.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Util {

// Says which sides of the device may be up while its scene runs.
class ScreenOrientationSetter : public Engine::Component {
public:
    // A device that is held the wrong way is turned at once to a side that is allowed.
    static Engine::Routine SetScreenOrientationRoutine(Engine::ScreenOrientation orientation, bool autoPortrait,
        bool autoPortraitUpsideDown, bool autoLandscapeLeft, bool autoLandscapeRight);

protected:
    void OnStarted() override;

private:
    Engine::ScreenOrientation _screenOrientation = Engine::ScreenOrientation::AutoRotation;
    bool _autoRotateToPortrait = true, _autoRotateToPortraitUpsideDown = true, _autoRotateToLandscapeLeft = true,
         _autoRotateToLandscapeRight = true;

    REFLECTED
};

}
