#pragma once
#include "engine/object/Component.h"

#include <string>

namespace Util {

// Starts the service that finds out which advertisement brought a player, and sends it the game's two events.
class AppsFlyerManager : public Engine::Component {
public:
    static Engine::Ref<AppsFlyerManager> Instance;

    void sentTutorialCompleteEvent();
    void sentDidRateEvent();

    // The service's answers. It logs them while debugging; the game does nothing with them.
    void onConversionDataSuccess(std::string data);
    void onConversionDataFail(std::string error);
    void onAppOpenAttribution(std::string data);
    void onAppOpenAttributionFailure(std::string error);

    const std::string& DevKey() const { return _devKey; }
    const std::string& AppID() const { return _appID; }
    bool IsDebug() const { return _isDebug; }

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    std::string _devKey, _appID;  // from the deployment's keys
    bool _isDebug = false;

    REFLECTED
};

}
