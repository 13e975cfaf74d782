/*
 * Plays the game by itself, frame by frame, for tests that need a whole playthrough. Begin or
 * BeginAt opens the world. Until and Wait then call Step, which runs one frame and hands over to
 * React for whatever came up: popups, talk, lessons, growth. The larger errands, such as GoTo,
 * TalkTo and Hunt, are built from these waits, so interruptions are dealt with inside them. Played
 * time, fight notes and the answers wanted and given are shared between them. A wait that outlasts
 * its limit ends in GiveUp, which reports the situation and throws.
 */
#include "tests/game/PlayerByHimself.h"

#include "engine/dialogue/DialogueView.h"
#include "engine/dialogue/OptionView.h"
#include "engine/object/Loop.h"
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboAbilityPanel.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularAttackPanel.h"
#include "game/battles/BattlePlayerRegularConsumablePanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/Player.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/Settings.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingOption.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/economy/ShrineMenu.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryItem.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/Cutscene.h"
#include "game/world/scripting/InteractableAction.h"

#include <map>

using Battles::AutoBattler, Battles::BattleController;
using Engine::Vector2;

// Fetched anew at each call instead of being kept, and it reads Services::Instance unchecked, so
// it may be used only once that exists.
static Engine::Ref<Character::Player> Self() { return Services::Instance->CurrentPlayer; }
static const SaveDataDTO& Save() { return *Core::SaveManager::Instance->SaveDataDTO; }

PlayerByHimself::PlayerByHimself(Engine::Display display) : WorldTest(display) {
    // The whole of it, with the credits.
    UI::GlobalCanvas::Instance->Owner().Destroy();
    Frames(1);
    Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/GlobalCanvas"));
    // Ordinary fights are left to the auto battler. React presses buttons only in tutorial
    // battles, so without these switches nothing here would choose his actions in the others.
    Settings::AutoBattle.Set(true);
    Util::CustomPrefs::SetBool(AutoBattler::SwitchKey, true);
}

void PlayerByHimself::Begin() {
    Core::SaveManager::Instance->Reset();
    Core::SaveManager::Instance->CurrentSaveSlot = 1;
    Engine::SceneLoader::Load("WorldScene");
    Engine::SceneLoader::FinishAll();
    // Services::Instance may still be null during these frames. React returns early then, which is
    // why stepping is possible this soon.
    Until("the world is open", [] { return Services::Instance && !Services::IsStarting; });
}

// Brings him to the level by handing out XP instead of playing for it. The level is asked again
// after each 100 XP, so he ends at the wanted level or above it, and nothing happens if he is
// there already.
void PlayerByHimself::BeginAt(int level) {
    Begin();
    Until("his first steps are done", &PlayerByHimself::IsFree, 200);
    while (Self()->Level() < level) Self()->SetXP(Self()->XP() + 100);
    for (const auto& [item, slot] :
        {std::pair(100, ItemSlotType::Head), {101, ItemSlotType::Body}, {102, ItemSlotType::Hands}, {103, ItemSlotType::HandHeldRight}})
        Self()->EquipItem(Self()->AddItemToInventory(item, ItemSlotType::None), slot, false);
    // One improvement is spent by hand because Grow, when WaitsToBeShown is set, holds back while
    // none has been spent. After this one it spends the rest during the frames of the next wait.
    Self()->AddLevelUpImprovement(Character::CharacterLevelUpImprovement::MaxHealth);
    Until("he has learned", [] { return Self()->UnspentLevelUpImprovements() <= 0; });
}

// --- time ---

void PlayerByHimself::GiveUp(const std::string& what) {
    // Collects what could be holding him up, one line for each cause that applies, and ends by
    // throwing. Control never comes back to the caller, so code after a call to GiveUp can rely on
    // the awaited thing having happened.
    const auto talks = Services::Instance->DialogueRunner;
    std::string report = "stuck: " + what + "\nat " + std::to_string(Place().X) + " " + std::to_string(Place().Y) + ", level " +
        std::to_string(Self()->Level()) + ", health " + std::to_string(Self()->Health()) + " of " + std::to_string(Self()->MaxHealth());
    if (talks->IsDialogueRunning()) report += "\nsomebody says: " + talks->CurrentLine().Text();
    if (BattleController::IsAnyBattleActive()) report += "\nin a fight";
    if (World::Cutscenes::Cutscene::AnyCutsceneRunning()) report += "\na scene runs";
    if (Util::InputBlocking::ShouldBlockInput()) report += "\nhe may not act";
    for (const auto& action : UIManager::Current()->InteractableActions()) report += "\noffered: " + action->GetLocalizedLabel();
    for (const auto& [id, part] : *Save().activeQuests)
        report += "\nquest " + std::to_string(id) + ", part " + std::to_string(part.QuestPartId);
    PrintFights();
    throw std::runtime_error(report);
}

// The clock moves before the frame runs, and React comes last so that it sees what this frame
// produced. Time is counted in simulated seconds, not real ones, and Patience limits the sum over
// the whole run. Nothing called from React may step frames itself, or it would enter this method
// again.
void PlayerByHimself::Step() {
    Clock.Advance(FrameTime);
    Engine::Loop::RunFrame();
    _played += FrameTime;
    if (_played > Patience) GiveUp("he has played for too long");
    React();
}

// The condition is asked before the first frame, so one that already holds costs no time. The
// limit counts played seconds from the call: begun at 100 with 20 seconds allowed, it gives up
// once 120 is passed.
void PlayerByHimself::Until(const std::string& what, const std::function<bool()>& isSo, double seconds) {
    for (const double end = _played + seconds; !isSo();) {
        if (_played > end) GiveUp(what);
        Step();
    }
}

// Runs whole frames until the time is reached, so it may last up to one frame longer than asked.
// React works during it as in any other step.
void PlayerByHimself::Wait(double seconds) {
    for (const double end = _played + seconds; _played < end;) Step();
}

// Scheduled fights and talks count as not free too. Otherwise the gap between the trigger and the
// start would look like freedom, and a wait for the end would finish before the thing had begun.
bool PlayerByHimself::IsFree() {
    return Services::Instance && !Services::IsStarting && !BattleController::IsAnyBattleActive() &&
        !BattleController::IsAnyBattleScheduled() && !GameDialogueRunner::IsDialogueScheduledOrRunning() &&
        !World::Cutscenes::Cutscene::AnyCutsceneRunning() && !Util::InputBlocking::ShouldBlockInput();
}

// --- what comes up meanwhile ---

void PlayerByHimself::React() {
    // Handles at most one matter per frame, in order of precedence: whatever lies on top and
    // blocks the rest is answered first, and growing and eating wait until nothing else is going
    // on.
    if (!Services::Instance || Services::IsStarting) return;
    // Comes before all the early returns, so that no frame of a fight is missing from its notes,
    // even while a popup is open.
    NoteFight();
    // The interface and the global canvas each have a confirm popup of their own, and either may
    // be missing. Both are answered with yes.
    for (const auto& popup : {UIManager::Current()->ConfirmPopup, UI::GlobalCanvas::Instance->ConfirmPopup()})
        if (popup && popup->IsShown()) return popup->FinishInput(true);
    if (const auto loot = UIManager::Current()->LootBagPopup; loot && loot->Owner().IsActive()) return loot->TakeAll();
    if (const auto chest = UIManager::Current()->PremiumChestPopup; chest && chest->Owner().IsActive()) return chest->Close();
    if (ChooseOne() || Answer()) return;
    if (AutoBattler::IsTutorialBattle()) return FightByHand();
    if (const auto shrine = UIManager::Current()->ShrineMenu; shrine && shrine->Owner().IsActive() && Self()->IsRestingAtShrine())
        return shrine->Leave();
    if (Learn()) return;
    if (IsFree()) Grow(), EatWhenWeak();
}

// Throws the die, and takes the first of three things that are offered.
bool PlayerByHimself::ChooseOne() {
    const auto interface = UIManager::Current();
    const auto isShown = [](const auto& popup) { return popup && popup->Owner().IsActiveInHierarchy(); };
    if (isShown(interface->DiceRollPopup)) return interface->DiceRollPopup->StartRoll(), true;
    // A find takes two frames or more: the first call clicks the item, and a later one, when the
    // comparison is shown, presses its button.
    if (!isShown(interface->DungeonLootPopup)) return false;
    if (!isShown(interface->CompareItemPopup)) {
        interface->DungeonLootPopup->Owner().FindBelow<UI::InventoryItem>()->OnPointerClick({});
        return true;
    }
    for (const auto& button : interface->CompareItemPopup->Owner().FindAllBelow<Engine::Button>())
        if (const std::string& name = button->Owner().Name(); name == "Equip" || name == "Take") return button->Click(), true;
    // Without a fitting button the answer is false, so React goes on to its other cases instead of
    // stopping here.
    return false;
}

bool PlayerByHimself::Answer() {
    const auto talks = Services::Instance->DialogueRunner;
    // The memory of given answers lasts for one talk only. Cleared here, it lets the same options
    // be chosen again the next time he talks to somebody.
    if (!talks || !talks->IsDialogueRunning()) return _given.clear(), false;
    std::vector<Engine::Ref<Engine::OptionView>> options;
    for (const auto& option : Engine::FindAll<Engine::OptionView>())
        if (option->IsInteractable() && option->Owner().IsActiveInHierarchy()) options.push_back(option);
    // With nothing to choose, the line is only moved on, and this counts as handled.
    if (options.empty()) {
        for (const auto& view : talks->Views()) view->UserRequestedAdvance();
        return true;
    }
    LooksAtQuestion();
    const auto isWanted = [this](const auto& option) { return std::ranges::find(_answers, option->TextId()) != _answers.end(); };
    const auto isNew = [this](const auto& option) { return !_given.contains(option->TextId()); };
    // Three choices in turn: a wanted answer not yet given, then anything not yet given, then the
    // last option. With A, B, C on offer and B wanted, he says B first. If the same options come
    // back he says A, then C, and from then on C each time.
    auto chosen = std::ranges::find_if(options, [&](const auto& option) { return isWanted(option) && isNew(option); });
    if (chosen == options.end()) chosen = std::ranges::find_if(options, isNew);
    if (chosen == options.end()) chosen = options.end() - 1;
    _given.insert((*chosen)->TextId());
    (*chosen)->Choose();
    return true;
}

// What a lesson points at he does: that is the only way on.
bool PlayerByHimself::Learn() {
    using UI::Tutorials::TutorialBase;
    using enum UI::Tutorials::TutorialID;
    // Returns true when it did something, which keeps React from growing or eating in that frame.
    // Each call takes one small step, and the lesson still being shown next frame leads to the
    // following one.
    if (BattleController::IsAnyBattleActive()) return false;
    const auto interface = UIManager::Current();
    const auto book = interface->AccessView<CharacterView>();
    if (TutorialBase::IsShowingAny({EquipStep4})) return book->CloseViaViewManager(), true;
    if (TutorialBase::IsShowingAny({EquipStep1, EquipStep2, EquipStep3})) {
        // The book is opened first, then one empty hand is filled per call, the right before the
        // left. When both hold something, the book is closed.
        if (!book->IsOpen()) return book->OpenInventoryTab(), book->OpenViaViewManager(), true;
        for (const ItemSlotType hand : {ItemSlotType::HandHeldRight, ItemSlotType::HandHeldLeft})
            if (!Self()->GetInventoryItemInSlot(hand)) return TakeUp(hand), true;
        return book->CloseViaViewManager(), true;
    }
    if (TutorialBase::IsShowingAny({LevelUpStep1})) return interface->HUD->TryOpenLevelUp(), true;
    if (TutorialBase::IsShowingAny({LevelUpStep2})) {
        // This works even while WaitsToBeShown holds improvements back, because Grow makes an
        // exception for as long as this very step is shown.
        Grow();
        interface->LevelUpPopup->Close();
        return true;
    }
    if (TutorialBase::IsShowingAny({OpenMapTutorialStep1})) return interface->HUD->TryOpenMap(), true;
    if (TutorialBase::IsShowingAny({CraftingStep1, CraftingStep2, CraftingStep3, CraftingStep4})) return Brew(), true;
    if (TutorialBase::IsShowingAny({OnlineStep1}) && !interface->ChatView->IsOpen()) return interface->ChatView->Toggle(), true;
    if (TutorialBase::IsShowingAny({OnlineStep2})) return interface->ChatView->OpenTab(1), true;
    // Whatever he opened for it he closes again.
    if (interface->ChatView && interface->ChatView->IsInUse()) return interface->ChatView->Close(), true;
    if (interface->HUD->CraftingPanel()->IsOpen()) return interface->HUD->CraftingPanel()->Close(), true;
    // Reached only when none of the lessons above acted, so a view that a lesson still needs is
    // not closed under it.
    if (interface->HasOpenView()) return interface->CloseTopView(), true;
    return false;
}

void PlayerByHimself::Brew() {
    using UI::Tutorials::TutorialBase, UI::Tutorials::TutorialID;
    // One step per call, chosen by the state of the drawer: open it, open the options of the
    // selected entry, pick the first option found. The last step of the lesson is completed
    // directly instead.
    const auto drawer = UIManager::Current()->HUD->CraftingPanel();
    const auto place = drawer->GetSelectedEntry();
    if (TutorialBase::IsShowingAny({TutorialID::CraftingStep4})) {
        for (const auto& step : Engine::FindAll<TutorialBase>())
            if (step->TutorialID() == TutorialID::CraftingStep4) step->CompleteTutorial();
    } else if (!drawer->IsOpen()) drawer->Open();
    else if (!place->AreOptionsOpen()) place->Click();
    else place->CraftingOptionSelected(place->Owner().FindBelow<UI::Crafting::CraftingOption>());
}

// The best that he has for this place, if it is better than what he wears there.
void PlayerByHimself::TakeUp(ItemSlotType slot) {
    // Only items worn nowhere are considered, so filling one finger or hand does not strip
    // another. The comparison is strict: with a score of 12 worn and 12 and 15 in the bag he takes
    // the 15, but against the 12 alone he changes nothing. An empty place accepts anything that
    // fits.
    const auto worn = Self()->GetInventoryItemInSlot(slot);
    auto best = worn;
    for (const auto& item : Self()->Inventory)
        if (item && item->equippedInSlot == ItemSlotType::None && item->CanBeEquippedInSlot(slot) &&
            (!best || item->GetItemGearScore() > best->GetItemGearScore()))
            best = item;
    if (best && best != worn) Self()->EquipItem(best, slot, true);
}

// Where a fight teaches: whatever it lets through, by the buttons of the screen.
void PlayerByHimself::FightByHand() {
    const auto fight = BattleController::PVEInstance;
    // Called every frame of the fight, so it must do nothing once an action is chosen or outside
    // the decision phase.
    if (fight->PlayerHasChosenActionThisTurn || fight->BattlePhase() != Battles::BattlePhase::Decision) return;
    // Goes through enter, down and up like a real pointer. False means that the button is missing,
    // hidden or disabled, and lets the caller try the next one.
    const auto press = [](const auto& button) {
        if (!button || !button->Owner().IsActiveInHierarchy() || !button->Interactable()) return false;
        button->OnPointerEnter({});
        button->OnPointerDown({});
        button->OnPointerUp({});
        return true;
    };
    const auto view = BattleController::View();
    // In a combo turn both hands are pressed every frame until enough abilities are queued, and
    // only then are they performed.
    if (const auto combo = view->_playerComboTurnPanel; combo && combo->Owner().IsActiveInHierarchy()) {
        press(combo->_rightHandAttackPanel);
        press(combo->_leftHandAttackPanel);
        if (combo->HasEnoughQueuedAbilities()) combo->PerformQueuedAbilities();
        return;
    }
    const auto regular = view->_playerRegularTurnPanel;
    if (!regular || !regular->Owner().IsActiveInHierarchy()) return;
    // An ordinary turn needs a single action: the right hand, else the left, else the first
    // consumable that can be pressed.
    if (press(regular->_rightHandAttackPanel) || press(regular->_leftHandAttackPanel)) return;
    for (const auto& potion : regular->_consumablePanels)
        if (press(potion)) return;
}

void PlayerByHimself::NoteFight() {
    const auto fight = BattleController::PVEInstance;
    const bool isFighting = fight && fight->IsBattleActive();
    // A new note begins on the first frame of a fight, told by comparing with the state kept from
    // the frame before. IsWon starts as false, so a fight counts as lost until a win is seen while
    // it is still active.
    if (isFighting && !_isFighting) _fights.push_back({"", 0, 0, 0, false});
    if (isFighting) _fights.back().Seconds += FrameTime;
    if (isFighting && fight->Opponent) {
        // Overwritten on each frame, so the note ends up with the last values seen while the fight
        // was active.
        FightNote& note = _fights.back();
        note.Opponent = fight->Opponent->Owner().Name();
        note.Turns = fight->TurnManager()->CurrentRound();
        note.Level = Self()->Level();
        // A whole percentage: 45 of 120 gives 37. The maximum is taken as at least 1 to avoid
        // dividing by zero.
        note.HealthPercent = 100 * Self()->Health() / std::max(1, Self()->MaxHealth());
        note.IsWon = fight->PlayerWon;
    }
    _isFighting = isFighting;
}

void PlayerByHimself::PrintFights() const {
    std::printf("after %.0f minutes:\n", _played / 60);
    for (const FightNote& note : _fights)
        std::printf("%-28s level %2d, %2d rounds in %3.0f s, %3d%% health, %s\n", note.Opponent.c_str(), note.Level, note.Turns,
            note.Seconds, note.HealthPercent, note.IsWon ? "won" : "not won");
    // GiveUp throws right after printing, and an exception that nobody catches would end the
    // program with these lines still in the buffer.
    std::fflush(stdout);
}

// He wears the best of what he found, and chooses health and strength in turn.
void PlayerByHimself::Grow() {
    using enum ItemSlotType;
    // While a hand is still empty no gear is changed here. That leaves the empty hand for the
    // equipment lesson, which Learn works through.
    if (Self()->HasWeaponsEquippedInBothHands())
        for (const ItemSlotType slot :
            {Head, Neck, Body, Back, Hands, Legs, Feet, Finger1, Finger2, Finger3, Finger4, HandHeldRight, HandHeldLeft})
            TakeUp(slot);
    // Must follow the dressing above, since it throws away unworn gear and could otherwise drop
    // something better than what he wears.
    MakeRoom();
    using Improvement = Character::CharacterLevelUpImprovement;
    const bool isShown = UI::Tutorials::TutorialBase::IsShowingAny({UI::Tutorials::TutorialID::LevelUpStep2});
    // With WaitsToBeShown set, the first improvement is saved for the lesson about it. Once one
    // has been spent, the lesson no longer matters here.
    if (WaitsToBeShown && !isShown && Self()->GetSpentLevelUpImprovementsCount() == 0) return;
    // The choice depends on how many are spent in total, so the turns carry on across calls:
    // health at 0, damage at 1, health again at 2.
    while (Self()->UnspentLevelUpImprovements() > 0)
        Self()->AddLevelUpImprovement(
            Self()->GetSpentLevelUpImprovementsCount() % 2 == 0 ? Improvement::MaxHealth : Improvement::MaxDamage);
}

// --- ways ---

Vector2 PlayerByHimself::Place() { return Self()->Owner().Position(); }

namespace {

// The valley's places, 44 x 32 units each, and the roads between them: see content/world/README.md.
struct Cell {
    int X, Y;
    // Gives the order that the map in Gates needs for its keys, and the equality used to match
    // road ends.
    auto operator<=>(const Cell&) const = default;
    Vector2 Middle() const { return {static_cast<float>(X) * 44, static_cast<float>(Y) * 32}; }
    // Rounds to the nearest middle, so a cell reaches 22 units to either side and 16 up and down.
    // The place 50, -20 gives 1.14 and -0.63, and so the cell 1, -1.
    static Cell Of(Vector2 place) { return {static_cast<int>(std::lround(place.X / 44)), static_cast<int>(std::lround(place.Y / 32))}; }
};
// Each road is listed once and can be walked both ways, as Gates tries each pair in both
// directions.
constexpr std::pair<Cell, Cell> roads[] = {{{-2, 1}, {-1, 1}}, {{0, 1}, {1, 1}}, {{1, 1}, {2, 1}}, {{-2, 1}, {-2, 0}}, {{-1, 1}, {-1, 0}},
    {{0, 1}, {0, 0}}, {{2, 1}, {2, 0}}, {{-3, 0}, {-2, 0}}, {{-2, 0}, {-1, 0}}, {{-1, 0}, {0, 0}}, {{0, 0}, {1, 0}}, {{1, 0}, {2, 0}},
    {{-1, 0}, {-1, -1}}, {{0, 0}, {0, -1}}, {{1, 0}, {1, -1}}, {{-1, -1}, {0, -1}}, {{0, -1}, {1, -1}}};

// Where he passes from one place into the next.
std::vector<Vector2> Gates(Cell from, Cell to) {
    // A breadth-first search, so the way found crosses the fewest roads. The map holds the cell
    // from which each one was first reached and also marks it as visited. The start points to
    // itself.
    std::map<Cell, Cell> before{{from, from}};
    std::vector<Cell> open{from};
    // Goes by index because the list grows during the loop, which would invalidate iterators.
    for (std::size_t i = 0; i < open.size() && !before.contains(to); ++i)
        for (const auto& [a, b] : roads)
            for (const auto& [here, there] : {std::pair(a, b), std::pair(b, a)})
                if (here == open[i] && before.try_emplace(there, here).second) open.push_back(there);
    std::vector<Vector2> gates;
    // Follows the way back from the goal and notes the point halfway between neighbouring middles,
    // hence the reversal afterwards. From cell 0, 1 to cell 1, 0 the gates are 0, 16 and then 22,
    // 0. Without a connection, or within one cell, the list stays empty and the caller walks
    // straight to the goal.
    if (before.contains(to))
        for (Cell cell = to; cell != from; cell = before.at(cell)) gates.push_back((cell.Middle() + before.at(cell).Middle()) * 0.5f);
    std::ranges::reverse(gates);
    return gates;
}

// Behind doors: the door that leads there, and the one back.
struct Room {
    // Entrance lies outside the room, in the valley or in another room, as with the cellar, whose
    // door is in the bakery. Exit lies inside.
    Vector2 Middle, Entrance, Exit;
};
constexpr Room rooms[] = {
    {{600, 0}, {-11.6f, 3}, {600, -4}},        // the bakery
    {{640, 0}, {604.2f, 0}, {637.4f, 4.2f}},   // its cellar
    {{680, 0}, {-88, 35.9f}, {680, -6.5f}},    // the den
    {{730, 0}, {48.6f, 4.8f}, {730, -11.5f}},  // the crypt
    {{790, 0}, {91.7f, 1.6f}, {790, -6.5f}},   // Blackwin's hall
};
// Null means outdoors. The middles are at least 40 units apart, so no place can belong to two
// rooms, and a new room must keep that distance.
const Room* RoomOf(Vector2 place) {
    const auto found = std::ranges::find_if(rooms, [&](const Room& room) { return Vector2::Distance(room.Middle, place) < 20; });
    return found == std::end(rooms) ? nullptr : &*found;
}

}

void PlayerByHimself::GoTo(Vector2 goal, float near) {
    // A lost fight carries him away: then he looks for the way anew.
    for (int attempt = 0; attempt < 8; ++attempt) {
        // Both pointers come from the same table, so comparing them tells whether he and the goal
        // are in the same room, or both outdoors.
        if (const Room *here = RoomOf(Place()), *there = RoomOf(goal); here != there) {
            // Out first, unless the next door is in here.
            const bool isNextDoorHere = there && RoomOf(there->Entrance) == here;
            // UseAt calls GoTo for the door, so nested rooms resolve themselves. From the den to
            // the cellar he first leaves the den. The cellar door then lies in the bakery, so the
            // inner call brings him there first. Each door passed uses up one of the eight
            // attempts.
            UseAt(here && !isNextDoorHere ? here->Exit : there->Entrance);
            continue;
        }
        const auto gates = RoomOf(goal) ? std::vector<Vector2>() : Gates(Cell::Of(Place()), Cell::Of(goal));
        const std::size_t lost = _fights.size();
        // Looks only at fights noted since this attempt began, so an earlier defeat does not spoil
        // the new way.
        const auto wasBeaten = [&] {
            return std::any_of(
                _fights.begin() + static_cast<std::ptrdiff_t>(lost), _fights.end(), [](const auto& note) { return !note.IsWon; });
        };
        for (const Vector2 gate : gates) {
            Walk(gate, 2.5f);
            if (wasBeaten()) break;
        }
        if (wasBeaten()) continue;
        Walk(goal, near);
        // Allows half a unit more than Walk aims for, so a slight shift after arriving does not
        // start the whole way again.
        if (Vector2::Distance(Place(), goal) <= near + 0.5f) return;
    }
    GiveUp("the way to " + std::to_string(goal.X) + " " + std::to_string(goal.Y));
}

// Somebody there would be too much for him.
static bool IsTooDangerous(Vector2 from, Vector2 to) {
    for (const auto& npc : Character::NPCManager::Instance->AllNpcs()) {
        const auto enemy = Engine::RefCast<Character::Enemy>(npc);
        // Only active enemies at least five levels above him count. The others he risks meeting.
        if (!enemy || !enemy->Owner().IsActiveInHierarchy() || enemy->Level() < Self()->Level() + 5) continue;
        const Vector2 place = enemy->Owner().Position(), way = to - from;
        // How far along the way the point closest to the enemy lies, from 0 at the start to 1 at
        // the end. From 0, 0 to 10, 0 with an enemy at 6, 3 it is 0.6, and the distance there is
        // 3, inside the 4.5 that count as too near. The 0.01 prevents a division by zero when both
        // ends are the same.
        const float along = std::clamp(Vector2::Dot(place - from, way) / std::max(Vector2::Dot(way, way), 0.01f), 0.0f, 1.0f);
        // Whoever stands in a ring already hurries out of it.
        const float near = Vector2::Distance(place, from + way * along);
        if (near < 4.5f && near < Vector2::Distance(place, from) - 0.1f) return true;
    }
    return false;
}

// Tap by tap, as far as he sees; around what is in his way.
void PlayerByHimself::Walk(Vector2 goal, float near) {
    const std::size_t fights = _fights.size();
    float best = 1e9f;
    for (int failures = 0; Vector2::Distance(Place(), goal) > near;) {
        Until("free to walk", &PlayerByHimself::IsFree, 400);
        // A lost fight ends the walk short of the goal without an error. The caller has to check,
        // as GoTo does.
        if (_fights.size() > fights && !_fights.back().IsWon) return;
        const Vector2 way = goal - Place();
        const float distance = way.Length();
        // Only coming more than half a unit closer than ever before counts as progress and resets
        // the failures. Walking back and forth therefore runs into the limit of 60 and does not go
        // on for ever.
        if (distance < best - 0.5f) best = distance, failures = 0;
        else if (++failures > 60) GiveUp("walking to " + std::to_string(goal.X) + " " + std::to_string(goal.Y));

        const float reach = std::min(distance, 11.0f);
        const auto walk = Self()->StateMachine()->GetState<Character::StateMachine::PlayerMovementState>(true);
        bool goes = false;
        // Straight ahead is tried first, then ever wider turns to alternate sides, in radians. The
        // first tap that is neither dangerous nor refused is taken.
        for (const float angle : {0.0f, 0.5f, -0.5f, 1.0f, -1.0f, 1.6f, -1.6f}) {
            // Repeated failures widen the turns in a cycle of four, by a factor of 1, 1.3, 1.6 and
            // 1.9. At the fifth failure a turn of 0.5 becomes 0.65, so he does not keep trying the
            // same spots.
            const float turned = std::atan2(way.Y, way.X) + angle * (1 + static_cast<float>(failures % 4) * 0.3f);
            const float length = angle == 0 ? reach : reach * 0.6f;
            const Vector2 aim = Place() + Vector2(std::cos(turned), std::sin(turned)) * length;
            if (IsTooDangerous(Place(), aim)) continue;
            // The caller's tolerance applies only when the tap lands on the goal itself. Points on
            // the way need to be reached only within 2 units.
            if ((goes = walk->MoveWithPathing(aim, true, false, angle == 0 && reach == distance ? near : 2.0f))) break;
        }
        // Until he stands again, or is there.
        for (int still = 0; still < 3 && IsFree() && Vector2::Distance(Place(), goal) > near;) {
            // Three frames in a row without movement count as standing. If no tap was accepted,
            // these frames still let time pass, so that whatever blocked him may move off before
            // the next try.
            const Vector2 before = Place();
            Step();
            still = Vector2::Distance(Place(), before) < 0.001f ? still + 1 : 0;
        }
    }
}

void PlayerByHimself::UseAt(Vector2 place, float near) {
    GoTo(place, near);
    const auto interface = UIManager::Current();
    const auto distance = [&](const auto& action) {
        // Actions without a trigger have no position and rank last, so one is used only if nothing
        // else is offered.
        return action->CharacterTrigger() ? Vector2::Distance(action->CharacterTrigger()->Owner().Position(), place) : 1e9f;
    };
    Until("something to do here", [&] { return IsFree() && !interface->InteractableActions().empty(); }, 10);
    const auto& actions = interface->InteractableActions();
    // Takes the action nearest to the given place, not to him, since several may be offered where
    // he stands.
    std::ranges::min_element(actions, {}, distance)->Get()->Invoke();
    Wait(2.6);  // a door takes its time
    Until("done here", &PlayerByHimself::IsFree, 200);
}

// --- people ---

// The nearest of this name.
static Engine::Ref<Character::NPC> Find(const std::string& name) {
    Engine::Ref<Character::NPC> found;
    const auto distance = [](const auto& npc) { return Vector2::Distance(npc->Owner().Position(), Self()->Owner().Position()); };
    for (const auto& npc : Character::NPCManager::Instance->AllNpcs())
        if (npc && npc->Owner().IsActiveInHierarchy() && npc->Owner().Name() == name && (!found || distance(npc) < distance(found)))
            found = npc;
    return found;
}

void PlayerByHimself::TalkTo(const std::string& name, std::vector<std::string> answers) {
    // Text ids of the options he should prefer. They stay in force after this talk, until the next
    // call replaces them.
    _answers = std::move(answers);
    Until(name + " is there", [&] { return static_cast<bool>(Find(name)); }, 20);
    const auto npc = Find(name);
    const auto interface = UIManager::Current();
    const auto find = [&]() -> Engine::Shared<World::InteractableAction> {
        // Several people may stand close together, so an action counts only if its trigger belongs
        // to this very character.
        for (const auto& action : interface->InteractableActions())
            if (action->CharacterTrigger() && action->CharacterTrigger()->Owner().FindAbove<Character::NPC>() == npc) return action;
        return {};
    };
    for (int attempt = 0; attempt < 5 && !find(); ++attempt) {  // some walk on meanwhile
        GoTo(npc->Owner().Position(), 1.2f);
        Wait(0.5);
    }
    Until(name + " talks", [&] { return IsFree() && find(); }, 30);
    find()->Invoke();
    // Gives the talk time to begin. Asked at once, IsFree might still be true and the wait below
    // would end before a word was said.
    Wait(0.2);
    Until("the talk with " + name + " is over", &PlayerByHimself::IsFree, 600);
}

static int DefeatedCount(Character::NpcID kind) {
    // A kind never defeated has no entry, which counts as zero.
    const int* const count = Save().defeatedEnemies->Find(kind);
    return count ? *count : 0;
}

// Where he is known to live, seen or not.
static Engine::Ref<Character::Enemy> FindNearest(Character::NpcID kind) {
    Engine::Ref<Character::Enemy> nearest;
    const auto distance = [](const auto& enemy) { return Vector2::Distance(enemy->Owner().Position(), Self()->Owner().Position()); };
    for (const auto& npc : Character::NPCManager::Instance->AllNpcs()) {
        const auto enemy = Engine::RefCast<Character::Enemy>(npc);
        // Unlike Find, this asks for the spawn state and not whether the enemy is active, so one
        // too far away to be shown can still be hunted.
        if (!enemy || enemy->NpcID() != kind || enemy->EnemySpawnState() != Character::EnemySpawnState::Spawned) continue;
        if (!nearest || distance(enemy) < distance(nearest)) nearest = enemy;
    }
    return nearest;
}

void PlayerByHimself::Fight(const Engine::Ref<Character::Enemy>& enemy) {
    const auto wins = [this] { return std::ranges::count_if(_fights, [](const auto& note) { return note.IsWon; }); };
    GoTo(enemy->Owner().Position(), 0.9f);
    // Counted only after the way there, so fights won on the way are not taken for this one.
    const auto before = wins();
    // Allows up to 40 frames for the fight to start and stops early once he is no longer free. The
    // method returns after a defeat as well, so the caller must check the outcome.
    for (int i = 0; i < 40 && wins() == before && IsFree(); ++i) Step();
    Until("the fight is over", &PlayerByHimself::IsFree, 900);
}

void PlayerByHimself::Hunt(Character::NpcID kind, int count) {
    for (int left = count, attempts = 0; left > 0; ++attempts) {
        // For a count of 3 he gives up when more than 24 attempts have not been enough.
        if (attempts > 8 * count) GiveUp("they are too strong");
        if (Self()->Health() * 2 < Self()->MaxHealth()) Rest();
        Until("somebody to hunt", [&] { return static_cast<bool>(FindNearest(kind)); }, 120);
        const int killed = DefeatedCount(kind);
        Fight(FindNearest(kind));
        // Goes by the saved count, so a lost fight takes off nothing and several kills on one
        // outing all count. The rest can drop below zero, hence the loop's test for more than
        // zero.
        left -= DefeatedCount(kind) - killed;
    }
}

void PlayerByHimself::GrowTo(int level) {
    using enum Character::NpcID;
    static constexpr std::pair<int, Character::NpcID> prey[] = {
        {1, Rat}, {2, Wolf}, {4, Bandit}, {5, LesserGhoul}, {6, Ghoul}, {8, GreaterGhoul}};
    while (Self()->Level() < level) {
        // Finds the first prey meant for a higher level and then steps back one. At level 3 that
        // is first the bandit and so the wolf. Above level 8 the search runs off the end, and the
        // step back gives the last entry.
        auto kind = std::ranges::find_if(prey, [](const auto& entry) { return entry.first > Self()->Level(); });
        if (kind != std::begin(prey)) --kind;
        // With none of them about, the trip to rest lets time pass before Hunt starts its own
        // limited wait.
        if (!FindNearest(kind->second)) Rest();
        Hunt(kind->second);
    }
}

// --- himself ---

void PlayerByHimself::Equip(int itemId, ItemSlotType slot) {
    // An item he does not have is passed over silently, so a test that depends on it must make
    // sure that he owns it.
    if (const auto item = Self()->GetItemInInventory(itemId)) Self()->EquipItem(item, slot, false);
    Wait(0.4);
}

static constexpr int Loaf = 34;

static int Loaves() {
    int count = 0;
    for (const auto& item : Self()->Inventory)
        if (item && item->ItemID == Loaf) count += item->StackCount;
    return count;
}

// What he won't wear he leaves behind.
void PlayerByHimself::MakeRoom() {
    while (Self()->GetFreeInventorySlotsCount() < 5) {
        // Takes the first unworn piece of gear, not the worst. Things without a gear score,
        // whatever they are, stay with him, so fewer than five free places may remain.
        const auto unworn = std::ranges::find_if(Self()->Inventory,
            [](const auto& item) { return item && item->equippedInSlot == ItemSlotType::None && item->GetItemGearScore() > 0; });
        if (unworn == Self()->Inventory.end()) return;
        // Passes a copy of the pointer, because the original sits in the very inventory that the
        // call changes.
        Self()->RemoveItemFromInventory(Engine::Shared(*unworn));
    }
}

void PlayerByHimself::EatWhenWeak() {
    // Eats below 60 percent of his health: at 59 of 100 he does, at 60 he does not. More than
    // three loaves are needed, so at least three remain for later.
    if (Self()->Health() * 10 < Self()->MaxHealth() * 6 && Loaves() > 3 && !Self()->IsConsuming())
        Self()->ConsumeItem(Self()->GetItemInInventory(Loaf));
}

void PlayerByHimself::Rest() {
    // Uses what is offered at this spot and then stocks up on loaves. The loop counts talks and
    // not loaves received, so with 3 in the bag he asks twice at most, and it ends even if a talk
    // brings nothing.
    GoTo({7.6f, -4.4f}, 1.2f);
    UseAt({7.6f, -3.4f});
    // Milena's bread mends, and is cheap.
    for (int i = Loaves(); i < 5 && Self()->PrimaryCurrency() >= 2; ++i) TalkTo("Milena", {"milena-19"});
    Self()->AutoEquipConsumables();
}
