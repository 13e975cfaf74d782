/*
 * Scales its object by _scale in portrait and by 1 otherwise, once on creation and again at each
 * screen change signal. With the default of 1.6 an upright screen gives (1.6, 1.6, 1); depth stays
 * as it is.
 */
#include "game/ui/framework/LargerUpright.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/ScreenChecker.h"

REFLECT(UI::Util::LargerUpright, Engine::Component)
    FIELD(_scale)
END

namespace UI::Util {

void LargerUpright::OnCreated() {
    Component::OnCreated();
    ::Core::Signals::Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&LargerUpright::OnScreenChanged>(this));
    Adjust();
}

void LargerUpright::Adjust() {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    const float scale = isUpright ? _scale : 1;
    Owner().SetLocalScale({scale, scale, 1});
}

}
