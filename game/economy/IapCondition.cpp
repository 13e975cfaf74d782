/*
 * Answers whether a shop entry may be offered, by reading the save's purchase and dungeon counts
 * or the cached event data. The conditions judge afresh at every call and change nothing, so a
 * result holds only for the moment. The asked product's id matters only to the purchase limit; the
 * others go by their own reflected fields.
 */
#include "game/economy/IapCondition.h"

#include "engine/object/Reflect.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonSaveData.h"

REFLECT(IAP::IapCondition, Engine::SharedObject)
END
REFLECT(IAP::IapMaxPurchasesCondition, IAP::IapCondition)
    FIELD(_maxPurchases)
END
REFLECT(IAP::IapProductPurchasedCondition, IAP::IapCondition)
    FIELD(_productId)
    FIELD(_comparison)
    FIELD(_condition)
END
REFLECT(IAP::IapDungeonEnteredCountCondition, IAP::IapCondition)
    FIELD(_comparison)
    FIELD(_condition)
END
REFLECT(IAP::IapEventActiveCondition, IAP::IapCondition)
    FIELD(_eventId)
END

namespace IAP {

using ::Util::ValueComparisonExtensions::Evaluate;

static const SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }

bool IapMaxPurchasesCondition::EvaluateCondition(const std::string& productId) const {
    const int purchases = Save().GetIapShopEntry(productId).Purchases;
    // The first purchase passes whatever the limit. With a limit of 3, counts 0 to 2 pass and 3
    // fails.
    return purchases == 0 || purchases < _maxPurchases;
}

bool IapProductPurchasedCondition::EvaluateCondition(const std::string&) const {
    return Evaluate(_comparison, Save().GetIapShopEntry(_productId).Purchases, _condition);
}

bool IapDungeonEnteredCountCondition::EvaluateCondition(const std::string&) const {
    const auto& dungeons = Save().dungeonSaveData;
    // A save without dungeon data counts as 0 entries.
    return Evaluate(_comparison, dungeons ? dungeons->TimesEntered : 0, _condition);
}

bool IapEventActiveCondition::EvaluateCondition(const std::string&) const {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    // Any link that is absent, from the backend down to the event, makes the answer false.
    const auto events = backend && backend->CachedBootstrapData() ? backend->CachedBootstrapData()->Events : nullptr;
    const auto event = events ? events->GetEvent(_eventId) : nullptr;
    return event && event->IsEventActive();
}

}
