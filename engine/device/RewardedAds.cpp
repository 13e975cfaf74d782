#include "engine/device/RewardedAds.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"

#include <utility>

namespace Engine {

Task<bool> LocalRewardedAds::Start(Privacy privacy) {
    ServiceLog::Write(Format("ads start children={0} consent={1} unsold={2} tracking={3}", privacy.IsForChildren, privacy.HasConsent,
        privacy.MayNotSellData, privacy.AsksForTracking));
    co_await NextFrame();
    co_return !FailsStarts;
}

void LocalRewardedAds::SetUser(const std::string& id) { ServiceLog::Write("ads user " + id); }

void LocalRewardedAds::Load() {
    ServiceLog::Write("ad load");
    StartRoutine(LoadLater());
}

Routine LocalRewardedAds::LoadLater() {
    co_await NextFrame();
    _isLoaded = !FailsLoads;
    (_isLoaded ? Loaded : LoadFailed).Invoke();
}

void LocalRewardedAds::Show(const std::string& placement) {
    ServiceLog::Write(Format("ad show \"{0}\"", placement));
    StartRoutine(ShowLater());
}

Routine LocalRewardedAds::ShowLater() {
    co_await NextFrame();
    const bool wasLoaded = std::exchange(_isLoaded, false);
    if (FailsToOpen || !wasLoaded) {
        OpenFailed.Invoke(1, wasLoaded ? "it can't be shown" : "none is loaded");
        co_return;
    }
    Opening.Invoke();
    co_await NextFrame();
    Opened.Invoke();
    co_await NextFrame();
    if (!IsLeftEarly) Earned.Invoke();
    co_await NextFrame();
    Closed.Invoke();
}

}
