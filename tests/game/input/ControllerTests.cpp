// What each press does in each situation: the neighbours write down what they are asked.
#include "engine/dialogue/OptionView.h"
#include "engine/draw/Camera.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "engine/ui/CanvasGroup.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/dialogue/CustomLineView.h"
#include "game/dialogue/CustomOptionsListView.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/BattleInputController.h"
#include "game/input/DialogueInputController.h"
#include "game/input/MapInputController.h"
#include "game/input/UINavigationController.h"
#include "game/input/WorldInputController.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/SettingsView.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/MapNavigation.h"
#include "game/world/scripting/InteractableAction.h"
#include "tests/game/ui/InterfaceTest.h"

using namespace ControllerSupport;
using Engine::Format, Engine::Key, Engine::PadControl;

namespace {
// Presses keys and pad buttons in fights, talks, the map, the world and plain screens, and
// compares what the input controllers then ask of their neighbours. The neighbours are subclasses
// whose overrides add a few words to this one string instead of acting. Each fixture or test
// builds its scene from text, wires the parts, lets frames pass and empties the string, so that
// the noise of setting up isn't counted. After that a press is followed by Take, which hands over
// the words and leaves the string empty for the next step.
std::string heard;
// Calls are joined in the order they came, as in "to 7, to -7", so one comparison checks their
// order and their number as well as their content.
void Hear(const std::string& call) { heard += (heard.empty() ? "" : ", ") + call; }
void HearClick() { Hear("click"); }
// The exchange leaves an empty string behind, so each expectation sees only what was heard since
// the last Take.
std::string Take() { return std::exchange(heard, {}); }
}

// The class body is passed as a macro argument, and its commas would split it; the variadic tail
// puts the pieces together again. The reflection part lets scene text create the class by its
// name, as in "NotedTurns:".
#define NOTED(Name, Base, ...) \
    class Name : public Base { \
    public:                    \
        __VA_ARGS__            \
        REFLECTED              \
    };                         \
    REFLECT(Name, Base)        \
    END

using Battles::UI::BattlePlayerComboAbilityPanel, Battles::UI::BattlePlayerRegularAttackPanel,
    Battles::UI::BattlePlayerRegularConsumablePanel, Battles::UI::BattlePlayerRegularTurnPanel, Battles::UI::BattlePlayerComboTurnPanel,
    Battles::BattleController, Battles::BattleTurnManager;

// Whose turn it is and whether it is a combo are plain fields here, so a test sets up a situation
// without playing up to it.
NOTED(
    NotedTurns, BattleTurnManager, bool IsCombo = false; bool IsPlayers = true;
    Engine::Ref<Character::Character> GetTurnCharacter() const override {
        // Goes through the static Instance, so the fixture must have set it, with its Player and
        // Opponent, before a controller asks whose turn it is.
        return IsPlayers ? Engine::Ref<Character::Character>(BattleController::Instance->Player) : BattleController::Instance->Opponent;
    } bool IsComboTurn() const override { return IsCombo; })
NOTED(
    NotedBattle, BattleController, using BattleController::_battleTurnManager; using BattleController::_battleType;
    void PerformPlayerAttackWithHand(HeldInHand hand, int focus) override {
        Hear(Format("attack {0} {1}", Engine::EnumName(hand), focus));
    } void TakeTurnInActivePvpMatch(const std::vector<std::string>& actions) override { Hear("send " + actions.at(0)); })
NOTED(NotedAbility, BattlePlayerComboAbilityPanel, void ShowDescription() override { Hear("describe " + Owner().Name()); })
NOTED(
    NotedAttack, BattlePlayerRegularAttackPanel, int GetClampedFocusCostForHeldTime(float seconds, bool) const override {
        // Focus grows by 100 a second up to 50: 0.4 seconds give 40, and 2 seconds give 200, cut
        // to 50. Rounding keeps a sum of frame times just under 0.4 from losing a point.
        return std::min(50, static_cast<int>(std::lround(seconds * 100)));
    })
NOTED(
    NotedConsumable, BattlePlayerRegularConsumablePanel,
    void Consume() override { Hear("consume " + Owner().Name()); } void OpenDescription() override { Hear("describe " + Owner().Name()); })
NOTED(
    NotedRegularTurn, BattlePlayerRegularTurnPanel, int Category = 0;
    int CategoryCount() const override { return 3; } void SelectCategory(int index) override {
        // The index is kept as well as noted, because the controller reads it back to know which
        // list is open and which comes next.
        Category = index;
        Hear(Format("category {0}", index));
    } int GetCurrentCategoryIndex()
        const override { return Category; } void PerformAbility(Engine::Ref<BattlePlayerComboAbilityPanel> ability) override {
            Hear("use " + ability->Owner().Name());
        } void SkipTurn() override { Hear("skip"); } void Flee() override { Hear("flee"); })
NOTED(
    NotedComboTurn, BattlePlayerComboTurnPanel, int Queued = 0; int CategoryCount() const override { return 3; } bool HasQueuedAbilities()
        const override { return Queued > 0; } bool HasEnoughQueuedAbilities()
            const override { return Queued > 1; } void RemoveSelectedQueuedAbility()
                override { Hear("unqueue"); } void QueueAbility(Engine::Shared<Skills::Abilities::AbilityData> ability) override {
                    // Notes the cost first and the charge second. The cast presumes a weapon
                    // attack, the one kind of ability these tests queue.
                    Hear(Format("queue {0} {1}", ability->FocusCost,
                        Engine::SharedCast<Skills::Abilities::RegularWeaponAttackAbilityData>(ability)->ChargeFocus));
                } void PerformQueuedAbilities() override { Hear("perform"); })
NOTED(
    NotedBattleView, Battles::UI::BattleView,
    void ShowMenu(bool) override { Hear("menu"); } void TogglePlayerPopup() override { Hear("inspect"); })

class BattleInputTests : public InterfaceTest {
protected:
    // The view stays inactive while its panels, the battle and the players are wired by hand, and
    // is opened only at the end, when the parts it leads to are in place.
    BattleInputTests() {
        StartWorld(1, R"(
  View: {active: false, NotedBattleView: {_inputPriority: 50}}
  Turns: {NotedTurns: }
  Fight: {NotedBattle: }
  Opponent: {DungeonPlayer: }
  Regular: {NotedRegularTurn: }
  Combo: {NotedComboTurn: }
  Bite: {NotedAbility: }
  Howl: {NotedAbility: }
  Hand: {NotedAttack: }
  Potion: {NotedConsumable: }
  Keys: {BattleInputController: }
)",
            "View");
        SettleWorld();
        Turns = Find<NotedTurns>();
        Regular = Find<NotedRegularTurn>();
        Combo = Find<NotedComboTurn>();
        Battle = Find<NotedBattle>();
        View = Find<NotedBattleView>();
        View->_playerRegularTurnPanel = Regular;
        View->_playerComboTurnPanel = Combo;
        // The order matters: Bite is the first ability and Howl the second, which is why the digit
        // 2 or one step to the right reaches Howl.
        for (const char* name : {"Bite", "Howl"}) {
            const auto ability = Find<NotedAbility>(name);
            ability->Ability = std::make_shared<Skills::Abilities::RegularWeaponAttackAbility>();
            Regular->_abilityPanels.push_back(ability);
        }
        const auto hand = Find<NotedAttack>();
        hand->Ability = std::make_shared<Skills::Abilities::RegularWeaponAttackAbility>();
        // Both turns share one hand panel, so the same key strikes in a usual turn and queues in a
        // combo.
        Regular->_rightHandAttackPanel = Combo->_rightHandAttackPanel = hand;
        const auto potion = Find<NotedConsumable>();
        // The only potion sits in the fourth slot, not the first, so a test has to step down from
        // an empty slot to reach it.
        potion->_itemSlotType = ItemSlotType::Consumable4;
        potion->ConsumableType = ConsumableType::HealthPotion;
        Regular->_consumablePanels = {potion};
        Battle->_battleTurnManager = Turns;
        Battle->Player = Services::Instance->Player;
        Battle->Opponent = Find<Character::DungeonPlayer>();
        Battle->SetBattlePhase(Battles::BattlePhase::Decision);
        BattleController::Instance = Battle;
        Services::Instance->UIManager()->OpenView(View);
        Frames(2);
        heard.clear();
    }
    // The frame after letting go gives the controller time to act on the release. Then the turn's
    // choice is forgotten, or the next hold in the same test would be ignored.
    void HoldFor(Key key, double seconds) {
        Hold(key);
        Seconds(seconds);
        Hold(key, 0);
        Frames(1);
        Battle->PlayerHasChosenActionThisTurn = false;
    }

    // Set once in the constructor from the scene; the tests change the fields of these objects to
    // move from one situation to another.
    Engine::Ref<NotedTurns> Turns;
    Engine::Ref<NotedRegularTurn> Regular;
    Engine::Ref<NotedComboTurn> Combo;
    Engine::Ref<NotedBattle> Battle;
    Engine::Ref<NotedBattleView> View;
};

TEST_F(BattleInputTests, APressDoesWhatTheTurnAllows) {
    const auto usual = [] {};
    const auto combo = [this] { Turns->IsCombo = true; };
    const auto queued = [this] {
        Turns->IsCombo = true;
        // Two queued abilities satisfy both questions the panel answers, having any (more than 0)
        // and having enough (more than 1).
        Combo->Queued = 2;
    };
    const auto listed = [this] { Regular->Category = 1; };
    // An empty string means the press must do nothing. X and G trade places in a combo: X performs
    // while nothing is queued, and G performs once enough is.
    const struct {
        const char* Situation;
        std::function<void()> Begin;
        Key Pressed;
        const char* Calls;
    } cases[] = {
        {"a turn", usual, Key::X, "skip"},
        {"a turn", usual, Key::V, "flee"},
        {"a turn", usual, Key::I, "inspect"},
        {"a turn", usual, Key::Escape, "menu"},
        {"a turn", usual, Key::Tab, "category 1"},
        {"a turn", usual, Key::Digit1, ""},
        {"a turn", usual, Key::G, ""},
        {"the list", listed, Key::Digit2, "use Howl"},
        {"the list", listed, Key::Digit3, ""},
        {"the list", listed, Key::K, ""},
        {"the opponent's turn", [this] { Turns->IsPlayers = false; }, Key::X, ""},
        {"a choice is made", [this] { Battle->PlayerHasChosenActionThisTurn = true; }, Key::X, ""},
        {"the blow falls", [this] { Battle->SetBattlePhase(Battles::BattlePhase::Setup); }, Key::Escape, ""},
        {"an empty combo", combo, Key::X, "perform"},
        {"an empty combo", combo, Key::V, "flee"},
        {"an empty combo", combo, Key::G, ""},
        {"a full combo", queued, Key::G, "perform"},
        {"a full combo", queued, Key::X, ""},
        {"a full combo", queued, Key::Backspace, "unqueue"},
    };
    for (const auto& c : cases) {
        // Everything a case may change is put back first, since each Begin sets only what makes
        // its situation different.
        Turns->IsCombo = false;
        Turns->IsPlayers = true;
        Regular->Category = Combo->Queued = 0;
        Battle->PlayerHasChosenActionThisTurn = false;
        Battle->SetBattlePhase(Battles::BattlePhase::Decision);
        c.Begin();
        Press(c.Pressed);
        EXPECT_EQ(Take(), c.Calls) << c.Situation << ", key " << static_cast<int>(c.Pressed);
    }
}

TEST_F(BattleInputTests, TheKeyThatLedHimIntoTheFightChoosesNothing) {
    Battle->SetBattlePhase(Battles::BattlePhase::Setup);
    // The key goes down before he may decide and is still down when he may. Even a whole second in
    // that state must not count as a press.
    Hold(Key::S);
    Frames(2);
    Battle->SetBattlePhase(Battles::BattlePhase::Decision);
    Seconds(1);
    EXPECT_EQ(Take(), "");
    Hold(Key::S, 0);
    Frames(1);
    // After a real release the same key works again, which shows that it was the old press that
    // was ignored and not the key.
    Press(Key::S);
    EXPECT_EQ(Take(), "category 1");
}

TEST_F(BattleInputTests, AHeldAttackIsCharged) {
    // A short hold is a plain blow: the panel would give 10 for 0.1 seconds, but the attack goes
    // out with 0.
    HoldFor(Key::K, 0.1);
    EXPECT_EQ(Take(), "attack Right 0");
    HoldFor(Key::K, 0.4);
    EXPECT_EQ(Take(), "attack Right 40");
    // Against another player the blow is sent as text made of ability, hand and focus, instead of
    // being struck here. The focus is the capped 50.
    Battle->_battleType = Battles::BattleType::PVP;
    HoldFor(Key::K, 2);
    EXPECT_EQ(Take(), "send RegularWeaponAttack:Right:50");
    // The battle is still PVP, yet nothing is sent: in a combo a blow is only queued, the short
    // one with no charge and the long one with 40.
    Turns->IsCombo = true;
    HoldFor(Key::K, 0.1);
    HoldFor(Key::K, 0.4);
    EXPECT_EQ(Take(), "queue 20 0, queue 40 40");
}

// A call comes, or the pad's battery ends: he didn't let go.
TEST_F(BattleInputTests, WhatIsTakenOutOfHisHandsDoesNothing) {
    // Tab opens the abilities and one step right moves from Bite to Howl.
    const auto list = [this] {
        Press(Key::Tab);
        Press(Key::Right);
    };
    const auto potions = [this] {
        // The case before has left the ability list open, so the category goes back to 0 before
        // the potions are opened.
        Regular->Category = 0;
        Press(Key::H);
        Press(Key::Down);
    };
    const struct {
        const char* Held;
        std::function<void()> Begin;
        Key OnKeys;
        PadControl OnPad;
    } cases[] = {
        {"a blow", [] {}, Key::K, PadControl::RightTrigger},
        {"an ability", list, Key::Return, PadControl::A},
        {"a potion", potions, Key::Return, PadControl::A},
    };
    for (const auto& c : cases) {
        c.Begin();
        // Opening a list is itself noted, as "category 1", and has to be dropped before the hold
        // is judged.
        Take();
        Hold(c.OnKeys);
        Frames(5);
        // All controls go up at once without his letting go. A controller that took this for a
        // release would strike, use or drink.
        Engine::Input::ReleaseAll();
        Frames(2);
        EXPECT_EQ(Take(), "") << c.Held << ", a call";
        Hold(c.OnPad);
        Frames(5);
        // The pad disappears while its button is down, which must count as little as the call did.
        Engine::Input::Disconnect(*Engine::Input::CurrentGamepad());
        Frames(2);
        EXPECT_EQ(Take(), "") << c.Held << ", no pad any more";
    }
    // The potion is still selected after both interruptions, and an honest press drinks it. So the
    // silence before didn't come from having nothing chosen.
    Press(Key::Return);
    Frames(1);
    EXPECT_EQ(Take(), "consume Potion");
}

TEST_F(BattleInputTests, HeldLongerAnAbilityTellsAboutItself) {
    Press(Key::Tab);
    Press(Key::Right);
    Take();
    // The same key does two things by time: let go after 0.1 seconds it uses the ability, held for
    // 0.4 it describes it, and the release that follows must not use it as well.
    HoldFor(Key::Return, 0.1);
    EXPECT_EQ(Take(), "use Howl");
    HoldFor(Key::Return, 0.4);
    EXPECT_EQ(Take(), "describe Howl");
}

TEST_F(BattleInputTests, APotionIsChosenThenDrunk) {
    // H begins the choice at the first slot, which is empty here, so confirming it does nothing
    // and leaves the choice open.
    Press(Key::H);
    Press(Key::Return);
    EXPECT_EQ(Take(), "") << "the first slot is empty";
    Press(Key::Down);
    // Reading about the potion doesn't end the choice: the later press of Return still drinks the
    // same one.
    HoldFor(Key::Return, 0.4);
    EXPECT_EQ(Take(), "describe Potion");
    Press(Key::K);
    EXPECT_EQ(Take(), "") << "no blow while choosing";
    Press(Key::Return);
    Frames(1);
    EXPECT_EQ(Take(), "consume Potion");
    // Drinking closes the choice; a slot left selected would keep blocking blows, as it did for K
    // above.
    EXPECT_EQ(BattleInputController::Instance->SelectedConsumableSlot(), ItemSlotType::None);

    Battle->PlayerHasChosenActionThisTurn = false;
    Press(Key::H);
    // The phase leaves the decision while a potion is being chosen. One frame is needed for the
    // controller to notice before the phase comes back.
    Battle->SetBattlePhase(Battles::BattlePhase::Performing);
    Frames(1);
    Battle->SetBattlePhase(Battles::BattlePhase::Decision);
    Press(Key::K);
    // Which blow it is doesn't matter here, only that K is heard again.
    EXPECT_NE(Take(), "") << "a click has ended the turn, and with it the choice";
}

// --- talks ---

NOTED(NotedLine, UI::CustomLineView, void UserRequestedAdvance() override { Hear("on"); })
NOTED(
    NotedAnswer, Engine::OptionView,
    void SetTextId(const char* id) { _textId = id; } void Choose() override { Hear("answer " + Owner().Name()); })

class DialogueInputTests : public InterfaceTest {
protected:
    // Answers start invisible with an alpha of 0, so the controller begins with lines. Mute has a
    // button that can't be pressed, and Bye gets the text id that marks the way out.
    DialogueInputTests() {
        Engine::Localization::AddEntry("en", "Dialogue", "line:leave", "Leave");
        OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children:
      Line: {NotedLine: }
      Answers:
        CustomOptionsListView:
        CanvasGroup: {_alpha: 0}
        children:
          One: {NotedAnswer: , Button: }
          Mute: {NotedAnswer: , Button: {_interactable: false}}
          Two: {NotedAnswer: , Button: }
          Bye: {NotedAnswer: , Button: }
  Input: {DialogueInputController: }
)");
        Find<NotedAnswer>("Bye")->SetTextId("line:leave");
        Frames(1);
        heard.clear();
    }
};

TEST_F(DialogueInputTests, LinesGoOnAndAnswersAreChosen) {
    // Three of the four keys move the line on. The digit 1 picks an answer, and with none visible
    // it does nothing.
    for (const Key key : {Key::Return, Key::F, Key::Space, Key::Digit1}) Press(key);
    EXPECT_EQ(Take(), "on, on, on");
    // Making the answers visible is what turns the same keys from going on to choosing.
    Find<Engine::CanvasGroup>("Answers")->SetAlpha(1);
    // Mute is passed over in stepping and in numbering: down from One lands on Two, the digit 2 is
    // Two, and 4 is nobody since three can be chosen. Up from One wraps round to Bye, and Escape
    // goes straight there.
    const struct {
        std::vector<Key> Keys;
        const char* Calls;
    } cases[] = {
        {{Key::Return}, "answer One"},
        {{Key::Down, Key::Return}, "answer Two"},
        {{Key::Up, Key::Return}, "answer Bye"},
        {{Key::Digit2}, "answer Two"},
        {{Key::Digit4}, ""},
        {{Key::Escape}, "answer Bye"},
    };
    for (const auto& c : cases) {
        // Presenting the options anew puts the selection back on One, so no case depends on where
        // the last one ended.
        DialogueInputController::Instance->OnOptionsPresented();
        for (const Key key : c.Keys) Press(key);
        EXPECT_EQ(Take(), c.Calls) << c.Keys.size();
    }
}

// --- the map ---

NOTED(NotedMap, Map::MapManager, void OnMapClick(float x, float y) override { Hear(Format("click {0} {1}", x, y)); })
NOTED(
    NotedMapNavigation, Map::MapNavigation,
    void PanCamera(float dx, float dy) override {
        // Distances are noted in tenths and rounded, so "pan 8 0" is a move of 0.8 to the right
        // and small errors in frame time don't show.
        Hear(Format("pan {0} {1}", std::lround(dx * 10), std::lround(dy * 10)));
    } void AdjustZoomController(float delta) override { Hear(delta > 0 ? "out" : "in"); } void SmoothPanTo(Engine::Vector3 place)
        override { Hear(Format("to {0}", place.X)); })

TEST_F(InterfaceTest, TheMapMovesUnderKeys) {
    OpenScene(R"(
objects:
  Map: {NotedMap: {_mapNavigation: Fingers, _mapViewCamera: Eye, _fastTravelMapManager: Shrines, _piecesRoot: Paper}}
  Paper:
  Fingers: {NotedMapNavigation: {_mapCamera: Eye}}
  Eye: {Camera: }
  Shrines: {FastTravelMapManager: }
  East: {position: 7 0, SpriteRenderer: }
  West: {position: -7 0, SpriteRenderer: }
  Input: {MapInputController: }
)");
    Frames(2);
    const auto map = Find<NotedMap>();
    map->SetNavigationEnabled(true);
    Frames(1);
    heard.clear();
    // The shrines are handed over directly, East first, which makes East the first stop.
    Find<Map::FastTravelMapManager>()->_showing = {Thing("East"), Thing("West")};
    Press(Key::D);
    EXPECT_EQ(Take(), "pan 8 0");
    // The pan was only noted, not carried out, so the view hasn't moved and the click still falls
    // on the origin.
    Press(Key::Space);
    EXPECT_EQ(Take(), "click 0 0");
    Press(Key::E);
    EXPECT_EQ(Take(), "") << "only travellers go from shrine to shrine";
    map->MapMode = Map::MapMode::FastTravel;
    // With two shrines the steps wrap: E goes East, West and East again, and Q goes back from East
    // to West.
    for (const Key key : {Key::E, Key::E, Key::E, Key::Q}) Press(key);
    EXPECT_EQ(Take(), "to 7, to -7, to 7, to -7");
}

// --- the world's shortcuts ---

NOTED(TopPopup, PriorityComponent, int InputPriority() const override { return 1000; })

NOTED(
    NotedMenu, CharacterView, void Open() override {
        // Unlike the other neighbours this one also does the real work: the menu does open, so a
        // case that opens it has to close it again.
        Hear("menu");
        CharacterView::Open();
    })

class NotedAction : public World::InteractableAction {
public:
    void Invoke() override { Hear("interact"); }
};

class WorldInputTests : public InterfaceTest {
protected:
    // The menu is inactive until a shortcut opens it. The action is added before the world
    // settles, so F has something to interact with from the start.
    WorldInputTests() {
        StartWorld(1, R"(
  HUD: {HUD: }
  Menu: {active: false, NotedMenu: }
  Keys: {WorldInputController: }
)",
            "Menu");
        Interface = Services::Instance->UIManager();
        Interface->HUD = Find<UI::HUD>();
        Interface->AddInteractableAction(Engine::MakeShared<NotedAction>());
        SettleWorld();
        heard.clear();
    }
    Engine::Ref<UIManager> Interface;
};

TEST_F(WorldInputTests, ShortcutsWorkWhileTheWorldIsHeard) {
    using UI::Tutorials::TutorialBase, UI::Tutorials::TutorialID;
    // Created without a phase, so no fight is on until a case begins one.
    const auto fight = Engine::Object::Create("Fight")->Add<BattleController>();
    // A listener with a priority of 1000 takes input away from the world while it is active, so it
    // is switched off until its own case.
    const auto popup = Engine::Object::Create("Popup")->Add<TopPopup>();
    popup->Owner().SetActive(false);
    const auto usual = [] {};
    // The order of rows matters for the lesson: the first row starts it and leaves it on, and the
    // second relies on that before clearing it. End undoes what would disturb the rows after it.
    const struct {
        const char* Situation;
        std::function<void()> Begin;
        Key Pressed;
        const char* Calls;
        std::function<void()> End;
    } cases[] = {
        {"walking", usual, Key::F, "interact", usual},
        {"walking", usual, Key::I, "menu", [this] { Interface->CloseTopView(); }},
        {"a fight", [&] { fight->SetBattlePhase(Battles::BattlePhase::Decision); }, Key::I, "",
            [&] { fight->SetBattlePhase(Battles::BattlePhase::None); }},
        {"a blow after the last one",
            [&] {
                // The controller sees the fight for one frame before it ends. The key then comes
                // one frame after the end, and is still too early to open the menu.
                fight->SetBattlePhase(Battles::BattlePhase::Decision);
                Frames(1);
                fight->SetBattlePhase(Battles::BattlePhase::None);
            },
            Key::I, "", usual},
        {"a lesson on equipment", [] { TutorialBase::ShowingTutorials = {TutorialID::EquipStep1}; }, Key::F, "", usual},
        {"a lesson on equipment", usual, Key::I, "menu",
            [this] {
                Interface->CloseTopView();
                // The list of lessons is static and would outlive this test if it weren't emptied.
                TutorialBase::ShowingTutorials.clear();
            }},
        {"something else listens", [&] { popup->Owner().SetActive(true); }, Key::F, "", [&] { popup->Owner().SetActive(false); }},
    };
    for (const auto& c : cases) {
        c.Begin();
        Frames(1);
        Press(c.Pressed);
        EXPECT_EQ(Take(), c.Calls) << c.Situation << ", key " << static_cast<int>(c.Pressed);
        c.End();
        // A pause long enough for shortcuts to come back after a fight; the notes made while
        // ending the case are then dropped.
        Frames(40);
        heard.clear();
    }
}

TEST_F(WorldInputTests, UpIsNearerAndAHeldKeyZoomsByTime) {
    using UI::SettingsView;
    // Starts at 2 to leave room both ways; a smaller offset is nearer.
    SettingsView::SetCameraZoomOffset(2);
    // The input system owns the mouse from here on. Connect gives back the device in general, so
    // it is cast to the mouse to reach its wheel.
    auto& mouse = static_cast<Engine::Mouse&>(Engine::Input::Connect(std::make_unique<Engine::Mouse>()));
    const auto hold = [this](auto control) {
        Hold(control);
        Seconds(0.5);
        Hold(control, 0);
        Frames(1);
    };
    // A held key moves the zoom by 1 a second: half a second takes 2 to 1.5. The tolerance of 0.05
    // allows for a few frames more or less.
    hold(Key::PageUp);
    EXPECT_NEAR(SettingsView::CameraZoomOffset(), 1.5f, 0.05f);
    // One notch down adds a full 1, from 1.5 to 2.5, however short the frame is. Scaled by time
    // like a held key it would hardly show.
    mouse.Turn({0, -1});
    Frames(2);
    EXPECT_NEAR(SettingsView::CameraZoomOffset(), 2.5f, 0.05f) << "a notch counts whole";
    hold(PadControl::RightY);
    EXPECT_NEAR(SettingsView::CameraZoomOffset(), 2, 0.05f);
}

// --- any screen by direction ---

TEST_F(InterfaceTest, ASelectionMovesToWhatLiesInThatDirection) {
    OpenScene(R"(
objects:
  Canvas:
    Canvas:
    children:
      Frame: {Image: }
      Top: {RectTransform: {_anchoredPosition: 0 200}, Button: }
      Left: {RectTransform: {_anchoredPosition: -200 0}, Button: }
      Middle: {RectTransform: {_anchoredPosition: 0 0}, Button: }
      Grey: {RectTransform: {_anchoredPosition: 100 0}, Button: {_interactable: false}}
      Right: {RectTransform: {_anchoredPosition: 200 10}, Button: }
  Navigation: {UINavigationController: {_selectionIndicator: Canvas/Frame}}
)");
    // The frame is meant for a pad, so one is taken in hand before navigation begins.
    TakeGamepad();
    const auto navigation = UINavigationController::Instance;
    navigation->ActivateNavigation();
    const auto selected = [&] { return navigation->CurrentSelection()->Owner().Name(); };
    navigation->Select(Thing("Middle")->Get<Engine::Selectable>());
    // Grey is nearer than Right but can't be pressed, so it is skipped, and Right is found
    // although it lies 10 higher. A second press finds nothing further and stays. Going left stops
    // at Middle, the nearest, not at Left.
    const struct {
        PadControl Pressed;
        const char* Selected;
    } cases[] = {
        {PadControl::DPadRight, "Right"},
        {PadControl::DPadRight, "Right"},
        {PadControl::DPadLeft, "Middle"},
        {PadControl::DPadUp, "Top"},
        {PadControl::DPadDown, "Middle"},
    };
    for (const auto& c : cases) {
        Press(c.Pressed);
        EXPECT_EQ(selected(), c.Selected);
    }
    EXPECT_TRUE(Thing("Frame")->IsActive());
    // The last step down ended on Middle, so the pad's A must click this button.
    Thing("Middle")->Get<Engine::Button>()->Clicked.Add(Engine::Bind<&HearClick>());
    Take();
    Press(PadControl::A);
    EXPECT_EQ(Take(), "click");
    // A key press means he has left the pad, which hides the frame.
    Press(Key::D);
    EXPECT_FALSE(Thing("Frame")->IsActive()) << "a hand on the keys needs no frame";
}
