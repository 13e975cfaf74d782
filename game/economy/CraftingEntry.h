#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/economy/CraftingData.h"
#include "game/ui/framework/LoadingWindowScope.h"

#include <vector>

class SaveDataDTO;
namespace Engine {
class CanvasGroup;
class Image;
class Sprite;
class UiText;
}

namespace UI::Crafting {

class CraftingOption;

// The picture of what a slot makes.
struct CraftingIcon {
    ::UI::Crafting::CraftingType CraftingType{};
    Engine::Asset<Engine::Sprite> Sprite;
};

// One slot of the crafting drawer. It turns waiting into potions or bloodstones: the time passes in crafting seconds, faster in safe
// places, and goes on while the game is closed. Nothing is paid to begin, and nothing comes back from what is broken off.
class CraftingEntry : public Engine::Component {
public:
    // --- what it makes ---
    int GetSlotIndex() const { return _slot; }
    ::UI::Crafting::CraftingType GetCraftingType() const { return _craftingData.CraftingType; }
    int GetCraftingAmount() const { return _craftingData.Amount; }
    // In crafting seconds; none when the slot is empty or done.
    Engine::TimeSpan GetTimeLeft() const;
    bool IsFinishedAndUnclaimed() const;
    bool IsCraftingFinished() const;  // what it made can be taken or drunk
    // How many crafting seconds pass in one real second, here and now, and at best.
    static float GetCraftingMultiplier();
    static float GetMaxPossibleCraftingMultiplier();

    // --- what the player does ---
    void Click();
    void CraftingOptionSelected(Engine::Ref<CraftingOption> option);
    void Take();
    void Drink();
    int GetFinishShardCost() const;
    void TryPayToFinish();

    // --- time ---
    void ApplyElapsedTime(float elapsedTime, bool useMultipliers);
    void ForceComplete();
    void TryReset();
    void ResetCrafting();
    void SaveData(SaveDataDTO& document) const;
    void LoadSaveData(const SaveDataDTO& document);

    // --- the list of what it can make ---
    bool AreOptionsOpen() const { return _areOptionsOpen; }
    void OpenOptions();
    void CloseOptions();
    void ToggleOptions() { AreOptionsOpen() ? CloseOptions() : OpenOptions(); }

    // --- with a gamepad (CraftingEntryNavigation.cpp): through the list, or through the buttons of what it makes ---
    void InitOptionNavigation();
    void SetOptionHighlight(int index, bool isHighlighted);
    void NavigateOptions(int direction);
    // How far on in the list the next one stands in this direction; 0: none.
    int StepToOption(Engine::Vector2 direction) const;
    void SelectCurrentOption();
    void ClearOptionHighlight();
    bool HasVisibleActions() const;
    bool IsOnlyFinishVisible() const;
    std::vector<Engine::Ref<Engine::CanvasGroup>> GetVisibleActionButtons() const;
    Engine::Ref<Engine::CanvasGroup> GetButtonAtIndex(int index) const;
    int GetColumnItemCount() const;
    void InitActionNavigationIfNeeded();
    void UpdateActionHighlight();
    void ClearCurrentHighlight();
    void NavigateActions(int direction);
    void SelectCurrentAction();
    void ClearActionHighlight();
    void SetEmptyEntryHighlight(bool isHighlighted);

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    static constexpr float SafeAreaCraftMultiplier = 2;

    void Begin(const CraftingData& data);
    void BeginBloodStones(CraftingData data);
    void TellClockFailed();
    void StartCounting();
    Engine::Routine Count();
    Engine::Routine CatchUp(double seconds);
    bool CouldBeFinished();
    void TakeBloodStones();
    void GiveBloodStones();
    // To belt and bag, else onto the shelves; what finds no room stays here.
    void GivePotions();
    void FlashRed();
    void SetHighlight(const Engine::Ref<Engine::Object>& target, bool isHighlighted);

    void Refresh();
    void RefreshIcon();
    void RefreshAmount();
    void RefreshTime();
    void Notify(const Engine::LocalizedString& text);

    int _slot = 0;
    std::vector<Engine::Ref<CraftingOption>> _craftingOptions;
    Engine::Ref<Engine::CanvasGroup> _takeButton, _drinkButton, _finishButton;
    Engine::Ref<Engine::Object> _cancelButton;  // the slot itself
    Engine::Ref<Engine::UiText> _finishButtonCostLabel;
    std::vector<CraftingIcon> _craftingIcons;
    Engine::Ref<Engine::Image> _icon, _bottleBackground, _redFlashImage;
    Engine::Ref<Engine::Image> _unfilled;  // shrinks while the bottle fills
    Engine::Ref<Engine::UiText> _amountLabel, _label;
    Engine::LocalizedString _safeAreaNotificationLocalizedString, _confirmCancelCraftingLocalizedString, _canNotCancelLocalizedString,
        _timeCheckFailedLocalizedString, _maxBloodstonesNotificationLocalizedString, _inventoryFullSentStorageNotificationLocalizedString,
        _inventoryAndStorageFullNotificationLocalizedString, _confirmPayToFinishLocalizedString, _canNotAffordPayToFinishLocalizedString,
        _openShopLocalizedString, _craftingDoneLocalizedString;

    CraftingData _craftingData;
    Engine::RoutineHandle _routine;
    LoadingWindowScope _loadingWindow;
    bool _areOptionsOpen = false, _actionNavInitialized = false;
    int _selectedOptionIndex = 0, _selectedActionIndex = 0;
    std::vector<Engine::Ref<CraftingOption>> _unlockedOptions;

    REFLECTED
};

}
