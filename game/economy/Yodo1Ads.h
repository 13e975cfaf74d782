#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "game/core/InputBlocking.h"

#include <string>

namespace Ads {

// Keeps one rewarded advertisement ready, from the moment the player has accepted the terms, and freezes the game while one covers
// the screen. Whether one may be shown, and what it pays, is the AdManager's matter.
class Yodo1Ads : public Engine::Component {
public:
    static Engine::Ref<Yodo1Ads> Instance;  // the first one; it lives across scenes

    // Waits for the terms first. After a failed start it may be called again.
    void Initialize();
    bool Initialized() const { return _isInitialized; }

    void LoadRewardAd();
    bool IsRewardedAdLoaded() const;
    void ShowRewardedAds(const std::string& placement);

    void Pause();
    void UnPause();
    bool IsPaused() const { return _isPaused; }

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    Engine::Routine StartOnceAccepted();
    void Subscribe();
    void Unsubscribe();
    Engine::Routine ReloadAdRoutine();
    void OnLoaded();
    void OnLoadFailed();
    void OnOpening();
    void OnOpened();
    void OnOpenFailed(int code, std::string message);
    void OnClosed();

    int retryAttempt = 0;
    Engine::RoutineHandle reloadAdRoutine, _startRoutine;
    bool _isInitialized = false, _isPaused = false;
    ::Util::InputBlocking::Scope _worldInput;

    REFLECTED
};

}
