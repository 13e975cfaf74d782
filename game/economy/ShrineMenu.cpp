/*
 * Runs the rest at a shrine from the moment the menu is enabled until it has faded away. Opening
 * heals the player, starts the reset of the enemies and fades the menu in; a choice starts its
 * action and then goes through Leave, which fades the menu out and deactivates its object. Both
 * fades share _openAndCloseRoutine, so one replaces the other. The canvas group's BlocksHits
 * doubles as the sign that the menu is ready: choices, cancel and navigation wait for it.
 */
#include "game/economy/ShrineMenu.h"

#include "engine/animate/Animator.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiTweens.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/YarnBridge.h"
#include "game/economy/CraftingPanel.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/progression/KnownQuests.h"
#include "game/progression/QuestManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"
#include "game/world/areas/AreaID.h"
#include "game/world/areas/MaridMonument.h"

REFLECT(UI::ShrineMenu, ControllerSupport::PriorityComponent)
    FIELD(_canvasGroup)
    FIELD(_shrineNotificationLocalizedString)
    FIELD(_fastTravelRoot)
    FIELD(_storageRoot)
    FIELD(_maridsSanctumRoot)
    FIELD(_dungeonRoot)
    FIELD(_maridsSanctumTeleportTarget)
    FIELD(_dungeonTeleportTarget)
    FIELD(_dungeonShrine)
    OPERATION(FastTravel)
    OPERATION(OpenStorage)
    OPERATION(TeleportToMaridsSanctum)
    OPERATION(TeleportToDungeon)
    OPERATION(Leave)
END

namespace UI {

using ::Core::SaveManager;
using ControllerSupport::GameInput;
using QuestSystem::QuestManager;
using ::Util::ExtensionMethods::InputExtensions;

// Opening sets it, and a step to the left into the open drawer clears it.
bool ShrineMenu::HasNavigationFocus = false;

static constexpr float FadeDuration = 0.5f, EnemyResetDuration = 2;

// --- what the player has found ---

bool ShrineMenu::IsMaridLairUnlocked() {
    using KnownQuests::TheHuntingBoard;
    // Either state counts, so the place stays open to him after the quest has ended.
    return QuestManager::IsQuestActive(TheHuntingBoard) || QuestManager::IsQuestCompleted(TheHuntingBoard);
}

bool ShrineMenu::IsDungeonUnlocked() {
    const auto& areas = ::Services::Instance->CurrentPlayer->DiscoveredAreas;
    return std::find(areas.begin(), areas.end(), ::World::AreaID::AbyssalGate) != areas.end();
}

// Decided by where he rests: if the closest unlocked monument is the dungeon's own, the trip would
// lead back to the same spot.
bool ShrineMenu::ShouldShowDungeonButton() const {
    if (!_dungeonTeleportTarget || !IsDungeonUnlocked()) return false;
    const auto place = ::Services::Instance->CurrentPlayer->Owner().Position();
    return ::World::MaridMonument::GetClosestUnlockedMaridMonument({place.X, place.Y}) != _dungeonShrine;
}

void ShrineMenu::UpdateButtons() {
    // With a single unlocked monument there is no other one to travel to.
    _fastTravelRoot->SetActive(SaveManager::Instance->SaveDataDTO->unlockedMaridMonuments->size() > 1);
    _maridsSanctumRoot->SetActive(_maridsSanctumTeleportTarget && IsMaridLairUnlocked());
    _dungeonRoot->SetActive(ShouldShowDungeonButton());
}

// --- rest ---

void ShrineMenu::OnEnabled() {
    PriorityComponent::OnEnabled();
    // Comes before UpdateButtons, because IsMaridLairUnlocked reads the same quest and the buttons
    // should show its state after this step.
    if (QuestManager::IsQuestPartActive(KnownQuests::TheHuntingBoard, 1))
        ::Services::Instance->QuestManager->ProgressQuest(KnownQuests::TheHuntingBoard);
    HasNavigationFocus = true;
    UpdateButtons();
    _openAndCloseRoutine.Stop();
    _openAndCloseRoutine = StartRoutine(Open());
}

void ShrineMenu::OnDisabled() {
    _cursor.Leave();
    PriorityComponent::OnDisabled();
}

// Doesn't ask CanChoose, so it also works while the menu still fades in. He rises at once, and the
// menu fades behind him.
void ShrineMenu::Leave() {
    SetIsResting(false);
    // An Open that still ran would fight Close for the alpha, and at its end make the menu
    // clickable again.
    _openAndCloseRoutine.Stop();
    _openAndCloseRoutine = StartRoutine(Close());
}

void ShrineMenu::SetIsResting(bool isResting) {
    YarnBridge::SetIsRestingAtShrine(isResting);
    // Only when he sits down; rising leaves the direction he looks in alone.
    if (isResting) YarnBridge::LookAtClosestShrine();
    ::Character::Player::Current()->SetAnimatorBool(::Util::AnimatorStrings::Kneel, isResting);
}

void ShrineMenu::Rest() {
    const auto services = ::Services::Instance;
    services->CurrentPlayer->SetHealth(services->Player->MaxHealth());
    SaveManager::Instance->SetValue("$maridRested", true);
    ::Audio::SoundEventReferences::PlaySound("ShrineHeal");
    services->NotificationsManager->AddNotification(_shrineNotificationLocalizedString.Get(), NotificationType::NormalMerriweather);
    // Comes after the health and $maridRested are set, so that the save has both.
    if (SaveManager::AutoSaveEnabled()) SaveManager::Instance->SaveData(true, false);
}

// Rest stands ahead of the fade: whoever leaves while the menu still appears has been healed all
// the same.
Engine::Routine ShrineMenu::Open() {
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksHits(false);
    SetIsResting(true);
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(YarnBridge::ResetEnemiesOverTime(EnemyResetDuration, false));
    Rest();
    co_await Engine::FadeTo(*_canvasGroup, 1, FadeDuration);
    _canvasGroup->SetBlocksHits(true);
}

Engine::Routine ShrineMenu::Close() {
    // Turned off before the fade, not after it, so that CanChoose refuses a second choice during
    // that half second.
    _canvasGroup->SetBlocksHits(false);
    co_await Engine::FadeTo(*_canvasGroup, 0, FadeDuration);
    Owner().SetActive(false);
}

// --- where he can go from here ---

bool ShrineMenu::CanChoose() const { return _canvasGroup->BlocksHits(); }

// The journey runs in the CoroutineManager and not under _openAndCloseRoutine, which Leave stops
// right afterwards.
void ShrineMenu::FastTravel() {
    if (!CanChoose()) return;
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(YarnBridge::FastTravel());
    Leave();
}

void ShrineMenu::OpenStorage() {
    if (!CanChoose()) return;
    YarnBridge::OpenStorage();
    Leave();
}

void ShrineMenu::TeleportToMaridsSanctum() {
    if (!CanChoose()) return;
    const auto player = ::Services::Instance->CurrentPlayer;
    const auto place = player->Owner().Position();
    // Must be stored before TeleportTo, or it would hold the place he arrives at.
    SaveManager::Instance->SaveDataDTO->postionBeforeTeleportToMarid = {place.X, place.Y};
    player->TeleportTo(_maridsSanctumTeleportTarget->Position(), false, ::Character::LookDirection::SouthEast);
    Leave();
}

// Relies on UpdateButtons, which hides this choice when there is no target to read a position
// from.
void ShrineMenu::TeleportToDungeon() {
    if (!CanChoose()) return;
    ::Services::Instance->CurrentPlayer->TeleportTo(_dungeonTeleportTarget->Position(), false, ::Character::LookDirection::None);
    Leave();
}

// --- keys and gamepads ---

void ShrineMenu::Navigate() {
    if (!HasNavigationFocus || !_hadNavigationFocus) return _cursor.Leave();
    // The drawer stands to the left of the first choice.
    const auto drawer = ::UIManager::Current()->HUD->CraftingPanel();
    Engine::Vector2 direction;
    // Asked before the cursor gets to handle the step. A direction of (-0.8, 0.2) goes over to the
    // drawer, while (-0.3, 0.9) stays in the menu. X is read only if a direction was delivered.
    if (_cursor.Index() == 0 && drawer && drawer->IsOpen() && GameInput::Instance->TryGetNavigationDirection(direction) &&
        direction.X < -0.5f) {
        HasNavigationFocus = false;
        return _cursor.Leave();
    }
    const auto choice = _cursor.Navigate<Engine::Object>({_fastTravelRoot, _storageRoot, _maridsSanctumRoot, _dungeonRoot});
    if (!choice) return;
    // Used up before the click, so that the same press isn't answered again by whatever the click
    // opens.
    InputExtensions::Consume(GameInput::Instance->SubmitAction());
    ::Util::ExtensionMethods::InteractableExtensionMethods::Click(choice->Get<Engine::Button>());
}

void ShrineMenu::OnFrame() {
    if (!HasInput() || !CanChoose()) return _cursor.Leave();
    // On a gamepad, cancel counts only while the menu has the focus, since the drawer may have it
    // instead. Without a gamepad the focus doesn't matter.
    if (GameInput::WasCancelled() && (HasNavigationFocus || !GameInput::IsUsingGamepad())) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        ::Audio::SoundEventReferences::PlaySound("Back");  // he is heard when he rises, not once the menu has faded
        return Leave();
    }
    Navigate();
}

// A step that brings the pad back from the drawer doesn't count here, too.
void ShrineMenu::OnLate() {
    PriorityComponent::OnLate();
    // Navigate therefore compares with the frame before. If the focus comes back in frame 10,
    // Navigate still stands aside in that frame, and moves again in frame 11.
    _hadNavigationFocus = HasNavigationFocus;
}

}
