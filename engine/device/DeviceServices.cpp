#include "engine/device/DeviceServices.h"

#include "engine/device/Attribution.h"
#include "engine/device/EventAnalytics.h"
#include "engine/device/Notifications.h"
#include "engine/device/PhonePage.h"
#include "engine/device/ProgressionAnalytics.h"
#include "engine/device/Purchases.h"
#include "engine/device/Reviews.h"
#include "engine/device/RewardedAds.h"
#include "engine/object/Loop.h"

namespace Engine {

void DeviceServices::Install() {
    // Asks for the service anew each time, so one set later gets the updates too.
    Loop::AddStep(Phase::Replies, [] { Notifications::Get().Update(); });
}

void DeviceServices::Uninstall() {
    Attribution::Set(nullptr);
    EventAnalytics::Set(nullptr);
    Notifications::Set(nullptr);
    ProgressionAnalytics::Set(nullptr);
    Purchases::Set(nullptr);
    Reviews::Set(nullptr);
    RewardedAds::Set(nullptr);
    PhonePage::AsksTester = PhonePage::IsOffline = false;
}

}
