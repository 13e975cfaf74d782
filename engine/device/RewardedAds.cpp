/*
 * Plays advertisements through the same events as a real service. Load and Show return at once,
 * and their routines raise the events in later frames. One flag links them: LoadLater sets it and
 * ShowLater uses it up, so each showing needs its own successful load.
 */
#include "engine/device/RewardedAds.h"

#include "engine/device/PhonePage.h"
#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"
#include "engine/object/Time.h"

#include <cmath>
#include <utility>

namespace Engine {

static constexpr int SecondsOfAdvertisement = 5;

Task<bool> LocalRewardedAds::Start(Privacy privacy) {
    ServiceLog::Write(Format("ads start children={0} consent={1} unsold={2} tracking={3}", privacy.IsForChildren, privacy.HasConsent,
        privacy.MayNotSellData, privacy.AsksForTracking));
    co_await NextFrame();
    // Ends only once there is a connection; FailsStarts is read after that.
    co_await Until([] { return !PhonePage::IsOffline; });
    co_return !FailsStarts;
}

void LocalRewardedAds::SetUser(const std::string& id) { ServiceLog::Write("ads user " + id); }

void LocalRewardedAds::Load() {
    ServiceLog::Write("ad load");
    StartRoutine(LoadLater());
}

Routine LocalRewardedAds::LoadLater() {
    co_await NextFrame();
    // Offline, neither Loaded nor LoadFailed is raised, and the flag stays as it was.
    if (PhonePage::IsOffline) co_return;
    _isLoaded = !FailsLoads;
    (_isLoaded ? Loaded : LoadFailed).Invoke();
}

bool LocalRewardedAds::IsLoaded() const { return _isLoaded && !PhonePage::IsOffline; }

void LocalRewardedAds::Show(const std::string& placement) {
    ServiceLog::Write(Format("ad show \"{0}\"", placement));
    StartRoutine(ShowLater());
}

Task<LocalRewardedAds::Answer> LocalRewardedAds::AskTester() {
    const auto page = PhonePage::Open("Advertisement");
    const double end = Time::RealSinceStart() + SecondsOfAdvertisement;
    while (page->Answer() == PhonePage::NoAnswer && Time::RealSinceStart() < end) {
        // Rounded up, so that 4.2 seconds left show as 5 and the count never shows 0 while time
        // remains.
        page->ShowFacts(std::to_string(static_cast<int>(std::ceil(end - Time::RealSinceStart()))));
        co_await NextFrame();
    }
    const int answer = page->Answer();
    page->Close();
    // Time that runs out counts as watched. Otherwise the button's number must match the order of
    // Answer.
    co_return answer == PhonePage::NoAnswer ? Answer::Watched : static_cast<Answer>(answer);
}

Routine LocalRewardedAds::ShowLater() {
    co_await NextFrame();
    // Clears the flag before any event, so a listener can load the next one at once, and one that
    // fails to open is used up too.
    if (!std::exchange(_isLoaded, false)) {
        OpenFailed.Invoke(1, "none is loaded");
        co_return;
    }
    Opening.Invoke();
    Answer answer = NextAnswer;
    if (PhonePage::AsksTester) {
        const auto chosen = AskTester();
        co_await chosen;
        answer = chosen.Result();
    } else co_await NextFrame();
    // Opening has been raised by now, so this path ends with OpenFailed and raises neither Opened
    // nor Closed.
    if (answer == Answer::FailsToOpen) {
        OpenFailed.Invoke(2, "it can't be shown");
        co_return;
    }
    Opened.Invoke();
    co_await NextFrame();
    // The reward comes a frame before Closed, so a listener of Closed already knows whether it was
    // earned.
    if (answer == Answer::Watched) Earned.Invoke();
    co_await NextFrame();
    Closed.Invoke();
}

}
