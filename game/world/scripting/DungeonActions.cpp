/*
 * Carries out what dungeon objects offer: leaving, moving on, rewards, upgrades, the gate, the
 * pause and the weapon chest. Most actions pass straight on to the DungeonManager or to a view of
 * the UIManager. The gate and the pause may first put a question through Ask, whose answer arrives
 * later in a callback. The chest likewise opens a popup and hands over the weapon in
 * OnItemSelected.
 */
#include "game/world/scripting/DungeonActions.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgradesView.h"
#include "game/dungeons/DungeonPortalView.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"

REFLECT(World::Actions::LeaveDungeonAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::NextDungeonAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::TauntDungeonEnemiesAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenDungeonClearRewardAction, World::Actions::CustomAction)
    FIELD(DungeonClearRewardType)
END
REFLECT(World::Actions::OpenDungeonLootRollAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenDungeonPermanentUpgradesViewAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenDungeonGateViewAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenDungeonPausePopupAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenDungeonWeaponChest, World::Actions::CustomAction)
END

namespace World::Actions {

using ::Localization::LocalizationHelper;
using ::UI::ConfirmButtonStyle;
using ::UI::ConfirmPopup;

// Looked up anew at each call, so the answer callbacks need to hold no reference of their own. The
// actions use the result without a check, so they need a manager to be there.
static Engine::Ref<::World::Dungeons::DungeonManager> Dungeons() { return ::World::Dungeons::DungeonManager::Instance; }
static Engine::Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }

void LeaveDungeonAction::InvokeInternal() { Dungeons()->ConfirmLeaveDungeon(); }
void NextDungeonAction::InvokeInternal() { Dungeons()->TryMoveToNextDungeon(); }
// Needs a current room as well as a manager.
void TauntDungeonEnemiesAction::InvokeInternal() { Dungeons()->CurrentDungeon->TauntEnemies(); }

// The field has the same name as its type, so inside the class the plain name means the field. It
// starts as the enum's zero value.
OpenDungeonClearRewardAction::OpenDungeonClearRewardAction() : DungeonClearRewardType{} {}
void OpenDungeonClearRewardAction::InvokeInternal() { Dungeons()->OpenRoomClearReward(DungeonClearRewardType); }
void OpenDungeonLootRollAction::InvokeInternal() { Interface()->DungeonLootPopup->PerformRoll(); }
void OpenDungeonPermanentUpgradesViewAction::InvokeInternal() { Interface()->OpenView<::UI::Dungeon::DungeonPermanentUpgradesView>(); }

static void Ask(const char* question, const char* yes, ConfirmButtonStyle style, ConfirmPopup::OnAnswer answer) {
    // Question and yes button are given as localization keys and translated here, while the other
    // button gets the popup's own text for closing. The answer callback is moved into the popup.
    Interface()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString(question), std::move(answer),
        LocalizationHelper::GetLocalizedString(yes), ConfirmPopup::CloseLocalizedString().Get(), style);
}

void OpenDungeonGateViewAction::InvokeInternal() {
    // A run that waits goes before everything else: the player is asked to resume it, and neither
    // the portal view nor the introduction opens, also when he says no.
    if (::World::Dungeons::DungeonManager::HasOngoingDungeonRun())
        return Ask("AbyssalGate/ResumeRunConfirmation", "Enter", ConfirmButtonStyle::Gray, [](bool yes) {
            if (yes) Dungeons()->EnterDungeon();
        });
    // The record may be missing in a save, which counts like 0 entries: both lead to the
    // introduction. From the first entry on, the portal view opens instead.
    const auto& record = ::Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData;
    if (record && record->TimesEntered > 0) Interface()->OpenView<::UI::Dungeon::DungeonPortalView>();
    else ::Services::Instance->DialogueRunner->StartDialogue("HuurDungeonIntro");
}

void OpenDungeonPausePopupAction::InvokeInternal() {
    // With any answer but yes nothing happens, and the run goes on.
    Ask("Dungeon/PauseConfirmation", "Leave", ConfirmButtonStyle::Green, [](bool yes) {
        if (yes) Dungeons()->PauseDungeon();
    });
}

void OpenDungeonWeaponChest::InvokeInternal() {
    // The depth of the current run decides what the chest offers. The permanent upgrade for loot
    // is applied to the list before the popup shows it.
    auto items = Dungeons()->GetWeaponChestItems(Dungeons()->CurrentDungeonDepth());
    ::UI::Dungeon::DungeonLootPopup::TryApplyUpgradedLootPermanentUpgradeToLoot(items);
    // The popup is given exactly three items by index, so with 2 or 4 in the list the chest
    // doesn't open it at all.
    if (items.size() != 3) return;
    Interface()->DungeonLootPopup->Open(items[0], items[1], items[2], 0, {this, &OpenDungeonWeaponChest::OnItemSelected},
        LocalizationHelper::GetLocalizedString("Dungeons/RoomClearRewardHeader"), ::UI::CompareEntryContext::DungeonRollLoot);
}

void OpenDungeonWeaponChest::OnItemSelected(::UI::CompareItemPopupEntryAction action, Engine::Shared<::PersistentItem> item) {
    using enum ::UI::CompareItemPopupEntryAction;
    // Other answers of the popup give the player nothing.
    if (action != Take && action != Equip) return;
    // Take leaves the slot at None, so the weapon just goes into the inventory. Equip uses the
    // slot that the popup is comparing with at this moment.
    ItemSlotType slot = action == Equip ? ::UI::CompareItemPopup::GetCurrentComparisonSlot() : ItemSlotType::None;
    item->HasBeenSeen = true;
    // An item that doesn't fit the slot isn't lost: the slot falls back to None and the item is
    // still added below.
    if (slot != ItemSlotType::None && !item->CanBeEquippedInSlot(slot)) slot = ItemSlotType::None;
    const auto player = ::Character::Player::Current();
    // Equipment is handed over as a copy of the persistent item, with what belongs to this one
    // piece. For other types the underlying item is enough.
    if (item->item->ItemType == ItemType::Equipment) player->AddPersistentItemCopyToInventory(item, slot, true);
    else player->AddItemToInventory(item->item, slot, true);
}

}
