#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/economy/AdPlacement.h"
#include "game/ui/framework/LoadingWindowScope.h"

namespace Ads {

// Small rewards that the player may take a few times a day, each at its place.
class AdManager : public Engine::Component {
public:
    static Engine::Ref<AdManager> Instance;

    // Shows an advertisement; the callback is told whether it was watched to its end. The routine is over as soon as one is on its way
    // to the screen; IsShowingAd says how long it takes.
    using OnShown = Engine::Callback<void(bool)>;
    Engine::Routine TryShowAdRoutine(AdPlacement placement, OnShown callback);
    void TryShowAd(AdPlacement placement, OnShown callback);
    bool IsShowingAd() const;
    bool IsInitialized() const;
    void LoadAd();
    // Forgets the one in progress.
    void ResetState();

    static constexpr int MaxAdsPerDay = 12;  // at all places together
    static constexpr const char* BarrelVariable = "$FarseerBarrelAvailable";

    // A placement has uses left today.
    static bool MayPlayAdToday(AdPlacement placement);
    static int GetAdsLeftToday(AdPlacement placement);
    static void IncreaseAdsWatched(AdPlacement placement, int count);
    // Grants what is left of today's barrels.
    static void OpenFarseerBarrel();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine Initialize();
    void Finish(bool wasEarned);
    void OnAdOpenFailed(int code, std::string message);
    void OnAdClosed();
    void OnAdEarned();

    float _tryShowAdTimeout = 10;
    Engine::LocalizedString _errorLoadingAd, _errorShowingAd;

    bool _isInitialized = false;
    OnShown _showAdCallback;
    AdPlacement _currentAdPlacement{};
    bool _currentAdEarned = false;
    ::UI::LoadingWindowScope _loadingWindow;

    REFLECTED
};

namespace AdPlacementExtensions {
int GetMaxAdsPerDay(AdPlacement placement);
}

}
