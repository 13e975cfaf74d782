/*
 * Leads the player through the store's rating question and falls back to the store page when that
 * fails. RequestReviewFlow fetches the information and keeps it in _playReviewInfo, and
 * LaunchReviewFlow uses it up, fetching it first if there is none. Two console actions start the
 * same routines by hand. That the flow has been gone through is remembered in CustomPrefs.
 */
#include "game/core/CrossPlatformReviewManager.h"

#include "engine/device/Reviews.h"
#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "game/core/CustomPrefs.h"
#include "game/ui/framework/consoles/ActionConsole.h"

#include <utility>

REFLECT(Util::CrossPlatformReviewManager, Engine::Component)
END

namespace Util {

using ::UI::Cheats::ActionConsole;

// Names a stored value: with another spelling, players who have been through the flow would count
// as new.
static constexpr const char* DoneKey = "HasDoneReviewFlow";

Engine::Ref<CrossPlatformReviewManager> CrossPlatformReviewManager::Instance;

void CrossPlatformReviewManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
    ActionConsole::RegisterAction("Review", "Request Review Flow", {this, [this] {
                                                                        StartRoutine(RequestReviewFlow());
                                                                        ActionConsole::Close();
                                                                    }});
    ActionConsole::RegisterAction("Review", "Launch Review Flow", {this, [this] {
                                                                       StartRoutine(LaunchReviewFlow());
                                                                       ActionConsole::Close();
                                                                   }});
}

// Group and name must match those used in OnCreated. The registered actions refer to this
// component, so they are taken out before it goes.
void CrossPlatformReviewManager::OnDestroyed() {
    ActionConsole::UnregisterAction("Review", "Request Review Flow");
    ActionConsole::UnregisterAction("Review", "Launch Review Flow");
    Component::OnDestroyed();
}

Engine::Routine CrossPlatformReviewManager::RequestReviewFlow() {
    const auto request = Engine::Reviews::Get().Request();
    co_await request;
    // A failed request also clears what an earlier one had fetched, so a value in _playReviewInfo
    // comes from the latest finished request.
    if (request.Error()) _playReviewInfo.reset();
    else _playReviewInfo = request.Result();
}

Engine::Routine CrossPlatformReviewManager::LaunchReviewFlow() {
    if (!_playReviewInfo) co_await RequestReviewFlow();
    // Tested again because the request just made may have failed too.
    if (_playReviewInfo) {
        // Empties the field before the launch begins, since the information serves only once; the
        // next launch then fetches its own.
        const auto launch = Engine::Reviews::Get().Launch(*std::exchange(_playReviewInfo, std::nullopt));
        co_await launch;
        if (launch.Error()) Engine::Application::OpenStorePage();
    } else {
        Engine::Application::OpenStorePage();
    }
    // Reached after the store's question as well as after either fallback, so a failure also
    // counts as done.
    SetHasDoneReviewFlow(true);
}

bool CrossPlatformReviewManager::HasDoneReviewFlow() { return CustomPrefs::GetBool(DoneKey); }
void CrossPlatformReviewManager::SetHasDoneReviewFlow(bool hasDone) { CustomPrefs::SetBool(DoneKey, hasDone); }

}
