/*
 * Runs the view of the dungeon portal, where the player sets the difficulty, sees the bonus it
 * earns and the figures of the last run, and enters. An entry for a setting writes its level
 * straight into the save data and then calls OnLevelChangedCallback. The view ties that callback
 * to its own UpdateState, which asks DungeonManager for the new bonus and lights the matching
 * reward entry. Each frame turns the pictures first and then handles input, if the view has it.
 */
#include "game/dungeons/DungeonPortalView.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/util/FloatExtensions.h"
#include "game/util/InputExtensions.h"

#include <algorithm>

REFLECT(UI::Dungeon::DungeonPortalModifierEntry, Engine::Component)
    FIELD(_header)
    FIELD(_valueLabel)
    FIELD(_minusButton)
    FIELD(_plusButton)
    FIELD(_dungeonModifier)
    OPERATION(Increase)
    OPERATION(Decrease)
END
REFLECT(UI::Dungeon::DungeonPortalRewardBonusEntry, Engine::Component)
    FIELD(_indicatorDisabled)
    FIELD(_indicatorEnabled)
    FIELD(_essenceIcon)
    FIELD(_essenceGrayscaleEffect)
    FIELD(_label)
END
REFLECT(UI::Dungeon::DungeonPortalView, UI::Views::View)
    FIELD(_modifierEntries)
    FIELD(_scrollRect)
    FIELD(_portalTransform)
    FIELD(_lightningTransform)
    FIELD(_portalRotationSpeed)
    FIELD(_lightningRotationSpeed)
    FIELD(_rewardBonusEntries)
    FIELD(_lastDecentDepthLabel)
    FIELD(_lastDescentKillsLabel)
    OPERATION(TryEnter)
    OPERATION(OpenLeaderboard)
END

namespace UI::Dungeon {

using ::ControllerSupport::GameInput;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
namespace Modifiers = ::World::Dungeons::DungeonModifierExtensions;

// Hands out a reference, so that ChangeLevel alters the save data itself and not a copy. The save
// manager and its data must exist before the view is used.
static DungeonSaveData& Saved() { return *::Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData; }

// --- a setting ---

void DungeonPortalModifierEntry::OnEnabled() {
    Component::OnEnabled();
    _header->SetText(Modifiers::GetLocalizedName(_dungeonModifier));
    UpdateState();
}

void DungeonPortalModifierEntry::UpdateState() {
    const int level = Saved().DungeonModifiers->Get(_dungeonModifier);
    _valueLabel->SetText(Modifiers::GetValueText(_dungeonModifier, level));
    _plusButton->SetInteractable(level < Modifiers::GetMaxLevel(_dungeonModifier));
}

void DungeonPortalModifierEntry::ChangeLevel(int step) {
    int& level = (*Saved().DungeonModifiers)[_dungeonModifier];
    // Clamping keeps the level in range whatever the buttons look like: 3 + 1 stays 3 and 0 - 1
    // stays 0.
    level = std::clamp(level + step, 0, Modifiers::GetMaxLevel(_dungeonModifier));
    UpdateState();
    // Comes after the level is stored, since the view then asks the manager for the bonus that
    // follows from the settings.
    OnLevelChangedCallback();
}

// --- what it earns ---

void DungeonPortalRewardBonusEntry::Setup(bool isActive, float value) {
    _indicatorDisabled->SetActive(!isActive);
    _indicatorEnabled->SetActive(isActive);
    _essenceIcon->SetAlpha(isActive ? 1 : 0.5f);
    _essenceGrayscaleEffect->SetEnabled(!isActive);
    const char* const dark = "5c5c5c";
    // The share is shown in whole percent, 0.15 as 15. The text takes two colours, and an inactive
    // entry uses the same dark grey for both.
    _label->SetText(LocalizationHelper::GetLocalizedString(
        "DungeonPortal/RewardBonusEntryLabel", RoundToInt(value * 100), isActive ? "ffffff" : dark, isActive ? "c1a497" : dark));
}

// --- the gate ---

void DungeonPortalView::UpdateState() {
    // These must be exactly the values the manager returns, as they are compared with == below.
    // Just the stage reached lights up: at 0.15 the second entry is active, and the first and
    // third are not.
    static constexpr float Bonuses[] = {0.05f, 0.15f, 0.25f};
    const auto manager = ::World::Dungeons::DungeonManager::Instance;
    const float reached = manager ? manager->GetRewardBonusFromModifiers() : 0;
    // Stops at the shorter of the two lists, so the layout may have fewer or more entries than
    // there are stages.
    for (std::size_t stage = 0; stage < std::min(std::size(Bonuses), _rewardBonusEntries.size()); ++stage)
        _rewardBonusEntries[stage]->Setup(reached == Bonuses[stage], Bonuses[stage]);
    _lastDecentDepthLabel->SetText(std::to_string(Saved().LastRunDepth));
    _lastDescentKillsLabel->SetText(std::to_string(Saved().LastRunKills));
}

void DungeonPortalView::OnStarted() {
    View::OnStarted();
    // Without this link a changed level would still be stored, but the bonus entries would go on
    // showing the old state.
    for (const auto& entry : _modifierEntries) entry->OnLevelChangedCallback = {this, &DungeonPortalView::UpdateState};
}

void DungeonPortalView::OnEnabled() {
    View::OnEnabled();
    if (const auto map = GameInput::FindMap("Dungeon Portal")) map->Enable();
    UpdateState();
}

void DungeonPortalView::OnDisabled() {
    if (const auto map = GameInput::FindMap("Dungeon Portal")) map->Disable();
    _cursor.Leave();
    View::OnDisabled();
}

void DungeonPortalView::TryEnter() {
    static constexpr double SecondsBetweenRuns = 5;
    const double now = Engine::Time::UnscaledNow();
    // Drops repeated tries: one after 3 seconds does nothing, one after 5 goes through. Unscaled
    // time keeps the wait the same when the game is slowed or paused.
    if (now - _enterDungeonTime < SecondsBetweenRuns) return;
    ::World::Dungeons::DungeonManager::Instance->EnterDungeon();
    // Noted after EnterDungeon returns, so a call that throws does not start the wait.
    _enterDungeonTime = now;
}

void DungeonPortalView::OpenLeaderboard() {
    if (const auto board = ::Services::Instance->UIManager()->Leaderboard) board->OpenTab(LeaderboardType::Dungeon);
}

// --- keys and pads ---

void DungeonPortalView::HandleControllerInput() {
    // The result is not used: confirming here starts a run, whichever setting is selected.
    _cursor.Navigate(_modifierEntries, _scrollRect);
    if (!GameInput::IsUsingGamepad()) return;
    const auto entry = _cursor.Selected() ? _cursor.Selected()->Get<DungeonPortalModifierEntry>() : nullptr;
    // Sideways changes the selected setting, and only beyond half the way: 0.6 raises it, 0.4 does
    // nothing. The entry is tested first, so no direction is asked for when nothing is selected.
    if (Engine::Vector2 direction; entry && GameInput::Instance->TryGetNavigationDirection(direction) && std::abs(direction.X) > 0.5f) {
        if (direction.X > 0) entry->Increase();
        else entry->Decrease();
    }
    // Entering goes before the leaderboard if both are pressed in the same frame.
    if (GameInput::WasSubmitted()) TryEnter();
    else if (::Util::ExtensionMethods::InputExtensions::Triggered(GameInput::FindAction("Dungeon Portal/Open Leaderboard")))
        OpenLeaderboard();
}

void DungeonPortalView::OnFrame() {
    const auto turn = [](const Engine::Ref<Engine::Object>& picture, float speed) {
        // Scaling by the frame time makes the speed count per second, whatever the frame rate.
        if (picture) picture->SetLocalRotation(picture->LocalRotation() * Engine::Quaternion::AboutZ(speed * Engine::Time::Delta()));
    };
    turn(_portalTransform, _portalRotationSpeed);
    turn(_lightningTransform, _lightningRotationSpeed);
    // Comes after the turning, so the pictures keep moving while the view has no input.
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled()) CloseViaViewManager();
    else HandleControllerInput();
}

}
