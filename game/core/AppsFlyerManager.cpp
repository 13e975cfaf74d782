/*
 * Hands the deployment's keys to the attribution service, starts it, and later passes the game's
 * events to it and the service's answers to its debug output. OnCreated fetches the keys that
 * OnStarted needs, so the two must run in this order.
 */
#include "game/core/AppsFlyerManager.h"

#include "engine/device/Attribution.h"
#include "engine/object/Reflect.h"
#include "game/core/DeploymentKeys.h"

REFLECT(Util::AppsFlyerManager, Engine::Component)
    FIELD(_isDebug)
END

namespace Util {

using Engine::Attribution;

Engine::Ref<AppsFlyerManager> AppsFlyerManager::Instance;

void AppsFlyerManager::OnCreated() {
    Component::OnCreated();
    // Published before OnStarted starts the service, so others can find the manager earlier than
    // the running service.
    Instance = this;
    _devKey = ::Core::DeploymentKeys::Get().AttributionKey;
    _appID = ::Core::DeploymentKeys::Get().AppId;
}

void AppsFlyerManager::OnStarted() {
    Component::OnStarted();
    Attribution& service = Attribution::Get();
    // Set before initialising, so that the setting already holds while the service starts.
    service.SetDebugging(_isDebug);
    // The callbacks are told apart by their position: conversion data and its failure, then app
    // opening and its failure.
    service.Initialise(_devKey, _appID,
        {{this, &AppsFlyerManager::onConversionDataSuccess}, {this, &AppsFlyerManager::onConversionDataFail},
            {this, &AppsFlyerManager::onAppOpenAttribution}, {this, &AppsFlyerManager::onAppOpenAttributionFailure}});
    service.Start();
}

void AppsFlyerManager::sentTutorialCompleteEvent() { Attribution::Get().SendEvent("af_tutorial_completion"); }
void AppsFlyerManager::sentDidRateEvent() { Attribution::Get().SendEvent("af_rate"); }

void AppsFlyerManager::onConversionDataSuccess(std::string data) { Attribution::Get().WriteDebugLine("didReceiveConversionData", data); }
void AppsFlyerManager::onConversionDataFail(std::string error) {
    Attribution::Get().WriteDebugLine("didReceiveConversionDataWithError", error);
}
void AppsFlyerManager::onAppOpenAttribution(std::string data) { Attribution::Get().WriteDebugLine("onAppOpenAttribution", data); }
void AppsFlyerManager::onAppOpenAttributionFailure(std::string error) {
    Attribution::Get().WriteDebugLine("onAppOpenAttributionFailure", error);
}

}
