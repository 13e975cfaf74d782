/*
 * Schedules a notification for each crafting slot still at work when the game is paused, and
 * cancels one by its slot. The pause handler finds the crafting panel and passes its running
 * entries on, and the scheduler picks the texts and works out the delay. Slot numbers map to fixed
 * identifiers, so scheduling and cancelling need no shared list.
 */
#include "game/core/CraftingNotificationManager.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "game/core/Settings.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingPanel.h"

REFLECT(CraftingNotificationManager, Engine::Component)
    FIELD(_potionCompletionTitleLocalized)
    FIELD(_bloodstoneCompletionTitleLocalized)
    FIELD(_healthPotionMessageLocalized)
    FIELD(_focusPotionMessageLocalized)
    FIELD(_bloodstoneMessageLocalized)
    FIELD(_multipleItemsMessageLocalized)
END

using ::Core::Notifications::UnifiedNotificationManager;
using ::UI::Crafting::CraftingEntry;
using ::UI::Crafting::CraftingType;

// Each slot has its own identifier, above the automatic ones, so that a later run of the game can cancel it.
static int IdentifierOf(int slotIndex) { return 1'000'001 + slotIndex; }

Engine::Ref<CraftingNotificationManager> CraftingNotificationManager::_instance;

Engine::Ref<CraftingNotificationManager> CraftingNotificationManager::Instance() {
    // The result of Add isn't needed: the new component enters itself into _instance in OnCreated,
    // and the return below relies on that.
    if (!_instance) Engine::Object::Create("CraftingNotificationManager")->Add<CraftingNotificationManager>();
    return _instance;
}

void CraftingNotificationManager::OnCreated() {
    Component::OnCreated();
    ClaimInstance(_instance);
}

void CraftingNotificationManager::CancelCraftingNotification(int slotIndex) {
    UnifiedNotificationManager::Instance()->Cancel(IdentifierOf(slotIndex));
}

void CraftingNotificationManager::OnApplicationPaused(bool paused) {
    // Coming back from a pause does nothing here, so what was scheduled is not withdrawn by this
    // handler.
    if (!paused || !::Settings::Notifications.IsOn()) return;
    const auto panel = Engine::FindFirst<::UI::Crafting::CraftingPanel>(true);
    if (!panel) return;
    // Empty slots and finished work are left out, as there is nothing more to wait for.
    for (const auto& entry : panel->Owner().FindAllBelow<CraftingEntry>(true))
        if (entry->GetCraftingType() != CraftingType::None && entry->GetTimeLeft().Ticks > 0) ScheduleCraftingNotification(*entry);
}

void CraftingNotificationManager::ScheduleCraftingNotification(const CraftingEntry& entry) {
    const CraftingType type = entry.GetCraftingType();
    const auto& title = type == CraftingType::BloodStone ? _bloodstoneCompletionTitleLocalized : _potionCompletionTitleLocalized;
    // The amount is tested before the type, so three bloodstones get the bloodstone title with the
    // message for several items. The last case catches single items of the remaining types.
    const auto& message = entry.GetCraftingAmount() > 1 ? _multipleItemsMessageLocalized
        : type == CraftingType::BloodStone              ? _bloodstoneMessageLocalized
        : type == CraftingType::FocusFull               ? _focusPotionMessageLocalized
        : type == CraftingType::HealthFull              ? _healthPotionMessageLocalized
                                                        : _multipleItemsMessageLocalized;
    // A slot keeps one notification at most: a second pause replaces the one from the first
    // instead of adding to it.
    CancelCraftingNotification(entry.GetSlotIndex());
    // The time left is in crafting time, which the multiplier speeds up: 600 seconds at a
    // multiplier of 2 are over after 300 real ones.
    const auto timeLeft = Engine::TimeSpan::FromSeconds(entry.GetTimeLeft().TotalSeconds() / CraftingEntry::GetCraftingMultiplier());
    UnifiedNotificationManager::Instance()->ScheduleAfter(timeLeft, title.Get(), message.Get(), IdentifierOf(entry.GetSlotIndex()));
}
