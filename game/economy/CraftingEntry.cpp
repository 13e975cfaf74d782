/*
 * Runs one slot in which potions or bloodstones are made over time. Its state lies in
 * _craftingData: the type says whether the slot is busy, and ElapsedTime counts crafting seconds,
 * which a multiplier makes pass faster than real ones. Choosing an option leads to Begin, which
 * starts the counting routine; its steps go through ApplyElapsedTime, which brings out the take
 * and drink buttons once the time is up. Bloodstones need the device's clock to agree with the
 * server's both when begun and when taken. Loading a save restores the record and then adds the
 * time that has passed since.
 */
#include "game/economy/CraftingEntry.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/backend/FailureType.h"
#include "game/backend/ServerClock.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CraftingNotificationManager.h"
#include "game/core/Services.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/CraftingOption.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/FloatExtensions.h"
#include "game/util/TimeExtensions.h"

#include <algorithm>
#include <cmath>
#include <limits>

REFLECT(UI::Crafting::CraftingIcon)
    FIELD(CraftingType)
    FIELD(Sprite)
END
REFLECT(UI::Crafting::CraftingEntry, Engine::Component)
    FIELD(_slot)
    FIELD(_craftingOptions)
    FIELD(_takeButton)
    FIELD(_drinkButton)
    FIELD(_finishButton)
    FIELD(_cancelButton)
    FIELD(_finishButtonCostLabel)
    FIELD(_craftingIcons)
    FIELD(_icon)
    FIELD(_bottleBackground)
    FIELD(_redFlashImage)
    FIELD(_unfilled)
    FIELD(_amountLabel)
    FIELD(_label)
    FIELD(_safeAreaNotificationLocalizedString)
    FIELD(_confirmCancelCraftingLocalizedString)
    FIELD(_canNotCancelLocalizedString)
    FIELD(_timeCheckFailedLocalizedString)
    FIELD(_maxBloodstonesNotificationLocalizedString)
    FIELD(_inventoryFullSentStorageNotificationLocalizedString)
    FIELD(_inventoryAndStorageFullNotificationLocalizedString)
    FIELD(_confirmPayToFinishLocalizedString)
    FIELD(_canNotAffordPayToFinishLocalizedString)
    FIELD(_openShopLocalizedString)
    FIELD(_craftingDoneLocalizedString)
    OPERATION(Click)
    OPERATION(CraftingOptionSelected)
    OPERATION(Take)
    OPERATION(Drink)
    OPERATION(TryPayToFinish)
END

namespace UI::Crafting {

using ::Character::Player;
using ::Core::SaveManager;
using ::Core::Signals::Signals;
using ::Skills::SkillID;
using ::Skills::Passives::Tactical::AbyssalCraft;
using ::Util::Analytics;
using ::Util::CoroutineManager::CoroutineManager;
using Engine::DateTime;
using Engine::TimeSpan;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

// Potions can be drunk straight from the slot and become items when taken; bloodstones are a
// resource and go another way.
static bool IsPotion(CraftingType type) { return type == CraftingType::HealthFull || type == CraftingType::FocusFull; }

// Tolerates a button that isn't assigned, so callers needn't check.
static void Show(const Engine::Ref<Engine::CanvasGroup>& button, bool isShown) {
    if (button) button->Owner().SetActive(isShown);
}
static bool IsShown(const Engine::Ref<Engine::CanvasGroup>& button) { return button && button->Owner().IsActive(); }

// --- time ---

float CraftingEntry::GetCraftingMultiplier() {
    // The two parts are added, not multiplied: a safe area counting 2 and a bonus of 0.5 make 2.5,
    // not 3. Without a player the base is 1.
    const auto player = Player::Current();
    return (player && player->IsInSafeArea ? SafeAreaCraftMultiplier : 1) + ::Skills::Passives::PassiveBonus(player, SkillID::AbyssalCraft);
}

// The upper bound CouldBeFinished reckons with: a safe area plus the skill at its highest level,
// whatever the player has now. With 2, 0.1 per point and 5 levels it would be 2.5.
float CraftingEntry::GetMaxPossibleCraftingMultiplier() {
    const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill<AbyssalCraft>(SkillID::AbyssalCraft);
    return SafeAreaCraftMultiplier + skill->_extraSpeedMultiplierPerPoint * static_cast<float>(skill->MaxLevel());
}

// The result is in crafting seconds: at a multiplier of 2, 60 left are over in 30 real ones. An
// empty slot gives zero just as a finished one does, so callers who must tell them apart check the
// type too.
TimeSpan CraftingEntry::GetTimeLeft() const {
    const auto duration = static_cast<float>(_craftingData.CraftDurationInSeconds);
    if (_craftingData.CraftingType == CraftingType::None ||
        FloatExtensions::ApproximatelyGreaterThanOrEqualTo(_craftingData.ElapsedTime, duration))
        return {};
    return TimeSpan::FromSeconds(duration - _craftingData.ElapsedTime);
}

bool CraftingEntry::IsFinishedAndUnclaimed() const { return _craftingData.CraftingType != CraftingType::None && GetTimeLeft().Ticks <= 0; }

// Goes by the buttons on show, not by the data as IsFinishedAndUnclaimed does, so it turns true
// once ApplyElapsedTime has brought them out.
bool CraftingEntry::IsCraftingFinished() const { return IsShown(_takeButton) || IsShown(_drinkButton); }

// Not its own routine: the drawer hides the slots when it is shut.
void CraftingEntry::StartCounting() {
    // A second routine beside the first would make time run twice as fast.
    if (!_routine.IsRunning()) _routine = CoroutineManager::StartRoutine(Count());
}

Engine::Routine CraftingEntry::Count() {
    for (const Engine::Ref<CraftingEntry> self = this; self;) {
        // The multiplier shortens the wait instead of lengthening the step: at 2.5 a crafting
        // second is added every 0.4 real ones. It is read anew each round, so entering or leaving
        // a safe area tells from the next wait on.
        co_await Engine::Seconds(1 / GetCraftingMultiplier());
        // The slot may have been destroyed during the wait, since the routine doesn't run on it.
        if (!self) co_return;
        // No multiplier here, as the shorter wait has already accounted for it.
        ApplyElapsedTime(1, false);
        RefreshTime();
    }
}

// Adds the time between the save and its loading. All of it counts at the multiplier found after
// loading, wherever the player was in the meantime.
Engine::Routine CraftingEntry::CatchUp(double seconds) {
    const Engine::Ref<CraftingEntry> self = this;
    co_await Engine::Until([self] { return !self || !::Services::IsStarting; });
    // Areas notice him in the first physics step of the second frame, and a safe one counts double.
    co_await Engine::NextFrame();
    // The multiplier is read after this step; earlier, a player standing in a safe area would be
    // credited at the slower rate.
    co_await Engine::PhysicsStep();
    if (self) ApplyElapsedTime(static_cast<float>(seconds), true);
}

// The one place where time is added to a craft. Pass useMultipliers for real seconds, and leave it
// off when the amount is in crafting seconds already, or the multiplier would count twice.
void CraftingEntry::ApplyElapsedTime(float elapsedTime, bool useMultipliers) {
    if (_craftingData.CraftingType == CraftingType::None) return;
    const bool wasFinished = IsFinishedAndUnclaimed();  // he may leave the game many times before he takes it
    // A clock that was set back may cost him what is done, and no more.
    _craftingData.ElapsedTime =
        std::max(_craftingData.ElapsedTime + (useMultipliers ? elapsedTime * GetCraftingMultiplier() : elapsedTime), 0.0f);
    // The price falls with the time left, so its label is written again at each step.
    if (GetTimeLeft().Ticks > 0) {
        if (_finishButtonCostLabel) _finishButtonCostLabel->SetText(std::to_string(GetFinishShardCost()) + "<sprite=\"Shards\" index=0>");
        return Show(_finishButton, true);
    }
    // Nothing is left to count. StartCounting can begin again later, as it looks at whether this
    // routine runs.
    _routine.Stop();
    RefreshTime();
    Show(_takeButton, true);
    Show(_drinkButton, IsPotion(_craftingData.CraftingType));
    Show(_finishButton, false);
    ::CraftingNotificationManager::Instance()->CancelCraftingNotification(_slot);
    // The sound marks the moment of finishing; a craft that was done before, as after loading,
    // comes through here silently. The signal below is sent either way.
    if (!wasFinished) ::Audio::SoundEventReferences::PlaySound("Cork");
    Signals::Get<::Core::Signals::OnCraftingFinished>().Dispatch();
}

void CraftingEntry::ForceComplete() {
    if (_craftingData.CraftingType == CraftingType::None) return;
    // Adds the whole duration on top of what has passed, which is enough at any multiplier of at
    // least 1: 100 of 600 seconds become 700 or more.
    ApplyElapsedTime(static_cast<float>(_craftingData.CraftDurationInSeconds), true);
    _craftingData.CraftingStartTime = {};
}

// --- beginning and breaking off ---

void CraftingEntry::CraftingOptionSelected(Engine::Ref<CraftingOption> option) {
    // A busy slot takes no second craft, which would overwrite the first.
    if (_craftingData.CraftingType != CraftingType::None) return;
    ::Core::Notifications::UnifiedNotificationManager::Instance()->RequestPermissionContextually();
    CraftingData data = option->CraftingData();
    // The start is the moment of the press by the device's clock, even if the server's answer
    // takes a while. CouldBeFinished measures from it later.
    data.CraftingStartTime = DateTime::UtcNow();
    // Potions begin at once; bloodstones must have their clock checked first.
    if (data.CraftingType != CraftingType::BloodStone) return Begin(data);
    data.CraftDurationInSeconds = option->GetDurationInSeconds();
    BeginBloodStones(data);
}

void CraftingEntry::Begin(const CraftingData& data) {
    if (_craftingData.CraftingType != CraftingType::None) return;  // the answer to an earlier press came first
    // The record must be in place before the calls below, which all read it: Refresh draws from
    // it, and StartCounting's steps do nothing for an empty slot.
    _craftingData = data;
    CloseOptions();
    Refresh();
    StartCounting();
    ::Audio::SoundEventReferences::PlaySound("Bottle");
    Signals::Get<::Core::Signals::OnCraftingStarted>().Dispatch();
    // He puts it on and goes to bed; his phone will send him word.
    if (const auto saves = SaveManager::Instance) saves->AutoSaveSoon();
}

void CraftingEntry::BeginBloodStones(CraftingData data) {
    // The window goes up before the question and comes down in both answers; a path that left it
    // up would leave the player waiting.
    _loadingWindow.Show();
    ::Backend::ServerClock::CompareWithDevice({this,
                                                  [this, data](bool agrees) {
                                                      _loadingWindow.Hide();
                                                      if (agrees) Begin(data);
                                                      else TellClockFailed();
                                                  }},
        {this, [this](::Backend::FailureType type, std::string message) {
             Analytics::LogErrorToCrashlytics(
                 Engine::Format("Failed to get server time for bloodstone crafting: {0} - {1}", Engine::EnumName(type), message));
             _loadingWindow.Hide();
             TellClockFailed();
         }});
}

void CraftingEntry::TellClockFailed() { ConfirmPopup::ShowNotice(_timeCheckFailedLocalizedString.Get(), ConfirmPopupTextStyle::Exocet); }

// An empty slot opens its list, in safe areas alone; a busy one offers to cancel; a finished one
// does nothing here, as its buttons take over.
void CraftingEntry::Click() {
    if (_craftingData.CraftingType == CraftingType::None) {
        if (Player::Current()->IsInSafeArea) return ToggleOptions();
        FlashRed();
        return Notify(_safeAreaNotificationLocalizedString);
    }
    if (GetTimeLeft().Ticks <= 0) return;
    ::UIManager::Current()->ConfirmPopup->QueryInput(
        _confirmCancelCraftingLocalizedString.Get(), {this, [this](bool yes) {
                                                          if (!yes) return;
                                                          // The craft may have run out while the question was
                                                          // open, and what is finished can't be cancelled.
                                                          if (IsFinishedAndUnclaimed()) Notify(_canNotCancelLocalizedString);
                                                          else TryReset();
                                                      }});
}

void CraftingEntry::FlashRed() {
    // Ends a flash still under way, found by the identity set below. Otherwise its last callback
    // would hide the image in the middle of the new one.
    Engine::Tween::KillAll(_redFlashImage.Get());
    _redFlashImage->Owner().SetActive(true);
    // In for 0.1 seconds, held for 0.1 and out over 0.5, so 0.7 in all; then the image is switched
    // off again.
    Engine::Sequence()
        .Append(Engine::FadeTo(*_redFlashImage, 1, 0.1f))
        .AppendInterval(0.1f)
        .Append(Engine::FadeTo(*_redFlashImage, 0, 0.5f))
        .AppendCallback({_redFlashImage, [image = _redFlashImage] { image->Owner().SetActive(false); }})
        .SetLink(&_redFlashImage->Owner())
        .SetIdentity(_redFlashImage.Get());
}

// The way to empty a busy slot: it also calls off the phone's notification, which would otherwise
// announce a craft that is gone.
void CraftingEntry::TryReset() {
    if (_craftingData.CraftingType == CraftingType::None) return;
    ::CraftingNotificationManager::Instance()->CancelCraftingNotification(_slot);
    ResetCrafting();
}

void CraftingEntry::ResetCrafting() {
    Show(_drinkButton, false);
    Show(_takeButton, false);
    Show(_finishButton, false);
    // All but the start time falls back to its default. This comes before Refresh, so that the
    // slot is drawn empty.
    _craftingData = {.CraftingStartTime = _craftingData.CraftingStartTime};
    _routine.Stop();
    Refresh();
    Signals::Get<::Core::Signals::OnCraftingSlotAvailable>().Dispatch();
}

// --- what it has made ---

// The save may have been told of more time than has passed. What was paid for has no start, and is always ready.
bool CraftingEntry::CouldBeFinished() {
    // Measures with the fastest rate possible, since the real rate may have changed along the way.
    // A craft of 3600 seconds at a maximum of 3 needs at least 1200 real ones since its start.
    const float fastest = GetMaxPossibleCraftingMultiplier();
    const double passed = (DateTime::UtcNow() - _craftingData.CraftingStartTime).TotalSeconds();
    if (passed >= static_cast<float>(_craftingData.CraftDurationInSeconds) / fastest) return true;
    // A clock that was set back begins it anew, once.
    if (passed < 0) _craftingData.CraftingStartTime = DateTime::UtcNow();
    // Rebuilds the elapsed time from the start as generously as it can be: after 600 of those 1200
    // seconds, 1800 of 3600 are credited. The maximum rate is multiplied in already, hence no
    // multipliers in the call.
    _craftingData.ElapsedTime = 0;
    ApplyElapsedTime(static_cast<float>(passed) * fastest, false);
    RefreshTime();
    Show(_drinkButton, false);
    StartCounting();
    if (const auto drawer = Owner().FindAbove<CraftingPanel>()) drawer->UpdateIcon();
    return false;
}

void CraftingEntry::Take() {
    if (_craftingData.CraftingType == CraftingType::None || !CouldBeFinished()) return;
    if (_craftingData.CraftingType == CraftingType::BloodStone) return TakeBloodStones();
    GivePotions();
    // Potions that found no room stay in the slot, to be taken later; it is emptied once the last
    // has gone.
    if (_craftingData.Amount <= 0) TryReset();
}

// Nothing in the slot changes until the clocks are found to agree, so after a failure the
// bloodstones are still there for another try.
void CraftingEntry::TakeBloodStones() {
    _loadingWindow.Show();
    ::Backend::ServerClock::CompareWithDevice({this,
                                                  [this](bool agrees) {
                                                      _loadingWindow.Hide();
                                                      if (agrees) GiveBloodStones();
                                                      else TellClockFailed();
                                                  }},
        {this, [this](::Backend::FailureType type, std::string message) {
             // Soft failures are logged; the player gets the notice after any kind.
             if (type == ::Backend::FailureType::Soft)
                 Analytics::LogExceptionToCrashlytics(
                     Engine::Format("Failed to claim bloodstone crafting: {0} - {1}", Engine::EnumName(type), message));
             _loadingWindow.Hide();
             TellClockFailed();
         }});
}

void CraftingEntry::GiveBloodStones() {
    if (_craftingData.CraftingType != CraftingType::BloodStone) return;  // taken already
    const auto player = Player::Current();
    // The headroom before the player's count would overflow an int. With room for 3 and 5 made, 3
    // are given.
    const int room = std::numeric_limits<int>::max() - player->Bloodstones();
    if (const int given = std::min(_craftingData.Amount, room); given > 0) {
        _craftingData.Amount -= given;
        player->AddResource(ResourceType::BloodStone, given, "Crafting Complete");
    }
    if (_craftingData.Amount > 0) Notify(_maxBloodstonesNotificationLocalizedString);
    // Empties the slot even if some didn't fit, unlike with potions.
    TryReset();
}

void CraftingEntry::GivePotions() {
    const auto player = Player::Current();
    const int potion = CraftingTypeExtensions::GetItemId(_craftingData.CraftingType);
    // A reference, so each potion handed over is at once gone from the slot's own record and can't
    // be given twice.
    int& left = _craftingData.Amount;
    for (; left > 0; --left) {
        // A free consumable slot comes first, then the inventory. With neither, or if adding
        // fails, the loop ends and the rest is tried on the storage.
        const ItemSlotType slot = player->GetFreeConsumableSlot();
        if (slot == ItemSlotType::None && player->GetFreeInventorySlotsCount() <= 0) break;
        if (!player->AddItemToInventory(potion, slot)) break;
    }
    // No label to refresh here: Take and Drink both reset the slot when none are left.
    if (left <= 0) return;
    // Tells afterwards whether the storage took any. Of 5 potions with 2 carried and 2 stored,
    // before is 3 and 1 is left, so both notices appear.
    const int before = left;
    const auto definition = ::Services::Instance->ItemRepository()->GetItem(potion);
    while (left > 0 && player->TryMoveItemToStorage(Engine::MakeShared<::PersistentItem>(definition), -1, -1, false)) --left;
    if (left < before) Notify(_inventoryFullSentStorageNotificationLocalizedString);
    if (left > 0) Notify(_inventoryAndStorageFullNotificationLocalizedString);
    RefreshAmount();
}

void CraftingEntry::Drink() {
    const auto player = Player::Current();
    // Checked before anything is taken away, so that a press during another drink doesn't cost a
    // potion.
    if (!IsPotion(_craftingData.CraftingType) || _craftingData.Amount <= 0 || !IsFinishedAndUnclaimed() || player->IsConsuming()) return;
    const auto definition = ::Services::Instance->ItemRepository()->GetItem(CraftingTypeExtensions::GetItemId(_craftingData.CraftingType));
    // The one being drunk is taken off first; GivePotions would otherwise hand it over as well. Of
    // 3, one is drunk and 2 go to the inventory or storage.
    --_craftingData.Amount;
    RefreshAmount();
    if (_craftingData.Amount > 0 && CouldBeFinished()) GivePotions();  // the others aren't poured away
    player->ConsumeItem(Engine::MakeShared<::PersistentItem>(definition), true);
    // Potions that fitted nowhere keep the slot busy.
    if (_craftingData.Amount <= 0) TryReset();
}

// --- for whoever can't wait ---

int CraftingEntry::GetFinishShardCost() const {
    static constexpr float BloodStoneShare = 0.125f;
    // One shard for each minute left, or an eighth of one for bloodstones, rounded up: 90 seconds
    // of a potion cost 2, and 8 hours of bloodstones 480 × 0.125 = 60.
    const auto minutes = static_cast<float>(GetTimeLeft().TotalMinutes());
    return FloatExtensions::CeilToInt(_craftingData.CraftingType == CraftingType::BloodStone ? minutes * BloodStoneShare : minutes);
}

void CraftingEntry::TryPayToFinish() {
    if (_craftingData.CraftingType == CraftingType::None) return;
    const auto interface = ::UIManager::Current();
    // Fixes the price shown in the question. The time goes on while it is open, so the answer
    // works it out again.
    const Purchase finish{ResourceType::Shards, GetFinishShardCost(), "Finish Crafting", "Crafting Speed Up"};
    if (!finish.CanPay()) {
        interface->ConfirmPopup->QueryInput(_canNotAffordPayToFinishLocalizedString.Get(),
            {interface,
                [](bool yes) {
                    if (yes) IapShopView::OpenAt(IapShopView::Shards);
                }},
            _openShopLocalizedString.Get(), ConfirmPopup::CancelLocalizedString().Get());
        return;
    }
    finish.Ask(_confirmPayToFinishLocalizedString.Get(finish.Price), "",
        {this, [this, finish] {
             // It may have finished by itself while he thought about it, and costs less by now. Nobody looks into his purse again.
             if (GetTimeLeft().Ticks <= 0) return;
             // The lower of the two prices is taken: asked at 10 and now worth 8, it costs 8. This
             // must come before the time is added below, after which the cost would be zero.
             Player::Current()->RemoveResource(finish.Currency, std::min(GetFinishShardCost(), finish.Price), finish.What, finish.Where);
             // The time left is in crafting seconds, so it is added without multipliers and comes
             // out exactly at the end.
             ApplyElapsedTime(static_cast<float>(GetTimeLeft().TotalSeconds()), false);
             _craftingData.CraftingStartTime = {};
             // Saved at once rather than soon, so that the payment and the finished craft are kept
             // together.
             if (SaveManager::AutoSaveEnabled()) SaveManager::Instance->SaveData(false, false);
         }});
}

// --- the list of what it can make ---

void CraftingEntry::OpenOptions() {
    // Sets the flag and returns its old value in one step, so opening an open list neither opens
    // the options again nor repeats the signal.
    if (std::exchange(_areOptionsOpen, true)) return;
    for (const auto& option : _craftingOptions)
        if (option->IsUnlocked()) option->Open();
    Signals::Get<::Core::Signals::OnCraftingOptionsOpened>().Dispatch();
}

// Harmless on a closed list, which is why Begin can call it without asking.
void CraftingEntry::CloseOptions() {
    if (!std::exchange(_areOptionsOpen, false)) return;
    for (const auto& option : _craftingOptions)
        if (option->IsUnlocked()) option->Close();
}

// --- in the save ---

void CraftingEntry::SaveData(SaveDataDTO& document) const { document.crafting.at(static_cast<std::size_t>(_slot)) = _craftingData; }

// Replaces whatever the slot was doing with the saved record, mending values the rest of the code
// couldn't work with. A slot number outside the saved list throws.
void CraftingEntry::LoadSaveData(const SaveDataDTO& document) {
    _craftingData = document.crafting.at(static_cast<std::size_t>(_slot));
    const bool isKnown = IsPotion(_craftingData.CraftingType) || _craftingData.CraftingType == CraftingType::BloodStone;
    // Without a known type there is no item to give, so the slot is treated as empty.
    if (!isKnown) _craftingData.CraftingType = CraftingType::None;
    // Adding to a NaN or an infinity would leave it as it is, and the craft could no longer be
    // counted properly.
    if (!std::isfinite(_craftingData.ElapsedTime)) _craftingData.ElapsedTime = 0;
    _craftingData.Amount = std::clamp(_craftingData.Amount, 0, 1000);  // he is given one after the other
    // The buttons may still show the state before loading; ApplyElapsedTime brings back those that
    // fit.
    for (const auto& button : {_takeButton, _drinkButton, _finishButton}) Show(button, false);
    // Must stop before StartCounting below, which leaves a running routine alone, so that the wait
    // begins afresh for the loaded craft.
    _routine.Stop();
    Refresh();
    if (!isKnown) return;
    StartCounting();
    // Counting covers the time from now on, and this the time before: 100 seconds saved, 300 since
    // then and a multiplier of 2 make 700. A save time in the future gives a negative span, which
    // can't take the total below zero.
    CoroutineManager::StartRoutine(CatchUp((DateTime::UtcNow() - DateTime(document.saveTime)).TotalSeconds()));
}

// --- what one sees ---

void CraftingEntry::OnStarted() {
    Component::OnStarted();
    // The word for a finished craft is localized, and no counting routine runs then that would
    // write it anew.
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&CraftingEntry::RefreshTime>(this));
}

void CraftingEntry::OnDestroyed() {
    // The routine belongs to CoroutineManager and wouldn't end with this component by itself.
    _routine.Stop();
    Component::OnDestroyed();
}

void CraftingEntry::Notify(const Engine::LocalizedString& text) { ::Services::Instance->NotificationsManager->AddNotification(text.Get()); }

void CraftingEntry::Refresh() {
    RefreshIcon();
    RefreshAmount();
    RefreshTime();
}

void CraftingEntry::RefreshIcon() {
    if (!_icon) return;
    const bool isEmpty = _craftingData.CraftingType == CraftingType::None;
    // A type without a picture in the list keeps the one shown before.
    const auto picture = std::ranges::find(_craftingIcons, _craftingData.CraftingType, &CraftingIcon::CraftingType);
    // Both images get the same picture, as _unfilled covers the part of the icon still to be made.
    if (!isEmpty && picture != _craftingIcons.end())
        for (const auto& image : {_icon, _unfilled})
            if (image) image->SetPicture(picture->Sprite);
    _icon->Owner().SetActive(!isEmpty);
    if (_unfilled) _unfilled->Owner().SetActive(!isEmpty);
    if (_bottleBackground) _bottleBackground->Owner().SetActive(isEmpty);
}

void CraftingEntry::RefreshAmount() {
    if (!_amountLabel) return;
    // A single piece needs no number.
    _amountLabel->Owner().SetActive(_craftingData.CraftingType != CraftingType::None && _craftingData.Amount != 1);
    _amountLabel->SetText("<size=75%>x</size>" + std::to_string(_craftingData.Amount));
}

void CraftingEntry::RefreshTime() {
    const TimeSpan left = GetTimeLeft();
    const auto duration = static_cast<float>(_craftingData.CraftDurationInSeconds);
    // The cover shrinks as the time runs out: with 150 of 600 seconds left, a quarter of it
    // remains.
    if (_unfilled) _unfilled->SetFillAmount(FloatExtensions::Share(static_cast<float>(left.TotalSeconds()), duration));
    if (!_label) return;
    _label->Owner().SetActive(_craftingData.CraftingType != CraftingType::None);
    // An empty slot has no time left either and gets the finished text, but its label was hidden
    // just above.
    _label->SetText(
        left.Ticks > 0 ? ::Util::ExtensionMethods::TimeSpanExtensions::ToColonSeparatedString(left) : _craftingDoneLocalizedString.Get());
}

}
