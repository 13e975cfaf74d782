/*
 * Runs the crafting drawer: it slides the panel, shows as many slots as the player has unlocked,
 * and passes saving, loading and paused time on to the entries. The entries hold the crafting
 * state, while the panel keeps whether it is open, which slot is selected and where the pad's
 * focus lies. Signals about crafting lead to UpdateIcon, which reads the entries again. Open and
 * Close set the open flag first, then update the input claim, focus and blocking around the slide.
 */
#include "game/economy/CraftingPanel.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiTweens.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/ShrineMenu.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

REFLECT(UI::Crafting::CraftingPanel, ControllerSupport::PriorityComponent)
    FIELD(_defaultUnlockedSlots)
    FIELD(_openXPosition)
    FIELD(_openXOffsetPerSlot)
    FIELD(_closedXPosition)
    FIELD(_tweenDuration)
    FIELD(_craftingEntries)
    FIELD(_handle)
    FIELD(_unfinishedIcon)
    FIELD(_finishedIconHp)
    FIELD(_finishedIconFp)
    FIELD(_finishedIconBloodstone)
    OPERATION(Toggle)
END

namespace UI::Crafting {

using ::Core::SaveManager;
using ControllerSupport::GameInput;
using namespace ::Core::Signals;

// --- what it knows ---

bool CraftingPanel::IsCraftingUnlocked() {
    bool isUnlocked = false;
    const auto saves = SaveManager::Instance;
    return saves && saves->SaveDataDTO && saves->TryGetValue("$craftingUnlocked", isUnlocked) && isUnlocked;
}

// The skill level adds to the default and the number of entries caps the sum. With a default of 1
// and three entries, level 1 gives 2 slots and level 5 gives 3. Without services or a player, only
// the default counts.
int CraftingPanel::GetUnlockedCraftingSlots() const {
    const auto services = ::Services::Instance;
    const int learned = services && services->Player ? services->Player->GetSkillLevel(::Skills::SkillID::Brewer) : 0;
    return std::min(_defaultUnlockedSlots + learned, static_cast<int>(_craftingEntries.size()));
}

bool CraftingPanel::IsCurrentlyCraftingOrCrafted() const {
    return std::ranges::any_of(_craftingEntries, [](const auto& entry) { return entry->GetCraftingType() != CraftingType::None; });
}

bool CraftingPanel::AreAnyCraftingOptionsOpen() const {
    return std::ranges::any_of(_craftingEntries, [](const auto& entry) { return entry->AreOptionsOpen(); });
}

Engine::Ref<CraftingEntry> CraftingPanel::GetEntryWithFinishedCrafting() const {
    // Looks at unlocked slots alone, and the lowest index wins.
    for (int i = 0; i < GetUnlockedCraftingSlots(); ++i)
        if (const auto& entry = _craftingEntries[static_cast<std::size_t>(i)]; entry->IsCraftingFinished()) return entry;
    return nullptr;
}

Engine::Ref<CraftingEntry> CraftingPanel::GetSelectedEntry() const {
    const bool exists = _selectedEntryIndex >= 0 && _selectedEntryIndex < static_cast<int>(_craftingEntries.size());
    return exists ? _craftingEntries[static_cast<std::size_t>(_selectedEntryIndex)] : nullptr;
}

void CraftingPanel::UpdateIcon() {
    // The first finished slot decides the icon. With none, the type stays None, which stands for
    // the unfinished icon here.
    const auto finished = std::ranges::find_if(_craftingEntries, [](const auto& entry) { return entry->IsFinishedAndUnclaimed(); });
    const CraftingType type = finished == _craftingEntries.end() ? CraftingType::None : (*finished)->GetCraftingType();
    for (const auto& [icon, kind] : {std::pair(_unfinishedIcon, CraftingType::None), std::pair(_finishedIconHp, CraftingType::HealthFull),
             std::pair(_finishedIconFp, CraftingType::FocusFull), std::pair(_finishedIconBloodstone, CraftingType::BloodStone)})
        if (icon) icon->SetActive(kind == type);
}

// --- its life ---

void CraftingPanel::OnCreated() {
    PriorityComponent::OnCreated();
    _rectTransform = Get<Engine::RectTransform>();
}

void CraftingPanel::OnStarted() {
    PriorityComponent::OnStarted();
    _toggleCraftingAction = GameInput::FindAction("Gameplay/Toggle Crafting");
    // The panel starts closed, so its slots start inactive.
    SetEntriesEnabled(false);
    if (const auto saves = SaveManager::Instance) {
        saves->AddOnSaveListener(Engine::Bind<&CraftingPanel::SaveData>(this));
        saves->AddOnLoadListener(Engine::Bind<&CraftingPanel::LoadSaveData>(this));
    }
    Signals::Get<::Core::Signals::OnElapsedTimeDuringPause>().AddListener(Engine::Bind<&CraftingPanel::OnElapsedTimeDuringPause>(this));
    Signals::Get<OnCraftingStarted>().AddListener(Engine::Bind<&CraftingPanel::UpdateIcon>(this));
    Signals::Get<OnCraftingFinished>().AddListener(Engine::Bind<&CraftingPanel::UpdateIcon>(this));
    Signals::Get<OnCraftingSlotAvailable>().AddListener(Engine::Bind<&CraftingPanel::UpdateIcon>(this));
    Signals::Get<::Core::Signals::OnPlayerSkillLevelChanged>().AddListener(Engine::Bind<&CraftingPanel::OnPlayerSkillLevelChanged>(this));
    // Sets the first icon, as the listeners above react only to later changes.
    UpdateIcon();
}

void CraftingPanel::OnDisabled() {
    _blocker.Release();  // nobody could shut it now
    PriorityComponent::OnDisabled();
}

void CraftingPanel::SaveData(Engine::Shared<::SaveDataDTO> document) {
    // Goes through locked slots as well, as loading does, so both cover the same entries.
    for (const auto& entry : _craftingEntries) entry->SaveData(*document);
}

void CraftingPanel::LoadSaveData(Engine::Shared<::SaveDataDTO> document) {
    for (const auto& entry : _craftingEntries) entry->LoadSaveData(*document);
    // Must follow the loop, because the icon is worked out from what the entries have just loaded.
    UpdateIcon();
}

void CraftingPanel::OnElapsedTimeDuringPause(Engine::TimeSpan time) {
    for (const auto& entry : _craftingEntries) entry->ApplyElapsedTime(static_cast<float>(time.TotalSeconds()), true);
}

void CraftingPanel::OnPlayerSkillLevelChanged(::Skills::SkillID skill) {
    if (skill == ::Skills::SkillID::Brewer)
        for (std::size_t i = static_cast<std::size_t>(GetUnlockedCraftingSlots()); i < _craftingEntries.size(); ++i)
            _craftingEntries[i]->TryReset();
    Close();
}

// --- sliding out and in ---

void CraftingPanel::SetEntriesEnabled(bool isEnabled) {
    for (int i = 0; i < static_cast<int>(_craftingEntries.size()); ++i)
        _craftingEntries[static_cast<std::size_t>(i)]->Owner().SetActive(isEnabled && i < GetUnlockedCraftingSlots());
}

void CraftingPanel::SlideTo(float x, Engine::Callback<void()> onArrived) {
    // A closing slide left running would switch the entries off at its end, even if the panel had
    // been opened again meanwhile.
    Engine::Tween::KillAll(&Owner());
    Engine::Sequence()
        .Append(Engine::AnchoredMoveTo(*_rectTransform, {x, 0}, _tweenDuration, Engine::Axes::X))
        .AppendCallback(std::move(onArrived))
        .SetLink(&Owner())
        .SetIdentity(&Owner());
}

void CraftingPanel::Open() {
    _isOpen = true;
    // ClaimsInput answers from _isOpen, so the flag is set before the claim is updated.
    UpdateClaim();
    SetEntriesEnabled(true);
    // Each unlocked slot pushes the panel further: with 50 and 90, two slots give 230.
    SlideTo(_openXPosition + _openXOffsetPerSlot * static_cast<float>(GetUnlockedCraftingSlots()), {});
    Signals::Get<OnCraftingPanelOpened>().Dispatch();
    _entryWithOpenOptions = nullptr;
    _selectedEntryIndex = 0;
    _wasPopupBlockingLastFrame = false;
    // Keeps the press that opened the panel from closing it in the same frame; OnLate lifts this.
    _skipToggleInputThisFrame = true;
    if (!GameInput::IsUsingGamepad()) return;
    _blocker.Block();
    // Opening by the toggle action takes the pad away from the shrine's menu. This has to precede
    // the next line, which reads that focus. Opened in another way, the panel leaves the focus
    // where it was.
    if (::Util::ExtensionMethods::InputExtensions::Triggered(_toggleCraftingAction)) ShrineMenu::HasNavigationFocus = false;
    _hasFocus = !ShrineMenuHasNavigationFocus();
    if (_hasFocus) FocusSelectedEntry();
}

void CraftingPanel::Close() {
    // Makes repeated calls harmless, which OnFrame relies on when it calls this in each frame of a
    // dungeon.
    if (!_isOpen) return;
    _isOpen = false;
    UpdateClaim();
    // Marks are removed while the entries are still active and the remembered entry is still
    // known.
    LeaveOptions();
    for (const auto& entry : _craftingEntries) entry->ClearActionHighlight();
    const auto interface = ::UIManager::Current();
    // The pad's focus goes back only to a menu that is on screen.
    if (const auto menu = interface ? interface->ShrineMenu : nullptr; menu && menu->Owner().IsActive())
        ShrineMenu::HasNavigationFocus = true;
    _blocker.Release();
    // The slots stay active until the slide ends, so they remain visible on the way in.
    SlideTo(_closedXPosition, {this, [this] { SetEntriesEnabled(false); }});
    for (const auto& entry : _craftingEntries) entry->CloseOptions();
}

}
