#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/View.h"

class PersistentItem;
namespace Character {
enum class CharacterStat;
}
namespace Engine {
class Button;
class CanvasGroup;
class Graphic;
class Image;
class SoundEvent;
class UiText;
}
namespace UI {
class CompareItemPopupEntry;
class CraftingItemSelectionPanel;
class InventoryItem;
}

namespace UI::Bloodstone_Crafting {

// The forge: bloodstones raise an item's blood level, with some luck. They are spent either way, and each failure makes the next try
// a little likelier. Bloodstones can also be had for shards here, and most of them be taken out of an item again.
class BloodstoneCraftingView : public UI::Views::View {
public:
    // Failed upgrades of an item since the game was started.
    static int GetBloodstoneForgeFailureCount(int itemId);
    static void IncrementBloodstoneForgeFailureCount(int itemId);
    static void ResetBloodstoneForgeFailureCount(int itemId);
    // A bonus on the chance, for an hour or inside dungeons.
    static bool IsForgeAdBoostActive();
    static bool IsForgeBoostActive();
    static float GetForgeBoostAmount();

    void OpenSelectItemPanel();
    void CloseSelectItemPanel();
    void ItemSelected(Engine::Shared<PersistentItem> item);
    void DecreaseBloodstones() { ChangeBloodstones(-1); }
    void IncreaseBloodstones() { ChangeBloodstones(1); }
    void Forge();
    void Unbind();
    void TryShowAd();
    void ToggleConversionDropdown();
    // The offers from 1 on.
    void ConvertShardsToBloodstones(int entry);
    void CloseButtonClicked();

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    Engine::Routine ForgeRoutine();
    void UnbindNow();
    void SetIsForging(bool isForging);
    void AfterChange();
    void ChangeBloodstones(int difference);
    void ShowHeader(const std::string& key);
    void ShowCards();
    void ShowInteractables();
    void ShowChance();
    void ShowBoostButton();
    void ShowCounters(::Character::CharacterStat stat);
    void RollLava();
    void OnFrameWithGamepad();

    Engine::Ref<Engine::UiText> _header, _bloodstoneCounter, _shardsCounter;
    Engine::Ref<Engine::Button> _forgeBoostButton;
    Engine::Ref<Engine::UiText> _forgeBoostValueLabel;
    Engine::Ref<Engine::Object> _conversionDropdownRoot;
    std::vector<Engine::Ref<Engine::UiText>> _conversionLabels;  // of the offers' buttons
    Engine::Ref<Engine::Object> _chestOffer;                     // the last of them, once a day
    Engine::Ref<Engine::Object> _forgePanel;
    Engine::Ref<UI::CraftingItemSelectionPanel> _selectItemPanel;
    Engine::Ref<Engine::Object> _inputBlockerDuringForge;
    Engine::Ref<Engine::Object> _selectItemButton, _selectOtherItemButton;  // while nothing lies here, and while something does
    Engine::Ref<Engine::CanvasGroup> _interactionRoot;
    Engine::Ref<Engine::UiText> _successRateLabel, _bloodstoneSelectionLabel;
    Engine::Ref<Engine::Object> _bloodstoneSelectionRoot;
    Engine::Ref<Engine::Button> _forgeButton, _unbindButton;
    Engine::Ref<Engine::Image> _lava, _lavaSurface;  // which rolls where the lava ends
    Engine::Ref<Engine::CanvasGroup> _successRoot, _failureRoot;
    Engine::Ref<Engine::Graphic> _successGlow;
    Engine::Ref<UI::CompareItemPopupEntry> _leftItemEntry, _rightItemEntry;  // as it is, and as it may become
    Engine::Ref<Engine::Object> _rightEmptyRoot, _fullyUpgradedRoot;
    float _lavaAnimationDuration = 1;
    Engine::Asset<Engine::SoundEvent> _lavaSound;

    Engine::Shared<PersistentItem> _selectedItem;
    int _bloodstonesToUse = 0;
    PadCursor _conversionCursor{PadCursor::Column, 1.1f};
    bool _isForging = false, _wasForgeBonusTimerActiveLastFrame = false;
    Engine::RoutineHandle _forgeRoutine;

    REFLECTED
};

}
