/*
 * Notes for each input action the frame in which it was last consumed, and hides the action from
 * those who ask later in that frame. Nothing has to be cleared as time passes, since an old frame
 * number simply stops matching.
 */
#include "game/util/InputExtensions.h"

#include "engine/input/InputAction.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"

#include <unordered_map>

namespace Util::ExtensionMethods {

static std::unordered_map<const Engine::InputAction*, int> consumptionTracker;  // the frame

bool InputExtensions::Triggered(const Engine::Shared<Engine::InputAction>& action) {
    if (!action->WasPerformed()) return false;
    const auto consumed = consumptionTracker.find(action.Get());
    // Consumed in frame 100, a press is hidden for the rest of 100 and counts again in 101.
    return consumed == consumptionTracker.end() || consumed->second != Engine::Time::FrameNumber();
}

void InputExtensions::Consume(const Engine::Shared<Engine::InputAction>& action) { Consume(*action); }
void InputExtensions::Consume(const Engine::InputAction& action) { consumptionTracker[&action] = Engine::Time::FrameNumber(); }

void InputExtensions::Init() { consumptionTracker.clear(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &InputExtensions::Init);

}
