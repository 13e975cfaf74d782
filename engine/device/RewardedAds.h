#pragma once
#include "engine/device/DeviceService.h"
#include "engine/object/Event.h"
#include "engine/routine/Task.h"

#include <string>

namespace Engine {

class LocalRewardedAds;

// Advertisements that the player chooses to watch for a reward. The game pauses itself between Opening and Closed.
class RewardedAds : public DeviceService<RewardedAds, LocalRewardedAds> {
public:
    // What the law wants to know.
    struct Privacy {
        bool IsForChildren = false;
        bool HasConsent = false;
        bool MayNotSellData = false;
        bool AsksForTracking = false;  // where the system has a question for that
    };

    // Only after the player has accepted the terms. False when it failed; another try may follow.
    virtual Task<bool> Start(Privacy privacy) = 0;
    virtual void SetUser(const std::string& id) = 0;
    // Ends with Loaded or LoadFailed.
    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;
    // Ends with Closed or OpenFailed. The placement says where in the game it was; it may be empty.
    virtual void Show(const std::string& placement) = 0;

    Event<> Loaded, LoadFailed, Opening, Opened;
    Event<> Earned;  // comes before Closed; not for who leaves early
    Event<> Closed;
    Event<int, std::string> OpenFailed;  // code and message
};

// Each is a plain page of five seconds; without a tester nobody sees one.
class LocalRewardedAds final : public RewardedAds {
public:
    Task<bool> Start(Privacy privacy) override;
    void SetUser(const std::string& id) override;
    void Load() override;
    bool IsLoaded() const override;
    void Show(const std::string& placement) override;

    bool FailsStarts = false, FailsLoads = false;
    // What becomes of it when no tester is asked; for him in the order of the buttons of content/phone/Advertisement.yaml.
    enum class Answer { LeftEarly, FailsToOpen, Watched };
    Answer NextAnswer = Answer::Watched;

private:
    Routine LoadLater();
    Routine ShowLater();
    Task<Answer> AskTester();

    bool _isLoaded = false;
};

}
