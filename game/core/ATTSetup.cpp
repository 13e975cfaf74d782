/*
 * Starts the progression analytics service as soon as the component itself is started.
 */
#include "game/core/ATTSetup.h"

#include "engine/device/ProgressionAnalytics.h"
#include "engine/object/Reflect.h"

REFLECT(Util::ATTSetup, Engine::Component)
END

namespace Util {

void ATTSetup::OnStarted() {
    Component::OnStarted();
    Engine::ProgressionAnalytics::Get().Start();
}

}
