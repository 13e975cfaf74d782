/*
 * Watches a condition and, when it is met, starts a routine that waits for a free moment, opens
 * the popup and then runs the actions. Setup and CleanUp frame this: the first connects the
 * condition, the second disconnects it and stops a wait that is still going on.
 */
#include "game/util/NewContentData.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/core/InputBlocking.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/NewContentPopup.h"
#include "game/world/scripting/Condition.h"
#include "game/world/scripting/CustomAction.h"

REFLECT_ENUM(Util::NewContentType, NewContent, ContentUnlocked, Event)
REFLECT(Util::NewContentData, Engine::SharedObject)
    FIELD(_condition)
    FIELD(_customActionsOnOpen)
    FIELD(_contentType)
    FIELD(_title)
    FIELD(_body)
    FIELD(_featureAssetReference)
END

namespace Util {

void NewContentData::Setup() {
    _condition->Setup({this, [this] { ReevaluateCondition(); }});
    // The condition may hold already, and then no change would report it.
    ReevaluateCondition();
}

void NewContentData::CleanUp() {
    _condition->CleanUp();
    CoroutineManager::CoroutineManager::StopRoutine(_newContentPopupRoutine);
}

void NewContentData::ReevaluateCondition() {
    if (_condition->IsConditionMet()) ShowPopup();
}

void NewContentData::ShowPopup() {
    // A new request replaces the one still waiting, so the popup isn't opened twice for them.
    CoroutineManager::CoroutineManager::StopRoutine(_newContentPopupRoutine);
    _newContentPopupRoutine = CoroutineManager::CoroutineManager::StartRoutine(ShowNewContentPopupRoutine());
}

Engine::Routine NewContentData::ShowNewContentPopupRoutine() {
    const auto popup = ::UIManager::Current()->GenericNewContentPopup;
    // The wait also ends when the popup is gone, which the next line tells apart from a free
    // moment.
    co_await Engine::Until([&] { return !popup || !(InputBlocking::ShouldBlockInput() || popup->IsOpenOrOpening()); });
    if (!popup) co_return;
    popup->Open(Engine::SharedFromThis(this));
    // What they do may ask the condition again: that begins a new wait, and must not end this one.
    _newContentPopupRoutine = {};
    // Runs over a copy, so an action may change the list without breaking the loop.
    for (const auto& action : std::vector(_customActionsOnOpen))
        if (action) action->Invoke();
}

}
