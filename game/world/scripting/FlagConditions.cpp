/*
 * Answers yes-or-no questions about unseen news, live events, the version of the loaded save,
 * tutorials and flags. Each condition reads the present state when it is asked and keeps no
 * result; only the expanded key of a device setting is cached. Those built on SignalCondition name
 * their signal as the template argument, and some narrow it through Concerns to one event or key.
 * The badge conditions supply just HasNews, which their base compares with _condition.
 */
#include "game/world/scripting/FlagConditions.h"

#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/TempBool.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/title/TutorialBase.h"
#include "game/world/areas/BrutalManager.h"

#include <algorithm>

// _condition is declared in the BadgeCondition template, so each badge condition has to list it
// for itself.
REFLECT(World::ConditionalEvents::HasUnseenChallengesCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::HasUnseenDailyBrutalUpdatesCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::HasUnseenWorldBrutalUpdatesCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::HasUnseenTransmogItemsCondition, World::ConditionalEvents::Condition)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::HasUnseenRelicShopItemCondition, World::ConditionalEvents::Condition)
    FIELD(_equipmentTypesToCheck)
    FIELD(_appearanceTypesToCheck)
END
REFLECT(World::ConditionalEvents::EventActiveCondition, World::ConditionalEvents::Condition)
    FIELD(_eventId)
END
REFLECT(World::ConditionalEvents::SaveVersionCondition, World::ConditionalEvents::Condition)
    FIELD(_fallbackToCurrentVersionIfNull)
    FIELD(_comparison)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::ShowingTutorialCondition, World::ConditionalEvents::Condition)
    FIELD(_tutorialID)
END
REFLECT(World::ConditionalEvents::TempBoolCondition, World::ConditionalEvents::Condition)
    FIELD(_key)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::CustomPrefsBoolCondition, World::ConditionalEvents::Condition)
    FIELD(_key)
    FIELD(_defaultValue)
    FIELD(_condition)
END

namespace World::ConditionalEvents {

// The save manager and its data must exist. They are looked up at each call, so no condition holds
// on to a save that has since been replaced.
static const SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }

// --- news ---

bool HasUnseenChallengesCondition::HasNews() const { return Save().dailyStats->HasUnseenChallenges(); }
// Without a BrutalManager there is no news, so a condition that waits for false is met then.
bool HasUnseenDailyBrutalUpdatesCondition::HasNews() const {
    return BrutalManager::Instance && BrutalManager::Instance->HasUnseenDailyBrutalUpdates();
}
bool HasUnseenWorldBrutalUpdatesCondition::HasNews() const {
    return BrutalManager::Instance && BrutalManager::Instance->HasUnseenWorldBrutalUpdates();
}
bool HasUnseenTransmogItemsCondition::HasNews() const { return Save().hasUnseenTransmogItems; }

// One entry is enough: it must be unseen, its item must have visuals, and these must match either
// list. If both lists are empty nothing matches, and the condition is not met.
bool HasUnseenRelicShopItemCondition::IsConditionMetInternal() {
    const auto contains = [](const auto& list, auto value) { return std::ranges::find(list, value) != list.end(); };
    return std::ranges::any_of(::IAP::IapManager::Instance->IapShopRepository()->RelicShopEntries, [&](const auto& entry) {
        if (contains(*Save().seenRelicShopItems, entry.ItemId)) return false;
        const auto item = ::Services::Instance->ItemRepository()->GetItem(entry.ItemId);
        // The item may not be found, or may have no visuals; such an entry is passed over.
        const auto visuals = item ? item->ItemVisuals : nullptr;
        if (!visuals) return false;
        return contains(_equipmentTypesToCheck, visuals->equipmentType) || contains(_appearanceTypesToCheck, visuals->appearanceType);
    });
}

// --- events, versions, lessons ---

EventActiveCondition::EventActiveCondition() : _eventId{} {}
bool EventActiveCondition::IsConditionMetInternal() {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    // Each link of this chain may be missing: the backend, its cached data, the events, the event.
    // A gap is handed on as null and counts as not active.
    const auto events = backend && backend->CachedBootstrapData() ? backend->CachedBootstrapData()->Events : nullptr;
    const auto event = events ? events->GetEvent(_eventId) : nullptr;
    return event && event->IsEventActive();
}
bool EventActiveCondition::Concerns(Engine::Shared<::Backend::EventEntry> event) { return event->EventID == _eventId; }

bool SaveVersionCondition::IsConditionMetInternal() {
    // The running version stands in only if the save brought none and the fallback is on.
    const bool takesOwn = ::Services::LoadedSaveVersion.empty() && _fallbackToCurrentVersionIfNull;
    const std::string version = takesOwn ? Engine::Application::Version() : ::Services::LoadedSaveVersion;
    // The two versions are reduced to one number, which _comparison then holds against 0. With no
    // version at all the condition is unmet, whatever _comparison asks.
    return !version.empty() &&
        ::Util::ValueComparisonExtensions::Evaluate(_comparison, ::Core::SaveManager::CompareVersions(version, _condition), 0);
}

ShowingTutorialCondition::ShowingTutorialCondition() : _tutorialID{} {}
bool ShowingTutorialCondition::IsConditionMetInternal() { return ::UI::Tutorials::TutorialBase::IsShowingAny({_tutorialID}); }

// --- flags ---

bool TempBoolCondition::IsConditionMetInternal() { return ::Util::TempBool::GetBool(_key) == _condition; }

bool CustomPrefsBoolCondition::IsConditionMetInternal() { return ::Util::CustomPrefs::GetBool(CachedKey(), _defaultValue) == _condition; }
// The key is expanded at first use and then kept, so a condition that lives past New Year goes on
// with the same key. Reading the value and Concerns both come through here and so agree on the
// name.
const std::string& CustomPrefsBoolCondition::CachedKey() {
    if (_cachedKey.empty()) _cachedKey = WithYear(_key);
    return _cachedKey;
}

std::string WithYear(std::string key) {
    constexpr std::string_view mark = "{YEAR}";
    const std::string year = std::to_string(Engine::DateTime::Now().Year());
    // The search goes on behind the inserted year. In "A{YEAR}B{YEAR}" the first mark is found at
    // 1, the text becomes "A2025B{YEAR}" and the search resumes at 5; the second is found at 6,
    // and from 10 there is nothing left.
    for (std::size_t at = 0; (at = key.find(mark, at)) != key.npos; at += year.size()) key.replace(at, mark.size(), year);
    return key;
}

}
