/*
 * Holds the two halves of the loot bag popup: an entry for one thing, and the popup that lists
 * such entries. An entry is filled by one of two Setup overloads, with money or with an item, and
 * takes a callback whose argument is an entry, so one handler can serve a whole list. The popup
 * keeps the bag it shows in _lootBag and its entries in _entries, while the taken flag lives in
 * the entry itself.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

class PersistentItem;
// An enum class declared without a type has int beneath it, so it can be held by value below. The
// full definition must keep int, or the two declarations clash.
enum class ResourceType;
namespace Engine {
class CanvasGroup;
class RectTransform;
class ScrollView;
class Template;
class UiText;
}
namespace World::LootBags {
class LootBag;
}

namespace UI {

class InventoryGridItem;

// One thing of a bag: an item, or money.
class LootBagPopupEntry : public Engine::Component {
public:
    using OnTake = Engine::Callback<void(Engine::Ref<LootBagPopupEntry>)>;

    void Setup(ResourceType currency, int amount, OnTake onTake);
    // The leading :: is needed: inside this class the bare name PersistentItem means the getter
    // below.
    void Setup(const Engine::Shared<::PersistentItem>& item, OnTake onTake);
    ResourceType Resource() const { return _resourceType; }
    const Engine::Shared<::PersistentItem>& PersistentItem() const { return _item; }  // none for money
    bool IsTaken() const { return _isTaken; }
    void SetTaken(bool taken);
    void SetSelected(bool isSelected) { Highlight::Show(&Owner(), isSelected); }
    void Take();
    void Inspect();

private:
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<InventoryGridItem> _inventoryGridItem;
    Engine::Ref<Engine::Object> _takeButton;
    Engine::Ref<Engine::UiText> _amountLabel;
    ResourceType _resourceType{};
    Engine::Shared<::PersistentItem> _item;
    bool _isTaken = false;
    OnTake _onTake;

    REFLECTED
};

// Shows what a loot bag holds, to take it piece by piece or all at once.
class LootBagPopup : public ControllerSupport::PriorityComponent {
public:
    // A bag with nothing but gold is emptied at once.
    void OpenLootBag(Engine::Ref<::World::LootBags::LootBag> bag);
    void Close();
    void RefreshEntries();
    void TakeAll();
    // No separate flag is kept: the popup counts as open as long as _lootBag refers to a bag.
    bool IsOpen() const { return static_cast<bool>(_lootBag); }
    const Engine::Ref<::World::LootBags::LootBag>& CurrentLootBag() const { return _lootBag; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void TakeEntry(Engine::Ref<LootBagPopupEntry> entry);
    bool TryTake(LootBagPopupEntry& entry);
    void TellWhatStays(const LootBagPopupEntry& entry);
    void AskToMakeRoom(const std::string& no);
    void CloseWhenEmpty();
    void ScrollToFirst();
    std::vector<Engine::Ref<LootBagPopupEntry>> ActiveEntries() const;

    Engine::Ref<Engine::RectTransform> _frame;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::Ref<Engine::Object> _entriesParent;
    Engine::Asset<Engine::Template> _entry;
    Engine::Ref<Engine::UiText> _timerText;

    Engine::Ref<::World::LootBags::LootBag> _lootBag;
    std::vector<Engine::Ref<LootBagPopupEntry>> _entries;
    PadCursor _cursor{PadCursor::Row};  // among those that aren't taken

    REFLECTED
};

}
