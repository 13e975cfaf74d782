/*
 * Polls the gameplay actions each frame and turns presses into opened pages, toggled panels and
 * camera zoom. OnStarted looks the actions up once; OnFrame then passes a row of gates, namely the
 * pause after fights, the leaderboard, lessons, input focus, cutscenes and talks, before it
 * reaches the shortcuts. Chat is tried ahead of the focus gate, and cancel and crafting ahead of
 * the rest, because each of them can end the frame or works where the others don't. While a lesson
 * claims the input, RunTutorialShortcut takes the place of the whole list.
 */
#include "game/input/WorldInputController.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/IapShopView.h"
#include "game/input/GameInput.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/SettingsView.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/util/FloatExtensions.h"
#include "game/world/scripting/Cutscene.h"

REFLECT(ControllerSupport::WorldInputController, Engine::Component)
END

namespace ControllerSupport {

using ::Audio::SoundEventReferences;
using ::UI::Tutorials::TutorialBase;
using enum ::UI::Tutorials::TutorialID;

static Engine::Ref<::UIManager> Interface() { return ::UIManager::Current(); }

// A null part counts as hidden, so callers can pass optional parts of the interface without
// testing them first.
template <class T>
static bool IsShown(const Engine::Ref<T>& part) {
    return part && part->Owner().IsActiveInHierarchy();
}

// A null action counts as not pressed, so its shortcut simply stays dead.
static bool WasPressed(const Engine::Shared<Engine::InputAction>& action) { return action && action->WasPressed(); }

// Keys and pads sound like the button that they stand for. Those that point somewhere, too, don't do so on the page that they open.
static bool Clicks(const Engine::Shared<Engine::InputAction>& action) {
    // What follows takes effect at once, so callers put Clicks last in their conditions. Tested
    // earlier, a press that opens nothing would still sound and use up the navigation.
    if (!WasPressed(action)) return false;
    GameInput::Instance->ConsumeNavigation();
    SoundEventReferences::PlaySound("Click");
    return true;
}

void WorldInputController::OnStarted() {
    Component::OnStarted();
    // Found once by map and action name and kept. OnFrame relies on the null tests in WasPressed
    // and before the zoom, not on a check here.
    _zoomAction = GameInput::FindAction("Gameplay/Zoom");
    _interactAction = GameInput::FindAction("Gameplay/Interact");
    _menuAction = GameInput::FindAction("Gameplay/Menu");
    _openLevelUpPopupAction = GameInput::FindAction("Gameplay/Open Level Up Popup");
    _openMapAction = GameInput::FindAction("Gameplay/Open Map");
    _openCharacterAction = GameInput::FindAction("Gameplay/Open Character");
    _openQuestsAction = GameInput::FindAction("Gameplay/Open Quests");
    _openSettingsAction = GameInput::FindAction("Gameplay/Open Settings");
    _openShopAction = GameInput::FindAction("Gameplay/Open Shop");
    _openSkillsAction = GameInput::FindAction("Gameplay/Open Skills");
    _toggleChatAction = GameInput::FindAction("Gameplay/Toggle Chat");
    _toggleCraftingAction = GameInput::FindAction("Gameplay/Toggle Crafting");
    _showBarrelAdAction = GameInput::FindAction("Gameplay/Show Barrel Ad");
}

// True while the HUD or its crafting drawer has the input. Without an interface or a HUD there is
// nothing to hear for.
bool WorldInputController::IsHeard() const {
    const auto interface = Interface();
    if (!interface || !interface->HUD) return false;
    const auto drawer = interface->HUD->CraftingPanel();
    return interface->HUD->HasInput() || (drawer && drawer->HasInput());
}

// Keys are the world's there, too, as beside the drawer. The chat hears Escape itself, and a pad.
static bool IsBesideChat() {
    const auto interface = Interface();
    const auto chat = interface ? interface->ChatView : nullptr;
    return chat && chat->HasInput() && !chat->IsFullscreen() && !GameInput::IsUsingGamepad() && !GameInput::WasCancelled();
}

// The tab is chosen before OpenView, so the page comes up on it. Menu, character, settings, quests
// and skills share this one view and differ in the member function passed. The view isn't fetched
// until the action was pressed.
static void OpenMenuOn(const Engine::Shared<Engine::InputAction>& action, void (::CharacterView::*chooseTab)()) {
    const auto interface = Interface();
    const auto menu = interface && Clicks(action) ? interface->AccessView<::CharacterView>() : nullptr;
    if (!menu) return;
    (menu.Get()->*chooseTab)();
    interface->OpenView(menu);
}

static void OpenLevelUpOn(const Engine::Shared<Engine::InputAction>& action) {
    const auto interface = Interface();
    // Availability is tested before Clicks, so the key is silent while there is no level to take.
    if (interface && interface->HUD->IsLevelUpAvailable() && Clicks(action)) interface->HUD->TryOpenLevelUp();
}

// What stays open while he walks on goes first, one after the other, before the same press opens the settings beside it.
static bool CloseWhatStaysBeside() {
    // True means that the cancel is used up and OnFrame skips its remaining shortcuts. With drawer
    // and chat both open on a keyboard, the first press closes the drawer and the second the chat,
    // if it can be closed.
    const auto interface = Interface();
    const auto drawer = interface->HUD->CraftingPanel();
    const bool isDrawerOpen = drawer && drawer->IsOpen();
    if (isDrawerOpen && GameInput::IsUsingGamepad()) return false;  // it hears the pad itself
    if (isDrawerOpen) drawer->Close();
    else if (interface->ChatView && interface->ChatView->CanBeClosed()) interface->ChatView->Close();
    else return false;
    SoundEventReferences::PlaySound("Back");
    return true;
}

void WorldInputController::OnFrame() {
    if (const auto interface = Interface()) {
        // In lessons and in the brewing drawer it does something else.
        if (interface->InteractButtonKey)
            interface->InteractButtonKey->SetActive(interface->HUD && interface->HUD->HasInput() && TutorialBase::ShowingTutorials.empty());
        // Pushed forward in every frame in which the stage is taken, so the pause counts from the
        // last of them: taken until 10.0 means deaf until 10.7. Unscaled time keeps the pause the
        // same length when the game's own time is slowed. The return below holds back chat and
        // lessons, too.
        if (interface->IsStageTaken()) _hearsAgainAt = Engine::Time::UnscaledNow() + PauseAfterFights;
        if (Engine::Time::UnscaledNow() < _hearsAgainAt || IsShown(interface->Leaderboard)) return;
    }
    // A finger may press all else meanwhile, and so may keys, but for the first lesson, which goes hand by hand.
    const bool hearsOnlyLesson = !TutorialBase::ShowingTutorials.empty() &&
        (GameInput::IsUsingGamepad() || TutorialBase::IsShowingAny({EquipStep1, EquipStep2, EquipStep3, EquipStep4}));
    // True for an empty list as well, but then hearsOnlyLesson is false anyway. One other lesson
    // beside the online steps makes it false.
    const bool isOnlineTutorial = std::all_of(TutorialBase::ShowingTutorials.begin(), TutorialBase::ShowingTutorials.end(),
        [](auto step) { return step == OnlineStep1 || step == OnlineStep2; });
    // Runs ahead of the focus gate, so the chat key also works while the HUD has no input, as when
    // the chat itself holds it. The result is handed on, lest one press toggle the chat twice.
    const bool hasToggledChat = (isOnlineTutorial || !hearsOnlyLesson) && RunChatShortcut();
    // A scene plays to its end: whoever walks up to talk would begin anew. A talk that begins in this frame hears the next one only.
    const bool isHeard = IsHeard();
    if (!isHeard && !IsBesideChat()) return;
    if (::World::Cutscenes::Cutscene::AnyCutsceneRunning() || GameDialogueRunner::IsDialogueScheduledOrRunning()) return;
    if (hearsOnlyLesson) return RunTutorialShortcut(hasToggledChat);
    if (GameInput::WasCancelled() && CloseWhatStaysBeside()) return;
    // The call must stand first: it does the toggling on every device, and its answer matters for
    // pads alone.
    if (RunCraftingShortcut() && GameInput::IsUsingGamepad()) return;  // a pad's buttons work in the drawer; keys don't

    const auto interface = Interface();
    // Beside the chat the other shortcuts go on, but zoom needs the HUD or the drawer to have the
    // input.
    if (_zoomAction && isHeard) ::UI::SettingsView::ZoomCamera(*_zoomAction);
    // No line from here on ends the frame; each tests its own press.
    if (interface->CanInteract() && Clicks(_interactAction)) interface->InteractPressed();
    if (Clicks(_openMapAction)) interface->HUD->TryOpenMap();
    OpenMenuOn(_menuAction, &::CharacterView::OpenInventoryTab);
    OpenMenuOn(_openCharacterAction, &::CharacterView::OpenCharacterTab);
    OpenMenuOn(_openSettingsAction, &::CharacterView::OpenSettingsTab);
    OpenMenuOn(_openQuestsAction, &::CharacterView::OpenQuestsTab);
    OpenMenuOn(_openSkillsAction, &::CharacterView::OpenSkillsTab);
    OpenLevelUpOn(_openLevelUpPopupAction);
    // The shortcut follows its button: hidden on the HUD, it is dead on the keys, too.
    if (IsShown(interface->HUD->IapShopButton()) && Clicks(_openShopAction)) interface->OpenView<::UI::IapShopView>();
    if (IsShown(interface->HUD->BarrelAdButton()) && Clicks(_showBarrelAdAction)) interface->HUD->TryShowBarrelAd();
}

// The first of these steps that is on the screen opens its one shortcut.
void WorldInputController::RunTutorialShortcut(bool hasToggledChat) {
    // The order decides when several lessons show: with EquipStep1 and LevelUpStep1 together, the
    // menu opens and the level up waits. A lesson without a branch here leaves all these shortcuts
    // silent.
    const auto interface = Interface();
    if (TutorialBase::IsShowingAny({EquipStep1, EquipStep2, EquipStep3, EquipStep4}))
        OpenMenuOn(_menuAction, &::CharacterView::OpenInventoryTab);
    else if (TutorialBase::IsShowingAny({CraftingStep1, CraftingStep2, CraftingStep3})) RunCraftingShortcut();
    else if (TutorialBase::IsShowingAny({OnlineStep1, OnlineStep2})) {
        // If OnFrame has toggled the chat already, the same press would close again what it
        // opened.
        if (!hasToggledChat) RunChatShortcut();
    } else if (TutorialBase::IsShowingAny({LevelUpStep1, LevelUpStep2})) OpenLevelUpOn(_openLevelUpPopupAction);
    else if (TutorialBase::IsShowingAny({OpenMapTutorialStep1}) && interface && Clicks(_openMapAction)) interface->HUD->TryOpenMap();
}

bool WorldInputController::RunChatShortcut() {
    const auto interface = Interface();
    if (!WasPressed(_toggleChatAction) || !interface || !IsShown(interface->HUD) || !interface->ChatView) return false;
    const auto crafting = interface->HUD->CraftingPanel();
    // With a pad, an open drawer keeps this button from the chat; the popup that compares items
    // does so on every device.
    if ((crafting && crafting->IsOpen() && GameInput::IsUsingGamepad()) || IsShown(interface->CompareItemPopup)) return false;
    interface->ChatView->Toggle();
    // Read after the toggle, so opening clicks and closing sounds like going back.
    SoundEventReferences::PlaySound(interface->ChatView->IsInUse() ? "Click" : "Back");
    return true;
}

bool WorldInputController::RunCraftingShortcut() {
    const auto interface = Interface();
    const auto panel = interface && interface->HUD ? interface->HUD->CraftingPanel() : nullptr;
    // Leaves before the key is looked at, so in a dungeon the drawer neither opens nor closes from
    // here.
    if (!panel || ::World::Dungeons::DungeonManager::IsInDungeon()) return false;
    if (WasPressed(_toggleCraftingAction) && ::UI::Crafting::CraftingPanel::IsCraftingUnlocked()) {
        // This step needs the drawer open, so the key can't close it.
        const bool mustStayOpen = panel->IsOpen() && TutorialBase::IsShowingAny({CraftingStep2});
        // An open chat blocks opening alone; a drawer that is open beside it can still be closed.
        const bool mustStayClosed = !panel->IsOpen() && interface->ChatView && interface->ChatView->IsInUse();
        if (!mustStayOpen && !mustStayClosed) {
            SoundEventReferences::PlaySound("Page");
            panel->Toggle();
        }
    }
    // Asked after the toggle and also without a press, so the caller learns the state and not
    // whether something changed.
    return panel->IsOpen();
}

}
