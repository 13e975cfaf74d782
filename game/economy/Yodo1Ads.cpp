/*
 * Starts the device's rewarded-ad service and then lets its events drive a cycle. Initialize runs
 * the start routine, which subscribes to those events after a successful start and schedules the
 * first load. A finished load arms an hourly refresh, a failed one is retried after a growing
 * wait, and a closed or unopened ad leads straight to the next load. The opening event pauses the
 * game, and closing or failing to open resumes it.
 */
#include "game/economy/Yodo1Ads.h"

#include "engine/device/RewardedAds.h"
#include "engine/input/Input.h"
#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Settings.h"
#include "game/core/audio/AudioManager.h"

REFLECT(Ads::Yodo1Ads, Engine::Component)
END

namespace Ads {

using ::Util::CoroutineManager::CoroutineManager;
using Engine::RewardedAds;

static constexpr float FirstLoadDelay = 3;
static constexpr double RefreshInterval = 3600;
// Caps the doubling in OnLoadFailed at 1 << 6, which is 64 seconds.
static constexpr int LongestRetryExponent = 6;

static void ReportState(const char* state) { ::Util::Analytics::UpdateAdStateCrashlyticsKey(state); }

Engine::Ref<Yodo1Ads> Yodo1Ads::Instance;

void Yodo1Ads::OnCreated() {
    Component::OnCreated();
    if (!ClaimInstance(Instance)) return;
    Owner().SurviveSceneLoads();
}

void Yodo1Ads::OnDestroyed() {
    // The handlers were added just before this flag was set. They are bound to this object, so
    // they must be gone before it is.
    if (_isInitialized) Unsubscribe();
    Component::OnDestroyed();
}

// --- start ---

void Yodo1Ads::Initialize() {
    // A call while the start is still waiting or running does nothing. After a failure the routine
    // has ended with the flag still false, so the next call starts afresh.
    if (!_isInitialized && !_startRoutine.IsRunning()) _startRoutine = StartRoutine(StartOnceAccepted());
}

Engine::Routine Yodo1Ads::StartOnceAccepted() {
    ReportState("Waiting for ToS");
    co_await Engine::Until([] { return ::Settings::AcceptedTerms.IsOn(); });
    ReportState("Initializing");
    const auto start =
        RewardedAds::Get().Start({.IsForChildren = false, .HasConsent = true, .MayNotSellData = false, .AsksForTracking = true});
    co_await start;
    if (!start.IsDone() || !start.Result()) {
        ReportState("Initialization Failed");
        co_return;
    }
    RewardedAds::Get().SetUser(Engine::Application::DeviceId());
    // Subscribing only after a successful start means that repeated attempts can't add the
    // handlers twice.
    Subscribe();
    _isInitialized = true;
    ReportState("Initialized");
    CoroutineManager::ExecuteInSeconds({this, &Yodo1Ads::LoadRewardAd}, FirstLoadDelay);
}

void Yodo1Ads::Subscribe() {
    RewardedAds& ads = RewardedAds::Get();
    ads.Loaded.Add(Engine::Bind<&Yodo1Ads::OnLoaded>(this));
    ads.LoadFailed.Add(Engine::Bind<&Yodo1Ads::OnLoadFailed>(this));
    ads.Opening.Add(Engine::Bind<&Yodo1Ads::OnOpening>(this));
    ads.Opened.Add(Engine::Bind<&Yodo1Ads::OnOpened>(this));
    ads.OpenFailed.Add(Engine::Bind<&Yodo1Ads::OnOpenFailed>(this));
    ads.Closed.Add(Engine::Bind<&Yodo1Ads::OnClosed>(this));
}

void Yodo1Ads::Unsubscribe() {
    RewardedAds& ads = RewardedAds::Get();
    ads.Loaded.Remove(Engine::Bind<&Yodo1Ads::OnLoaded>(this));
    ads.LoadFailed.Remove(Engine::Bind<&Yodo1Ads::OnLoadFailed>(this));
    ads.Opening.Remove(Engine::Bind<&Yodo1Ads::OnOpening>(this));
    ads.Opened.Remove(Engine::Bind<&Yodo1Ads::OnOpened>(this));
    ads.OpenFailed.Remove(Engine::Bind<&Yodo1Ads::OnOpenFailed>(this));
    ads.Closed.Remove(Engine::Bind<&Yodo1Ads::OnClosed>(this));
}

// --- one advertisement, always fresh ---

void Yodo1Ads::LoadRewardAd() {
    RewardedAds::Get().Load();
    // This load takes the place of the pending refresh; OnLoaded arms a new one.
    reloadAdRoutine.Stop();
}

bool Yodo1Ads::IsRewardedAdLoaded() const { return RewardedAds::Get().IsLoaded(); }

void Yodo1Ads::OnLoaded() {
    // The next run of failures starts again from the shortest wait.
    retryAttempt = 0;
    reloadAdRoutine.Stop();
    reloadAdRoutine = StartRoutine(ReloadAdRoutine());
}

Engine::Routine Yodo1Ads::ReloadAdRoutine() {
    // Counted in real seconds, so the slowed game time of Pause doesn't stretch it.
    co_await Engine::RealSeconds(RefreshInterval);
    LoadRewardAd();
}

void Yodo1Ads::OnLoadFailed() {
    ++retryAttempt;
    // The counter has already been raised, so the waits run 2, 4, 8 and so on: the sixth failure
    // waits 64 seconds, and so does the seventh.
    const int seconds = 1 << std::min(retryAttempt, LongestRetryExponent);
    CoroutineManager::ExecuteInSeconds({this, &Yodo1Ads::LoadRewardAd}, static_cast<float>(seconds));
    reloadAdRoutine.Stop();
}

// --- showing it ---

void Yodo1Ads::ShowRewardedAds(const std::string& placement) {
    ReportState("Trying show ad");
    RewardedAds::Get().Show(placement);
}

void Yodo1Ads::OnOpening() {
    ReportState("Opening ad");
    Pause();
}

void Yodo1Ads::OnOpened() { ReportState("Opened ad"); }

void Yodo1Ads::OnOpenFailed(int, std::string) {
    ReportState("Open ad failed");
    LoadRewardAd();
    // Does nothing if the opening event never paused the game.
    UnPause();
}

void Yodo1Ads::OnClosed() {
    ReportState("Closed ad");
    LoadRewardAd();
    UnPause();
}

// Touch stays on: it closes the advertisement.
static void SetKeysEnabled(bool isEnabled) {
    Engine::Input::SetEnabled(Engine::DeviceKind::Gamepad, isEnabled);
    Engine::Input::SetEnabled(Engine::DeviceKind::Keyboard, isEnabled);
}

void Yodo1Ads::Pause() {
    // The flag pairs each block of the world input with one release, even if Pause is called
    // twice.
    if (_isPaused) return;
    SetKeysEnabled(false);
    _worldInput.Block();
    Engine::Time::SetScale(0.0001f);
    if (const auto audio = ::Audio::AudioManager::Instance) audio->SetMasterVolumePercent(0);
    _isPaused = true;
}

void Yodo1Ads::UnPause() {
    if (!_isPaused) return;
    SetKeysEnabled(true);
    _worldInput.Release();
    // Pause keeps no earlier values, so time returns to 1 and the volume to the manager's maximum.
    Engine::Time::SetScale(1);
    if (const auto audio = ::Audio::AudioManager::Instance) audio->SetMasterVolumePercent(audio->MaxMasterVolumePercent());
    _isPaused = false;
}

}
