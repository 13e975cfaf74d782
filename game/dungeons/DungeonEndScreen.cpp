/*
 * Fills the screen after a run from a DungeonEndScreenData: depth, kills, currencies, an event's
 * bonus and one cell for each set item. The cells are built from a template on each load and kept
 * in a list that the pad cursor walks; a click and the cursor both end in Inspect. The list is
 * cleared before it is refilled and when the screen is disabled.
 */
#include "game/dungeons/DungeonEndScreen.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"

REFLECT(UI::Dungeon::DungeonEndScreen, UI::Views::View)
    FIELD(_depthText)
    FIELD(_killsText)
    FIELD(_rewardsText)
    FIELD(_eventBonusText)
    FIELD(_noRewardsText)
    FIELD(_setItemsText)
    FIELD(_noSetItemsText)
    FIELD(_setItemsContainer)
    FIELD(_setItemTemplate)
    FIELD(_scrollRect)
END

namespace UI::Dungeon {

using ::Character::Player;
using ::ControllerSupport::GameInput;

std::string DungeonEndScreen::GetRewardTextForCurrency(ResourceType currency, int amount) {
    return ResourceTypeExtensions::GetSpriteAsset(currency) + "<size=30%>  <color=#91877d>x</color></size><size=50%>" +
        std::to_string(amount) + "</size>";
}

void DungeonEndScreen::LoadData(const Views::ViewData* data) {
    View::LoadData(data);
    const auto* const run = dynamic_cast<const DungeonEndScreenData*>(data);
    // Data of another kind leaves the texts and cells as they were.
    if (!run) return;
    _depthText->SetText(std::to_string(run->depth));
    _killsText->SetText(std::to_string(run->kills));

    ::World::LootBags::LootBagContent rewards = run->rewards;
    std::string line;
    // The currencies appear in this fixed order, and those with nothing earned are left out. The
    // spacer goes only between entries, so an empty line means no rewards at all.
    for (const ResourceType money : {ResourceType::Essence, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Gold})
        if (const int amount = *rewards.Amount(money); amount > 0)
            line += (line.empty() ? "" : "<space=0.8e>") + GetRewardTextForCurrency(money, amount);
    _rewardsText->SetText(line);
    _rewardsText->Owner().SetActive(!line.empty());
    _noRewardsText->SetActive(line.empty());
    if (_eventBonusText) {
        // The small threshold keeps a rounding remnant from showing as a bonus. The share is shown
        // in percent: 0.25 appears as 25.
        const bool hasBonus = run->essenceBonus > 0.0001f && !run->bonusEventName.empty();
        _eventBonusText->Owner().SetActive(hasBonus);
        if (hasBonus)
            _eventBonusText->SetText(::Localization::LocalizationHelper::GetLocalizedString(
                "DungeonEndScreen/EventEssence", run->essenceBonus * 100, run->bonusEventName));
    }

    CleanUpSetItemEntries();
    _setItemsText->SetActive(!rewards.Loot.empty());
    _noSetItemsText->SetActive(rewards.Loot.empty());
    for (const auto& item : rewards.Loot) {
        const Cell cell = Engine::Instantiate(_setItemTemplate, _setItemsContainer)->Get<InventoryGridItem>();
        // The handler captures its cell and ignores the item it is handed, so mouse and pad
        // inspect in the same way.
        cell->SetItem(item, Player::Current()->Gender, {}, false, {this, [this, cell](Engine::Ref<InventoryItem>) { Inspect(cell); }});
        _setItemEntries.push_back(cell);
    }
}

void DungeonEndScreen::CleanUpSetItemEntries() {
    // The cursor lets go first, before the cells it may stand on are destroyed.
    _cursor.Leave();
    for (const Cell& cell : _setItemEntries)
        if (cell) cell->Owner().Destroy();
    _setItemEntries.clear();
}

void DungeonEndScreen::Inspect(const Cell& cell) {
    // Cells can be gone or empty by the time they are chosen.
    if (cell && cell->GetItem())
        ::Services::Instance->UIManager()->CompareItemPopup->InspectItem(
            cell->GetItem(), Player::Current(), CompareEntryContext::GenericInspect, {}, true);
}

void DungeonEndScreen::OnDisabled() {
    CleanUpSetItemEntries();
    View::OnDisabled();
}

// --- keys and pads ---

void DungeonEndScreen::OnFrame() {
    if (!GameInput::Instance || !HasInput() || ::UIManager::Current()->IsDark()) return;  // it opens unseen
    // Cancelling wins over moving or choosing in the same frame.
    if (GameInput::WasCancelled()) return CloseViaViewManager();
    if (const Cell cell = _cursor.Navigate(_setItemEntries, _scrollRect)) Inspect(cell);
}

}
