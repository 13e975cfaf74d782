#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/util/FlagExtensions.h"

namespace Engine {
enum class ScreenOrientation;
}

namespace Util {

// Flags.
enum class ScreenChangeType { None = 0, SafeArea = 1, Orientation = 2, Resolution = 4 };
using ScreenChangeTypeExtensions = FlagExtensions<ScreenChangeType>;

enum class ScreenAspectRatioType { Landscape = 0, Portrait, Square };

// Tells the game when the screen's size, its free area or the way it is held has changed. The first frame reports them all.
class ScreenChecker : public Engine::Component {
public:
    static ScreenAspectRatioType GetScreenAspectRatioType();

protected:
    void OnLate() override;

private:
    Engine::Rect _lastSafeArea;
    Engine::ScreenOrientation _lastScreenOrientation{};
    int _lastResolutionHeight = 0, _lastResolutionWidth = 0;

    REFLECTED
};

}
