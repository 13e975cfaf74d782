/*
 * Tells whether an item must stay with the player for a quest. The question runs from the
 * inventory through the unfinished quests down to the requirements of their parts.
 */
#include "game/progression/QuestItems.h"

#include "engine/text/Culture.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/PersistentItem.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"

#include <algorithm>

namespace QuestSystem {

static bool AsksFor(const Quest& quest, int itemID) {
    return std::ranges::any_of(quest.questParts, [itemID](const auto& part) {
        return std::ranges::any_of(part->questPartRequirements, [itemID](const auto& requirement) {
            // The type is tested first, as the data of other requirements needn't be a number.
            return requirement->Type == QuestPartRequirementType::ItemInInventory &&
                Engine::ParseInt(requirement->questPartRequirementData1) == itemID;
        });
    });
}

bool QuestItems::IsNeeded(int itemID) {
    const auto services = ::Services::Instance;
    if (!services || !services->QuestManager || !services->Player) return false;
    const auto isIt = [itemID](const auto& item) { return item->ItemID == itemID; };
    // With two of the item in the inventory one may go; with one or none a quest can need it. All
    // parts count, also those already behind the player, and so do quests that haven't begun.
    return std::ranges::count_if(services->Player->Inventory, isIt) <= 1 &&
        std::ranges::any_of(services->QuestManager->Quests(),
            [itemID](const auto& quest) { return !QuestManager::IsQuestCompleted(quest->id) && AsksFor(*quest, itemID); });
}

}
