/*
 * Declares the end screen of a run and the data it is opened with. The caller fills a
 * DungeonEndScreenData and passes it as plain ViewData; LoadData recognises it by its dynamic
 * type. What is shown is built there, and OnFrame handles the pad.
 */
#pragma once
#include "engine/object/Asset.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/View.h"
#include "game/world/objects/LootBag.h"

#include <string>
#include <vector>

enum class ResourceType;
namespace Engine {
class ScrollView;
class Template;
class UiText;
}
namespace UI {
class InventoryGridItem;
}

namespace UI::Dungeon {

struct DungeonEndScreenData : Views::ViewData {
    int depth = 0, kills = 0;
    ::World::LootBags::LootBagContent rewards;  // its things are set items that were found
    // Shown only together with a bonusEventName that isn't empty.
    float essenceBonus = 0;                     // a share; 0 without an event
    std::string bonusEventName;
};

// What a run has brought home.
class DungeonEndScreen : public Views::View {
public:
    void LoadData(const Views::ViewData* data) override;
    bool BelongsToWorld() const override { return false; }  // it tells of the journey home

protected:
    void OnDisabled() override;
    void OnFrame() override;

private:
    using Cell = Engine::Ref<::UI::InventoryGridItem>;

    static std::string GetRewardTextForCurrency(ResourceType currency, int amount);
    void CleanUpSetItemEntries();
    void Inspect(const Cell& cell);

    Engine::Ref<Engine::UiText> _depthText, _killsText, _rewardsText, _eventBonusText;
    Engine::Ref<Engine::Object> _noRewardsText, _setItemsText, _noSetItemsText, _setItemsContainer;
    Engine::Asset<Engine::Template> _setItemTemplate;
    Engine::Ref<Engine::ScrollView> _scrollRect;

    // The cells made by the last LoadData, in the order of the loot; they are destroyed by
    // CleanUpSetItemEntries.
    std::vector<Cell> _setItemEntries;
    PadCursor _cursor{PadCursor::Row, 1.15f};

    REFLECTED
};

}
