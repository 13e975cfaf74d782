/*
 * Turns fulfilled conditions into titles on the server. Setup listens to each condition and
 * evaluates it once; afterwards each notice of a condition evaluates its title again. A title that
 * is earned but not yet owned is sent to the backend, and once it is added the hub fetches its
 * startup data anew and the player is notified.
 */
#include "game/ui/online/TitleManager.h"

#include "engine/object/Reflect.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/StartupData.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/online/ChatView.h"
#include "game/world/scripting/Condition.h"

REFLECT(UI::Chat::ConditionalTitle)
    FIELD(_condition)
    FIELD(_title)
END
REFLECT(UI::Chat::TitleManager, Engine::Component)
    FIELD(_conditionalTitles)
END

namespace UI::Chat {

void TitleManager::Setup() {
    // The exchange returns the old value, so a second call leaves before it could subscribe twice.
    if (std::exchange(_initialized, true)) return;
    for (const ConditionalTitle& title : _conditionalTitles) {
        if (!title._condition) continue;
        // The callback refers to the element inside _conditionalTitles, so that vector mustn't
        // change once this has run.
        title._condition->Setup({this, [this, &title] { EvaluateConditionalTitle(title); }});
        // Catches a condition that was met before anyone listened.
        EvaluateConditionalTitle(title);
    }
}

void TitleManager::OnDestroyed() {
    // Without Setup there is no subscription to undo.
    for (const ConditionalTitle& title : _conditionalTitles)
        if (_initialized && title._condition) title._condition->CleanUp();
    Component::OnDestroyed();
}

void TitleManager::EvaluateConditionalTitle(const ConditionalTitle& title) {
    const auto hub = Owner().FindAbove<ChatView>();
    const auto user = hub->UserData();
    // Without user data nothing is sent, and the title waits for the next notice of its condition.
    // That is why Setup belongs after the login.
    if (!user || !title._condition->IsConditionMet() || user->HasTitle(title._title)) return;
    // Has its own copy of the name, as the answer comes later.
    const auto onAdded = [hub, name = title._title] {
        hub->FetchNewStartupData();
        ::Services::Instance->NotificationsManager->AddNotification(
            ::Localization::LocalizationHelper::GetLocalizedString("Notifications/NewTitle", ShownTitle(name)));
    };
    ::Backend::FirebaseWrapper::Instance->AddUserTitle(title._title, user->activeTitle.empty(), {this, onAdded}, {});
}

std::string TitleManager::ShownTitle(const std::string& title) {
    // A title without a translation appears as the server names it.
    return ::Localization::LocalizationHelper::TryGetLocalizedString("Titles/" + title).value_or(title);
}

}
