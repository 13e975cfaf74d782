#pragma once
#include "engine/object/DateTime.h"
#include "game/core/InputBlocking.h"
#include "game/input/PriorityComponent.h"

#include <vector>

class SaveDataDTO;
namespace Engine {
class InputAction;
class RectTransform;
}
namespace Skills {
enum class SkillID;
}

namespace UI::Crafting {

class CraftingEntry;

// The shelf at the edge of the HUD on which bottles fill. It slides out when the player rests at a shrine, or when he wants it; its edge
// always shows what waits to be taken.
class CraftingPanel : public ControllerSupport::PriorityComponent {
public:
    bool IsOpen() const { return _isOpen; }
    void Open();
    void Close();
    void Toggle() { IsOpen() ? Close() : Open(); }

    // The player has learned it.
    static bool IsCraftingUnlocked();
    int GetUnlockedCraftingSlots() const;
    // For lessons: something is being made or waits to be taken; a slot shows what it can make.
    bool IsCurrentlyCraftingOrCrafted() const;
    bool AreAnyCraftingOptionsOpen() const;
    Engine::Ref<CraftingEntry> GetEntryWithFinishedCrafting() const;
    Engine::Ref<CraftingEntry> GetSelectedEntry() const;
    // A pad moves in the shrine's menu beside it.
    static bool ShrineMenuHasNavigationFocus();
    void UpdateIcon();

    void SaveData(Engine::Shared<::SaveDataDTO> document);
    void LoadSaveData(Engine::Shared<::SaveDataDTO> document);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnLate() override;
    void OnDisabled() override;
    bool ClaimsInput() const override { return _isOpen; }

private:
    void SetEntriesEnabled(bool isEnabled);
    void SlideTo(float x, Engine::Callback<void()> onArrived);
    void OnElapsedTimeDuringPause(Engine::TimeSpan time);
    void OnPlayerSkillLevelChanged(::Skills::SkillID skill);

    // --- with a gamepad (CraftingPanelNavigation.cpp) ---
    void FocusSelectedEntry();
    void NavigateToEntry(int index);
    void RunOptionInput();
    void RunDrawerInput(bool isShrineMenuShown);
    void LeaveOptions();

    int _defaultUnlockedSlots = 1;
    float _openXPosition = 50, _openXOffsetPerSlot = 90, _closedXPosition = 36, _tweenDuration = 1;
    std::vector<Engine::Ref<CraftingEntry>> _craftingEntries;
    Engine::Ref<Engine::Object> _handle;  // nothing to see before he has learned it
    Engine::Ref<Engine::Object> _unfinishedIcon, _finishedIconHp, _finishedIconFp, _finishedIconBloodstone;

    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::Shared<Engine::InputAction> _toggleCraftingAction;
    bool _isOpen = false;
    int _selectedEntryIndex = 0;
    Engine::Ref<CraftingEntry> _entryWithOpenOptions;
    bool _hasFocus = false;                  // since before this frame: a step that brings the pad here doesn't count twice
    bool _skipToggleInputThisFrame = false;  // the press that opened it
    bool _wasPopupBlockingLastFrame = false;
    ::Util::InputBlocking::Scope _blocker;

    REFLECTED
};

}
