/*
 * Says for the concrete tutorial steps when they start, when they are done and what they react to.
 * Listen attaches handlers when starts is true and detaches the same ones when it is false; most
 * of them lead to the Evaluate methods of TutorialBase. Start conditions are chained, a derived
 * step asking its base before adding its own. What is not learned from a signal is polled, either
 * in OnFrame or by a routine that waits for a condition. The conditions read the live player,
 * interface and save, so they need a running world.
 */
#include "game/title/TutorialSteps.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiEvents.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/input/GameInput.h"
#include "game/items/HeldInHand.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/KnownQuests.h"
#include "game/progression/QuestManager.h"
#include "game/skills/SkillRepository.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/menus/SkillsViewInspector.h"
#include "game/ui/online/ChatView.h"
#include "game/util/InputExtensions.h"
#include "game/world/areas/AreaID.h"
#include "game/world/objects/PremiumChestType.h"

#include <algorithm>

REFLECT(UI::Tutorials::EquipTutorialStep1, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::EquipTutorialStep2, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::EquipTutorialStep3, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::EquipTutorialStep4, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::LevelUpTutorialStep1, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::LevelUpTutorialStep2, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::SkillPointTutorialStep, UI::Tutorials::TutorialBase)
    FIELD(_inspector)
END
REFLECT(UI::Tutorials::LevelUpTutorialStep3, UI::Tutorials::SkillPointTutorialStep)
END
REFLECT(UI::Tutorials::LevelUpTutorialStep4, UI::Tutorials::SkillPointTutorialStep)
END
REFLECT(UI::Tutorials::CraftingTutorialStep1, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::DrawerTutorialStep, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::CraftingTutorialStep2, UI::Tutorials::DrawerTutorialStep)
END
REFLECT(UI::Tutorials::CraftingTutorialStep3, UI::Tutorials::DrawerTutorialStep)
END
REFLECT(UI::Tutorials::CraftingTutorialStep4, UI::Tutorials::DrawerTutorialStep)
END
REFLECT(UI::Tutorials::OnlineTutorialStep1, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::OnlineTutorialStep2, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::OpenMapTutorialStep1, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::PremiumChestTutorialStep1, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::PremiumChestTutorialStep2, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::PremiumChestTutorialStep3, UI::Tutorials::TutorialBase)
END
REFLECT(UI::Tutorials::PremiumChestTutorialStep4, UI::Tutorials::TutorialBase)
END

namespace UI::Tutorials {

using namespace ::Core::Signals;
using ControllerSupport::GameInput;

// --- what the steps ask ---

static Engine::Ref<::Character::Player> Player() { return ::Services::Instance->Player; }
// These helpers look their object up on each call, so a step doesn't hold on to a save or player
// that has been replaced.
static const SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }
static Engine::Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }
static Engine::Ref<::UI::Crafting::CraftingPanel> Drawer() { return Interface()->HUD->CraftingPanel(); }

// Where a quest stands: the lessons come with the story.
struct Gate {
    int Quest, Part;
    bool IsActive() const { return ::QuestSystem::QuestManager::IsQuestPartActive(Quest, Part); }
    bool IsCompleted() const {
        // A quest that can't be found counts as not completed, and its part isn't asked for.
        const auto quests = ::Services::Instance->QuestManager;
        return quests->GetQuest(Quest) && quests->IsQuestPartCompleted(Quest, Part);
    }
};
// The gear lesson hangs on Arming, crafting on Brewing, chat and map on Leaving. The lessons on
// levels and premium chests have no gate.
constexpr Gate Arming{KnownQuests::LightInTheWindow, KnownQuests::Arming}, Brewing{KnownQuests::WhatMends, 1},
    Leaving{KnownQuests::ThreeKnocks, 2};

static bool IsOutsideOfVillage() {
    const auto& areas = Player()->CurrentAreas;
    // The player can be in several areas at once, and being in none counts as outside.
    return std::ranges::find(areas, ::World::AreaID::DuraruruvuVillage) == areas.end();
}
static bool Holds(::HeldInHand hand) { return static_cast<bool>(Player()->GetHandHeld(hand)); }
// Tells whether both hands could be filled, counting hands in use and spare items that fit the
// right one. One item held and one spare give 2, which is enough; a single spare item and empty
// hands give 1, which isn't.
static bool CanFillHands() {
    const auto isSpare = [](const auto& item) {
        return item && item->equippedInSlot == ::ItemSlotType::None && item->CanBeEquippedInSlot(::ItemSlotType::HandHeldRight);
    };
    return std::ranges::count_if(Player()->Inventory, isSpare) + Holds(::HeldInHand::Right) + Holds(::HeldInHand::Left) >= 2;
}

// Adding removes the handler first, so repeated calls don't make it run twice for one talk.
// Without a dialogue runner nothing is attached.
void TutorialStep::HearEndOfTalks(bool starts, const Engine::Handler<>& handler) {
    const auto runner = ::GameDialogueRunner::Current();
    if (!runner) return;
    if (starts) runner->DialogueComplete.AddAfterRemoving(handler);
    else runner->DialogueComplete.Remove(handler);
}

// For steps whose goal is to open something: they hide when it opens, but aren't completed and may
// show again.
void TutorialStep::HideOnce(std::function<bool()> isOpen) { StartRoutine(HideWhen(std::move(isOpen))); }
// The predicate is taken by value because the routine outlives the call that started it; a
// reference would dangle.
Engine::Routine TutorialStep::HideWhen(std::function<bool()> isOpen) {
    co_await Engine::Until(std::move(isOpen));
    // By now the step may have been hidden in another way.
    if (IsShowing()) HideTutorial();
}

// --- gear ---

void EquipTutorialStep::OnFrame() {
    TutorialStep::OnFrame();
    // Items can leave the inventory while the hint is on, and the hint would then ask for what
    // can't be done.
    if (IsShowing() && !CanFillHands()) HideTutorial();
}
void EquipTutorialStep::Listen(bool starts) {
    Signals::Hear<OnPlayerItemEquipped>(starts, Engine::Bind<&EquipTutorialStep::OnItemEquipped>(this));
}
bool EquipTutorialStep::AreStartConditionsMet() const {
    return TutorialStep::AreStartConditionsMet() && Arming.IsActive() && CanFillHands() && !AreCompletionConditionsMet();
}
// IsDone is what differs between the steps. Once the story has passed the gate the step counts as
// completed, even with empty hands.
bool EquipTutorialStep::AreCompletionConditionsMet() const { return Arming.IsCompleted() || IsDone(); }

void EquipTutorialStep1::Listen(bool starts) {
    EquipTutorialStep::Listen(starts);
    // A talk may be what makes the part of the quest active, so the start is tried again when one
    // ends.
    HearEndOfTalks(starts, Engine::Bind<&EquipTutorialStep1::EvaluateStartConditions>(this));
}
bool EquipTutorialStep1::IsDone() const { return Holds(::HeldInHand::Right) && Holds(::HeldInHand::Left); }
bool EquipTutorialStep2::IsDone() const { return Holds(::HeldInHand::Right); }
bool EquipTutorialStep3::IsDone() const { return Holds(::HeldInHand::Left); }
// Follows on from the step for the right hand: until that hand is filled this one doesn't start.
bool EquipTutorialStep3::AreStartConditionsMet() const { return EquipTutorialStep::AreStartConditionsMet() && Holds(::HeldInHand::Right); }
void EquipTutorialStep3::OnItemEquipped(Engine::Shared<::PersistentItem>) {
    // Completing the step destroys it, so this reference is asked before any member is used again.
    // If it lives on, the item may have gone to the right hand, which is what this step waits for
    // to start.
    const Engine::Ref<EquipTutorialStep3> self = this;
    EvaluateCompletionConditions();
    if (self && !IsCompleted()) EvaluateStartConditions();
}

// The routine is handed to the coroutine manager and not started on the step, so it isn't tied to
// the step's own object.
void EquipTutorialStep4::ShowTutorial() {
    TutorialStep::ShowTutorial();
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(EndWithTheMenu());
}
Engine::Routine EquipTutorialStep4::EndWithTheMenu() {
    // Taken before the first wait, as the step may be gone when the routine goes on.
    const Engine::Ref<EquipTutorialStep4> self = this;
    const auto menu = Interface()->AccessView<::CharacterView>();
    // A menu that can't be found counts as closed, and a vanished step ends the wait too.
    co_await Engine::Until([=] { return !self || !menu || !menu->IsOpen(); });
    if (self) CompleteTutorial();
}

// --- levels ---

void LevelUpTutorialStep::Listen(bool starts) {
    Signals::Hear<OnPlayerLevelUpImprovementsChanged>(starts, Engine::Bind<&LevelUpTutorialStep::EvaluateCompletionConditions>(this));
}
bool LevelUpTutorialStep::AreStartConditionsMet() const {
    // Needs a level above 0 and a player outside of the village, who has not yet chosen an
    // improvement.
    return TutorialStep::AreStartConditionsMet() && Player()->Level() > 0 && !AreCompletionConditionsMet() && IsOutsideOfVillage();
}
bool LevelUpTutorialStep::AreCompletionConditionsMet() const {
    // One point in whichever improvement is enough. An entry that stands at 0 doesn't count.
    return std::ranges::any_of(Player()->LevelUpImprovements, [](const auto& improvement) { return improvement.second > 0; });
}
void LevelUpTutorialStep1::Listen(bool starts) {
    LevelUpTutorialStep::Listen(starts);
    // Leaving the village can be the last condition to come true, so each change of area asks
    // again.
    Signals::Hear<OnPlayerAreaChanged>(starts, Engine::Bind<&LevelUpTutorialStep1::EvaluateStartConditions>(this));
}
void LevelUpTutorialStep1::ShowTutorial() {
    LevelUpTutorialStep::ShowTutorial();
    // The popup is looked up once, when the step shows. If there is none, the predicate stays
    // false and the step isn't hidden this way.
    HideOnce([popup = Interface()->LevelUpPopup] { return popup && popup->Owner().IsActiveInHierarchy(); });
}

// What everybody can do from the start was never chosen.
static bool HasSpentSkillPoint() {
    const auto skills = ::Skills::SkillRepository::GetInstance();
    // Spent points include those unlocked by default, so they are compared with that number: with
    // 3 by default, 3 spent is false and 4 is true. Without a repository the first spent point
    // counts.
    return Player()->GetSpentSkillPoints() > (skills ? skills->DefaultUnlockedSkillPoints() : 0);
}

void SkillPointTutorialStep::Listen(bool starts) {
    Signals::Hear<OnPlayerSkillLevelChanged>(starts, Engine::Bind<&SkillPointTutorialStep::OnSkillLevelChanged>(this));
}
bool SkillPointTutorialStep::AreStartConditionsMet() const {
    // At least one point must be free and none spent by choice, so the lesson is meant for the
    // first point alone.
    return TutorialStep::AreStartConditionsMet() && Player()->GetAvailableSkillPoints() > 0 && !HasSpentSkillPoint() &&
        IsOutsideOfVillage();
}
bool SkillPointTutorialStep::AreCompletionConditionsMet() const { return HasSpentSkillPoint(); }
// Ready means visible and with a skill that can be raised now. It hides the third step and lets
// the fourth one start.
bool SkillPointTutorialStep::IsInspectorReady() const {
    return _inspector && _inspector->Owner().IsActiveInHierarchy() && _inspector->CanLevelUp();
}

void LevelUpTutorialStep3::ShowTutorial() {
    SkillPointTutorialStep::ShowTutorial();
    HideOnce([this] { return IsInspectorReady(); });
}

void LevelUpTutorialStep4::Listen(bool starts) {
    SkillPointTutorialStep::Listen(starts);
    // Stopped in both cases: on attaching, so that only one wait runs, and on detaching, so that
    // none is left.
    _wait.Stop();
    if (starts) _wait = StartRoutine(StartWhenReady());
}
void LevelUpTutorialStep4::OnFrame() {
    SkillPointTutorialStep::OnFrame();
    // He looks at what can't be learned now: the step would cover its words.
    if (!IsShowing() || IsInspectorReady()) return;
    // Hidden and not completed, and the wait begins again, so the step returns once the inspector
    // shows a skill that can be raised.
    HideTutorial();
    _wait = StartRoutine(StartWhenReady());
}
bool LevelUpTutorialStep4::AreStartConditionsMet() const { return SkillPointTutorialStep::AreStartConditionsMet() && IsInspectorReady(); }
Engine::Routine LevelUpTutorialStep4::StartWhenReady() {
    co_await Engine::Until([this] { return IsInspectorReady(); });
    // Asks for everything again, because more than the inspector may have changed during the wait.
    EvaluateStartConditions();
}

// --- crafting ---

bool CraftingTutorialStep::AreStartConditionsMet() const {
    return TutorialStep::AreStartConditionsMet() && Brewing.IsActive() && ::UI::Crafting::CraftingPanel::IsCraftingUnlocked() &&
        Player()->IsInSafeArea && !AreCompletionConditionsMet();
}
// Brewing that has begun ends the lesson's goal as well as a completed quest part does.
bool CraftingTutorialStep::AreCompletionConditionsMet() const { return Brewing.IsCompleted() || Drawer()->IsCurrentlyCraftingOrCrafted(); }

void CraftingTutorialStep1::Listen(bool starts) {
    HearEndOfTalks(starts, Engine::Bind<&CraftingTutorialStep1::EvaluateStartConditions>(this));
    Signals::Hear<OnCraftingStarted>(starts, Engine::Bind<&CraftingTutorialStep1::EvaluateCompletionConditions>(this));
}
void CraftingTutorialStep1::ShowTutorial() {
    CraftingTutorialStep::ShowTutorial();
    // Gives way to the second step, which tries to start on the signal that the panel has opened.
    HideOnce([] { return Drawer()->IsOpen(); });
}

void DrawerTutorialStep::OnFrame() {
    CraftingTutorialStep::OnFrame();
    if (!IsShowing()) return;
    // Leaves before any input is read, so a press after the drawer has closed isn't used up here.
    if (!Drawer()->IsOpen()) return OnDrawerShut();
    // Only a press without a gamepad, while the drawer has the input, is handled here. It is
    // consumed before DoAsTold, so that code running later doesn't answer the same press.
    if (GameInput::IsUsingGamepad() || !Drawer()->HasInput() || !GameInput::WasSubmitted()) return;
    ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->SubmitAction());
    DoAsTold();
}
bool DrawerTutorialStep::AreStartConditionsMet() const { return CraftingTutorialStep::AreStartConditionsMet() && Drawer()->IsOpen(); }

void CraftingTutorialStep2::Listen(bool starts) {
    Signals::Hear<OnCraftingPanelOpened>(starts, Engine::Bind<&CraftingTutorialStep2::EvaluateStartConditions>(this));
    Signals::Hear<OnCraftingStarted>(starts, Engine::Bind<&CraftingTutorialStep2::EvaluateCompletionConditions>(this));
}
void CraftingTutorialStep2::ShowTutorial() {
    DrawerTutorialStep::ShowTutorial();
    // The third step starts under the very condition that hides this one, so the two take turns as
    // the options open and close.
    HideOnce([] { return Drawer()->AreAnyCraftingOptionsOpen(); });
}

void CraftingTutorialStep2::DoAsTold() { Drawer()->GetSelectedEntry()->Click(); }

// Does for the player what the hint asks. The navigation among the options is set up before the
// current one is chosen.
void CraftingTutorialStep3::DoAsTold() {
    const auto place = Drawer()->GetSelectedEntry();
    place->InitOptionNavigation();
    place->SelectCurrentOption();
}
void CraftingTutorialStep3::Listen(bool starts) {
    Signals::Hear<OnCraftingOptionsOpened>(starts, Engine::Bind<&CraftingTutorialStep3::EvaluateStartConditions>(this));
    Signals::Hear<OnCraftingStarted>(starts, Engine::Bind<&CraftingTutorialStep3::EvaluateCompletionConditions>(this));
}
bool CraftingTutorialStep3::AreStartConditionsMet() const {
    return DrawerTutorialStep::AreStartConditionsMet() && Drawer()->AreAnyCraftingOptionsOpen();
}

void CraftingTutorialStep4::Listen(bool starts) {
    // The signal that asks the earlier steps whether they are completed is the one that asks this
    // step to start.
    Signals::Hear<OnCraftingStarted>(starts, Engine::Bind<&CraftingTutorialStep4::EvaluateStartConditions>(this));
}
bool CraftingTutorialStep4::AreStartConditionsMet() const {
    return DrawerTutorialStep::AreStartConditionsMet() && Drawer()->IsCurrentlyCraftingOrCrafted();
}
void CraftingTutorialStep4::OnFrame() {
    DrawerTutorialStep::OnFrame();
    // Neither the press that began to brew is meant for this step, nor the one that answers a question above it.
    const bool couldBeHeard = std::exchange(_canBeHeard, IsShowing() && Drawer()->HasInput());
    if (!couldBeHeard || !_canBeHeard || !GameInput::IsUsingGamepad()) return;
    // With nothing selected the press can't also activate a button of the interface.
    Engine::UiEvents::Select(nullptr);
    if (GameInput::WasSubmitted() || GameInput::WasCancelled()) CompleteTutorial();
}

// --- others, and the map ---

void OnlineTutorialStep1::Listen(bool starts) {
    Signals::Hear<OnPlayerAreaChanged>(starts, Engine::Bind<&OnlineTutorialStep1::EvaluateStartConditions>(this));
    Signals::Hear<OnChatViewOpened>(starts, Engine::Bind<&OnlineTutorialStep1::EvaluateCompletionConditions>(this));
}
bool OnlineTutorialStep1::AreStartConditionsMet() const {
    return TutorialStep::AreStartConditionsMet() && Leaving.IsActive() && IsOutsideOfVillage() && !AreCompletionConditionsMet();
}
// The save remembers an opened chat, so the step is over even if that happened before it could
// show.
bool OnlineTutorialStep1::AreCompletionConditionsMet() const { return Save().hasOpenedChatView || Leaving.IsCompleted(); }

void OnlineTutorialStep2::Listen(bool starts) {
    Signals::Hear<OnChatViewOpened>(starts, Engine::Bind<&OnlineTutorialStep2::EvaluateStartConditions>(this));
    Signals::Hear<OnChatViewTabChanged>(starts, Engine::Bind<&OnlineTutorialStep2::EvaluateCompletionConditions>(this));
}
bool OnlineTutorialStep2::AreStartConditionsMet() const {
    // The first step must have shown in this run of the game, as that list isn't saved. The long
    // name is needed because inside a step TutorialID is the method.
    const bool wasFirstShown = std::ranges::find(ShownTutorials, ::UI::Tutorials::TutorialID::OnlineStep1) != ShownTutorials.end();
    return TutorialStep::AreStartConditionsMet() && Leaving.IsActive() && Interface()->ChatView->IsOpen() && IsOutsideOfVillage() &&
        wasFirstShown && !AreCompletionConditionsMet();
}
bool OnlineTutorialStep2::AreCompletionConditionsMet() const {
    // Any tab other than index 0 means that the player has switched, which is what this step waits
    // for.
    return Leaving.IsCompleted() || Interface()->ChatView->GetOpenTabIndex() != 0;
}

void OpenMapTutorialStep1::Listen(bool starts) {
    HearEndOfTalks(starts, Engine::Bind<&OpenMapTutorialStep1::EvaluateStartConditions>(this));
    Signals::Hear<OnMapViewOpened>(starts, Engine::Bind<&OpenMapTutorialStep1::EvaluateCompletionConditions>(this));
    Signals::Hear<OnPlayerAreaChanged>(starts, Engine::Bind<&OpenMapTutorialStep1::FollowPlayer>(this));
}
// No map shows a room, so nobody must be held there until he has opened it.
void OpenMapTutorialStep1::FollowPlayer() {
    // Called on each change of area: it hides the step on entering a place without a map, and
    // tries to show it again on a later change.
    if (!IsShowing()) EvaluateStartConditions();
    else if (Player()->IsInNoMapArea) HideTutorial();
}
bool OpenMapTutorialStep1::AreStartConditionsMet() const {
    return TutorialStep::AreStartConditionsMet() && Leaving.IsActive() && !Player()->IsInNoMapArea && !AreCompletionConditionsMet();
}
bool OpenMapTutorialStep1::AreCompletionConditionsMet() const {
    constexpr const char* FirstVersionWithLesson = "1.4.123";
    const std::string& created = Save().saveFirstCreatedVersion;
    // Characters made before this version, or without a recorded one, count as done: 1.4.122 skips
    // the lesson and 1.4.123 gets it.
    return Save().hasOpenedMapView || Leaving.IsCompleted() || created.empty() ||
        ::Core::SaveManager::CompareVersions(created, FirstVersionWithLesson) < 0;
}

// --- premium chests ---

void PremiumChestTutorialStep::OnFrame() {
    TutorialStep::OnFrame();
    if (!IsShowing()) return;
    // Repeated in each frame while the hint shows, so that the press goes to the hint and not to a
    // selected button.
    if (GameInput::IsUsingGamepad()) Engine::UiEvents::Select(nullptr);
    if (!GameInput::WasSubmitted()) return;
    // One press closes one hint: the next one looks for it in the same frame.
    ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->SubmitAction());
    // Stays last, because it destroys this step.
    CompleteTutorialAndStartNext();
}
// Whoever ended the game in the middle of it begins anew at a later chest. It speaks of a gift, so it waits for one.
bool PremiumChestTutorialStep1::AreStartConditionsMet() const {
    // The offer must be free, and the player must also own at least the price of a rare chest.
    return TutorialStep::AreStartConditionsMet() && Save().hasStartedPremiumChestTutorial &&
        Interface()->PremiumChestPopup->IsOfferFree() &&
        Player()->PremiumCurrency() >= ::UI::PremiumChestPopup::GetCost(::World::PremiumChestType::Rare);
}
void PremiumChestTutorialStep4::OnDisabled() {
    // Read before the base method runs, since that takes the step off the list and IsShowing would
    // then be false.
    const bool wasShowing = IsShowing();
    PremiumChestTutorialStep::OnDisabled();
    // Switching the last hint off while it shows completes the lesson. Quitting or pausing doesn't
    // count as that, so the step isn't marked as completed in the save.
    if (wasShowing && !::Services::IsQuittingOrPaused && ::Services::Instance) CompleteTutorial();
}

}
