// What the player can do in a fight, by the panels of the real screen.
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectTransform.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleAbilitySortingPopup.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleTurnIndicator.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/CharacterBar.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"
#include "game/world/characters/Enemy.h"
#include "tests/game/ui/InterfaceTest.h"

#include <algorithm>

using Battles::BattleController, Battles::BattlePhase;
using Battles::UI::BattlePlayerComboTurnPanel, Battles::UI::BattlePlayerRegularTurnPanel;
using Character::CharacterStat;

// Starts a world with the interface and a fight against a wolf, then lets the tests wait for the
// player's decision and act on it by panel calls, keys, pad or touch. WaitFor is the gate: it runs
// frames, skipping regular turns where need be, until the wanted panel can be used. What came of
// an act is read from the controller, the turn number and the player's stats, often after some
// frames, because a turn is played over many of them. The second fixture lets a duel break into a
// lesson and compares what the player may do in either.
class BattlePanelTests : public InterfaceTest {
protected:
    BattlePanelTests() {
        // The wolf has to outlive the turns a test waits through, for a fight that is over brings
        // no further decision.
        StartWorldWithInterface(R"(
  Fights: {template: templates/Fights}
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose: {active: false}
  Wolf: {position: 1 1, Body: {_gravityScale: 0}, Enemy: {_name: Wolf, _npcID: Wolf, _characterStats: {_maxHealth: 3000}}}
)");
        SettleWorld();
        Seconds(2);
        // The controller comes with the Fights template, so it can be fetched only once the world
        // has started. The same object serves a second fight later.
        Fight = BattleController::PVEInstance;
        Player = Services::Instance->Player;
        Fight->StartEnemyFight(Find<Character::Enemy>("Wolf"));
    }
    // Until the panel lies open for his choice.
    template <class Panel>
    Engine::Ref<Panel> WaitFor() {
        // Gives up after 7200 passes of one frame each, so a fight that hangs ends in an error and
        // not in an endless test.
        for (int frame = 0; frame < 60 * 120; ++frame) {
            // The phase alone doesn't tell whose decision it is, so the turn's character is
            // compared too. The panel is asked at once whether it is open, so it must be found
            // even while closed.
            if (const auto panel = Find<Panel>(); Fight->BattlePhase() == BattlePhase::Decision && panel->IsOpen() &&
                !Fight->PlayerHasChosenActionThisTurn && Fight->TurnManager()->GetTurnCharacter() == Player) {
                // Nothing is checked again after these two seconds: the callers rely on the turn
                // still waiting for him.
                Seconds(2);
                return panel;
            }
            // Whoever waits for the combo panel gets there by this: each regular turn that opens
            // on the way is given up, until a combo turn comes.
            if (const auto other = Find<BattlePlayerRegularTurnPanel>(); other->IsOpen()) other->SkipTurn();
            Frames(1);
        }
        // Throwing spares the callers a check: what WaitFor returns was open in his turn.
        throw Engine::Error("his turn never came");
    }

    Engine::Ref<BattleController> Fight;
    Engine::Ref<Character::Player> Player;
};

TEST_F(BattlePanelTests, ATurnIsOneActionHoweverOftenHeTaps) {
    const auto panel = WaitFor<BattlePlayerRegularTurnPanel>();
    const int health = Fight->Opponent->Health();
    panel->SelectCategory(1);
    EXPECT_EQ(panel->GetCurrentCategoryIndex(), 1);
    panel->SelectCategory(0);
    EXPECT_EQ(panel->GetCurrentCategoryIndex(), 0);
    // Down and up with no frame between them make a plain tap, without time for a charge.
    panel->_rightHandAttackPanel->OnPointerDown({});
    panel->_rightHandAttackPanel->OnPointerUp({});
    EXPECT_TRUE(Fight->PlayerHasChosenActionThisTurn);
    // Read after the tap and before the skip. As his action is already chosen, SkipTurn must
    // change nothing, and the number has to be the same right after it.
    const int turn = Fight->TurnManager()->CurrentTurn;
    panel->SkipTurn();
    EXPECT_EQ(Fight->TurnManager()->CurrentTurn, turn);
    Seconds(4);
    // Equal health passes as well, so a blow that does no damage doesn't fail the test.
    EXPECT_LE(Fight->Opponent->Health(), health);
}

TEST_F(BattlePanelTests, TheMarkOfTheRoundStaysAtItWhenTheChatOpensOnItsWay) {
    WaitFor<BattlePlayerRegularTurnPanel>();
    const auto rounds = Find<Battles::UI::BattleTurnIndicator>();
    rounds->UpdateIndicator(2, false);
    // Long enough for the mark to set out, short enough that it is still moving when the signal
    // comes.
    Seconds(0.5);
    // Looks the child up and reads its position at each call, so the same name gives the new place
    // after the layout has moved.
    const auto place = [&](const char* name) { return rounds->Owner().ChildByName(name)->Position(); };
    const auto before = place("Second");
    Core::Signals::Signals::Get<Core::Signals::OnChatViewportSpaceChanged>().Dispatch(0.3f);
    Seconds(1);
    // Without this the next check would prove little: had the signal moved nothing, the mark would
    // reach its old goal and pass.
    EXPECT_NE(place("Second"), before);
    EXPECT_EQ(place("Now"), place("Second"));
}

namespace {
// Its sign can't be drawn once it has cost a turn.
class BrokenStun : public Battles::StatusEffects::StunnedStatusEffect {
public:
    using StunnedStatusEffect::StunnedStatusEffect;
    // The text is empty until the stun has triggered, so adding the effect goes well and the error
    // comes later, in the middle of the fight.
    std::string StatusEffectIconText() const override {
        if (HasTriggered()) throw Engine::InvalidOperationError("a broken sign");
        return "";
    }
};
}

TEST_F(BattlePanelTests, KeysStrikeOnlyWhereTheButtonsWould) {
    const auto blow = WaitFor<BattlePlayerRegularTurnPanel>()->_leftHandAttackPanel;
    // The player stands second here because he is the one who bears the effect; the wolf is its
    // source.
    const auto root = Engine::MakeShared<Battles::StatusEffects::AbilityStatusEffects::RootStatusEffect>(Fight->Opponent, Player, 3);
    Player->AddStatusEffect(root);
    // The effect was added in the middle of an open decision, so the button is told by hand to
    // look again. The key must then obey the button's state.
    blow->UpdateInteractable();
    Press(Engine::Key::J);
    Frames(5);
    EXPECT_FALSE(Fight->PlayerHasChosenActionThisTurn) << "he is rooted";
    // The same key has to work once the root is gone. Otherwise the first half would pass even if
    // J did nothing at all.
    root->ForceRemoveStatusEffect();
    blow->UpdateInteractable();
    Press(Engine::Key::J);
    Frames(5);
    EXPECT_TRUE(Fight->PlayerHasChosenActionThisTurn);
}

TEST_F(BattlePanelTests, AnErrorInTheDecisionAfterAPotionCostsTheTurnOnly) {
    WaitFor<BattlePlayerRegularTurnPanel>();
    Player->ItemSkills[Skills::SkillID::QuickHands] = 1;
    Player->AddStatusEffect(Engine::MakeShared<BrokenStun>(Player, Player));
    const int turn = Fight->TurnManager()->CurrentTurn;
    const auto& items = Services::Instance->ItemRepository()->Items();
    // Compares the consumable type of each item with the focus potion and gives the first match.
    // It is dereferenced below without a check, so the repository must hold one.
    const auto potion = std::ranges::find(items, ConsumableType::FocusPotion, [](const auto& item) { return item->GetConsumableType(); });
    // Announced before the potion is drunk, since the error may come at any time from that call
    // on.
    ExpectError("a broken sign");
    // The potion is drunk without the panels, so the test itself marks his action as chosen.
    Fight->PlayerHasChosenActionThisTurn = true;
    Fight->ConsumeConsumable(Player, Engine::MakeShared<PersistentItem>(*potion));
    Seconds(8);
    // A higher number shows that the fight went on to another turn in spite of the error.
    EXPECT_GT(Fight->TurnManager()->CurrentTurn, turn);
}

TEST_F(BattlePanelTests, AComboHoldsBackWhatItWillCost) {
    const auto panel = WaitFor<BattlePlayerComboTurnPanel>();
    // The maximum is set before the focus, so that 50 lies below it whatever it was before.
    Player->SetCharacterStat(CharacterStat::MaxFocus, 60);
    Player->SetCharacterStat(CharacterStat::Focus, 50);
    EXPECT_FALSE(panel->HasQueuedAbilities());
    // A blow costs 20 here. Two make 40 and fit into 50; a third would need 60, so the last two
    // calls must add nothing.
    for (int i = 0; i < 4; ++i) panel->_rightHandAttackPanel->QueueAttack(0);
    EXPECT_EQ(panel->GetTotalQueuedFocus(), 40);
    EXPECT_FLOAT_EQ(Player->GetCharacterStat(CharacterStat::ReservedFocus), 40);
    panel->RemoveSelectedQueuedAbility();
    // The reserve follows the queue down as well: 40 less one blow of 20.
    EXPECT_FLOAT_EQ(Player->GetCharacterStat(CharacterStat::ReservedFocus), 20);
    panel->PerformQueuedAbilities();
    EXPECT_TRUE(Fight->PlayerHasChosenActionThisTurn);
    EXPECT_FALSE(panel->HasQueuedAbilities());
}

// The queue comes where the tapped ability lay.
TEST_F(BattlePanelTests, AQuickSecondTapLeavesInTheQueueWhatTheFirstHasPutThere) {
    using enum Skills::SkillID;
    // Eight abilities make sure that there is a fifth panel to tap. Which of them lies there
    // doesn't matter, as its cost is read from the panel itself.
    for (const auto ability : {Smite, Sunlight, Silence, Ethereal, Root, Evoke, Setup, Bite}) Player->ItemSkills[ability] = 1;
    const auto panel = WaitFor<BattlePlayerComboTurnPanel>();
    // Enough for the fifth ability twice, so that a lack of focus can't be what keeps the second
    // tap from counting.
    Player->SetCharacterStat(CharacterStat::MaxFocus, 200);
    Player->SetCharacterStat(CharacterStat::Focus, 200);
    panel->LoadAbilities();
    panel->SelectCategory(1);
    Frames(2);
    const auto fifth = panel->_abilityPanels[4]->Get<Engine::RectTransform>();
    const auto place = [&] {  // where the first row will lie
        // Read anew at each call, because the panel moves when the queue opens. The point is an
        // eighth of the height short of the top: with a top of 200 and a height of 80 it lies at
        // 190.
        const Engine::Rect picture = fifth->WorldBounds();
        return Engine::Vector2(picture.Center().X, picture.Top() - picture.Height / 8);
    };
    // Kept from before the first tap, so both taps hit the same spot of the screen although the
    // panel has moved meanwhile.
    const auto finger = place();
    Tap(finger);
    Tap(finger);
    Seconds(1);
    // One cost exactly: the second tap has neither queued the ability again nor taken the first
    // one out.
    EXPECT_EQ(panel->GetTotalQueuedFocus(), panel->_abilityPanels[4]->Ability->GetFocusCost(Player));
    EXPECT_LT(place().X, finger.X) << "it has come out from under the queue";
    Tap(place());
    EXPECT_EQ(panel->GetTotalQueuedFocus(), 2 * panel->_abilityPanels[4]->Ability->GetFocusCost(Player)) << "and can be tapped there";
}

TEST_F(BattlePanelTests, AHeldStickTurnsTheMusicUpWithoutDelay) {
    using Engine::PadControl;
    WaitFor<BattlePlayerRegularTurnPanel>();
    // A fixed start makes the end value predictable, whatever volume was stored before.
    Util::CustomPrefs::SetFloat("Music Volume", 0.25f);
    TakeGamepad();
    BattleController::View()->ShowMenu(true);
    Frames(1);
    Press(PadControl::DPadRight);
    Press(PadControl::A);
    Seconds(0.2);
    Hold(PadControl::DPadRight);
    Seconds(1);
    // A hold of 0 lets the control go, so the volume stops rising before it is read.
    Hold(PadControl::DPadRight, 0);
    // From 0.25 to 0.72 is 0.47, about 0.047 for each of ten steps. The tolerance accepts 0.66 to
    // 0.78, a little more than one step either way.
    EXPECT_NEAR(Util::CustomPrefs::GetFloat("Music Volume", 1), 0.72f, 0.06f) << "ten steps in a second";
    // Leaves the slider first, so that the next press moves back to the switch and doesn't lower
    // the volume.
    Press(PadControl::A);
    Press(PadControl::DPadLeft);
    Press(PadControl::A);
    // The fallback is true, so the test also fails if the switch has stored nothing.
    EXPECT_FALSE(Util::CustomPrefs::GetBool("Music Enabled", true));
}

TEST_F(BattlePanelTests, NoFightBeginsWithTheSettingsOfTheLastOne) {
    WaitFor<BattlePlayerRegularTurnPanel>();
    const auto view = BattleController::View();
    view->ShowMenu(true);
    Find<Battles::UI::BattleAbilitySortingPopup>()->Owner().SetActive(true);
    // The mark must stand before the turn is given up, so that this skip ends the fight as a
    // flight.
    Fight->PlayerFleeing = true;
    Fight->SkipTurn();
    Seconds(6);
    ASSERT_FALSE(Fight->IsBattleActive());
    Fight->StartFight(Player, Find<Character::Enemy>("Wolf"));
    WaitFor<BattlePlayerRegularTurnPanel>();
    EXPECT_FALSE(view->IsSettingsMenuOpen());
    // A closed menu says nothing of the popup, so it is opened again and the popup must not come
    // back with it.
    view->ShowMenu(true);
    EXPECT_FALSE(Find<Battles::UI::BattleAbilitySortingPopup>()->Owner().IsActive());
}

namespace {
void BreakEachEffect(Engine::Shared<Battles::StatusEffects::IStatusEffect>) { throw Engine::InvalidOperationError("a broken sign"); }
}

TEST_F(BattlePanelTests, WhoSkipsHisTurnLosesItThoughItsRewardFails) {
    using Core::Signals::OnStatusEffectAdded, Core::Signals::Signals;
    const auto panel = WaitFor<BattlePlayerRegularTurnPanel>();
    Player->ItemSkills[Skills::SkillID::IronWill] = 1;
    // The skill rewards a skipped turn with a status effect. Adding that effect sends this signal,
    // so the error arises in the middle of SkipTurn.
    Signals::Get<OnStatusEffectAdded>().AddListener(Engine::Bind<&BreakEachEffect>());
    ExpectError("a broken sign");
    const int turn = Fight->TurnManager()->CurrentTurn;
    panel->SkipTurn();
    // Bound in the same way as above, so that the same listener is found. Left in place, it would
    // throw at the next effect too.
    Signals::Get<OnStatusEffectAdded>().RemoveListener(Engine::Bind<&BreakEachEffect>());
    Seconds(1);
    EXPECT_GT(Fight->TurnManager()->CurrentTurn, turn);
}

TEST_F(BattlePanelTests, AFingerThatIsLiftedTooLateDoesNothingInTheOpponentsTurn) {
    const auto panel = WaitFor<BattlePlayerRegularTurnPanel>();
    const int turn = Fight->TurnManager()->CurrentTurn;
    panel->_rightHandAttackPanel->OnPointerDown({});
    panel->SkipTurn();  // with another finger
    // Goes on until the number has changed and the end phase is past, so that the finger is lifted
    // in the wolf's turn. The limit is 50 frames.
    for (int i = 0; i < 50 && (Fight->TurnManager()->CurrentTurn == turn || Fight->BattlePhase() == BattlePhase::TurnEnd); ++i) Frames(1);
    panel->_rightHandAttackPanel->OnPointerUp({});
    EXPECT_FALSE(Fight->PlayerHasChosenActionThisTurn);
}

TEST_F(BattlePanelTests, AChargedBlowDoesntFallBecauseThePhoneRings) {
    const auto blow = WaitFor<BattlePlayerRegularTurnPanel>()->_rightHandAttackPanel;
    // The input system takes over the device; the reference is kept to move fingers on it.
    auto& screen = static_cast<Engine::Touchscreen&>(Engine::Input::Connect(std::make_unique<Engine::Touchscreen>()));
    screen.PutDown(0, blow->Get<Engine::RectTransform>()->WorldBounds().Center());
    Seconds(0.6);
    // Proves that the blow was being charged. Without it the zero at the end would mean nothing.
    EXPECT_GT(Player->GetCharacterStat(CharacterStat::ReservedFocus), 0);
    // Takes all input away while the finger is still down. Unlike a lift this must not strike, and
    // the reserved focus has to be given back.
    Engine::Input::ReleaseAll();
    Seconds(1);
    EXPECT_FALSE(Fight->PlayerHasChosenActionThisTurn);
    EXPECT_EQ(Player->GetCharacterStat(CharacterStat::ReservedFocus), 0);
}

// A lesson, and whoever looked for a duel meanwhile has found one.
class DuelInLessonTests : public InterfaceTest {
protected:
    // Starts no fight yet, because the lesson's behaviour has to be registered before its fight
    // begins.
    DuelInLessonTests() {
        StartWorldWithInterface(R"(
  Fights: {template: templates/Fights}
  Backend: {FirebaseWrapper: }
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose: {active: false}
  Ludwig: {position: 1 1, Body: {_gravityScale: 0}, Enemy: {_name: Ludwig, _npcID: Ludwig}}
)");
        SettleWorld();
    }
    // What he sees and may do in his turn.
    struct Choices {
        // Filled by position in ChoicesIn and in the test, so a change of the order here must be
        // made there too.
        bool SeesFocus, CanStrikeLeft, CanStrikeRight, CanSkip, CanLeave;
        bool operator==(const Choices&) const = default;
    };
    Choices ChoicesIn(const Engine::Ref<BattleController>& fight) {
        const auto isHisTurn = [&] {
            // Panel and view are looked up without naming a fight. What they show belongs to this
            // one only while it is the current instance.
            return BattleController::Instance == fight && fight->BattlePhase() == BattlePhase::Decision &&
                fight->TurnManager()->GetTurnCharacter() == fight->Player && !fight->PlayerHasChosenActionThisTurn;
        };
        for (int frame = 0; frame < 60 * 30 && !isHisTurn(); ++frame) Frames(1);
        Seconds(2);
        const auto panel = Find<BattlePlayerRegularTurnPanel>();
        EXPECT_TRUE(panel->IsOpen());
        const auto focus = BattleController::View()->GetCharacterBar(fight->Player, CharacterStat::Focus);
        return {focus->Owner().IsActive(), panel->_leftHandAttackPanel->Interactable(), panel->_rightHandAttackPanel->Interactable(),
            panel->_skipButton->Interactable(), panel->_fleeButton->Interactable()};
    }
};

TEST_F(DuelInLessonTests, TheLessonsBansWaitForItsEnd) {
    using Backend::ActiveMatchMessage, Backend::MatchState;
    const auto lesson = BattleController::PVEInstance, duel = BattleController::PVPInstance;
    lesson->BattleBehavioursToLoad.insert(Battles::Behaviours::BattleBehaviourType::BattleTutorial);
    lesson->StartFight(Services::Instance->Player, Find<Character::Enemy>("Ludwig"));
    const Choices inLesson{.SeesFocus = false, .CanStrikeLeft = false, .CanStrikeRight = true, .CanSkip = false, .CanLeave = false};
    ASSERT_EQ(ChoicesIn(lesson), inLesson);
    const auto brightness = [](const auto& weapon) { return weapon->template Get<Engine::CanvasGroup>()->Alpha(); };
    const auto panel = Find<BattlePlayerRegularTurnPanel>();
    EXPECT_LT(brightness(panel->_leftHandAttackPanel), brightness(panel->_rightHandAttackPanel)) << "it looks ready";

    const auto match = Engine::MakeShared<ActiveMatchMessage>();
    match->id = "match";
    match->matchState = MatchState::STARTED;
    // One ID for both fields: he is player A and the first turn is his.
    match->playerA.uid = match->currentTurn = Backend::FirebaseWrapper::Instance->UserID();
    match->playerB.uid = "rival";
    match->playerA.onlineCharacterDTO = match->playerB.onlineCharacterDTO = Services::Instance->Player->GetOnlineCharacterDTO();
    duel->StartPvpFight(match);
    EXPECT_EQ(ChoicesIn(duel), Choices(true, true, true, true, true));

    // A copy, so that the message the duel was started with stays as it was.
    const auto end = Engine::MakeShared<ActiveMatchMessage>(*match);
    end->turnIndex = 1;
    end->matchState = MatchState::COMPLETED;
    end->winner = match->playerA.uid;
    duel->QueueActiveMatchMessage(end);
    // With the duel over, the lesson takes its turn up again, and its bans hold as before.
    EXPECT_EQ(ChoicesIn(lesson), inLesson);
}
