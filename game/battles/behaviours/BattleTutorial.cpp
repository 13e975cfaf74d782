/*
 * Runs a training fight as a fixed plan of lessons that hangs on the number of the turn. Init
 * listens to the signals of the fight and prepares the opponent and the screen; CleanUp takes this
 * back. Whenever a decision begins, OnBattlePhaseChanged starts the talk of that turn, changes
 * what the lesson needs and calls ShowRules, which leaves only the fitting buttons usable.
 * ShowRules works everything out from the current turn, so it can be called again at any time.
 */
#include "game/battles/behaviours/BattleTutorial.h"

#include "engine/animate/Animator.h"
#include "engine/object/Enum.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/CharacterBar.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/items/ConsumableType.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/KnownItems.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/PuppetController.h"
#include "game/util/AnimatorStrings.h"
#include "game/world/characters/NPC.h"

#include <algorithm>
#include <array>

namespace Battles::Behaviours {

using ::Character::CharacterStat;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::CoroutineManager::CoroutineManager;

// Asked for anew each time instead of being kept, because a talk can outlast the fight.
static Engine::Ref<BattleController> Fight() { return BattleController::PVEInstance; }

void BattleTutorial::Init() {
    StoryBattleBehaviour::Init();
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().AddListener(Engine::Bind<&BattleTutorial::OnBattlePhaseChanged>(this));
    Signals::Get<::Core::Signals::OnStatusEffectAdded>().AddListener(Engine::Bind<&BattleTutorial::OnStatusEffectAdded>(this));
    HideFocusBars(true);
    Fight()->OverrideInitialMessage = LocalizationHelper::GetLocalizedString("Battle/Notification/BattleTraining");
    Fight()->OverrideFinalMessage = LocalizationHelper::GetLocalizedString("Battle/Notification/TrainingConcluded");
    const auto opponent = Fight()->Opponent;
    opponent->SetForceKeepPuppet(true);  // it must be there to be told how to strike
    // Kept for CleanUp, which gives the opponent back the way of striking he had before.
    if (const auto puppet = opponent->PuppetController())
        _cachedUseAlternatives = puppet->FrontAnimator()->GetBool(::Util::AnimatorStrings::UseAlternatives);
    SetUseAlternatives(false);
}

void BattleTutorial::CleanUp() {
    SetUseAlternatives(_cachedUseAlternatives);
    // The same method and object as in Init, so that the listener added there is the one removed.
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().RemoveListener(Engine::Bind<&BattleTutorial::OnBattlePhaseChanged>(this));
    Signals::Get<::Core::Signals::OnStatusEffectAdded>().RemoveListener(Engine::Bind<&BattleTutorial::OnStatusEffectAdded>(this));
    StoryBattleBehaviour::CleanUp();
    HideFocusBars(false);
}

void BattleTutorial::SetUseAlternatives(bool uses) {
    if (Fight() && Fight()->Opponent) Fight()->Opponent->SetAnimatorBool(::Util::AnimatorStrings::UseAlternatives, uses);
}

void BattleTutorial::HideFocusBars(bool isHidden) {
    const auto view = BattleController::View();
    if (!view || !Fight()) return;
    // The player is converted to a Character first, because both elements of the list must have
    // the same type.
    for (const auto& fighter : {Engine::Ref<::Character::Character>(Fight()->Player), Fight()->Opponent})
        if (const auto bar = view->GetCharacterBar(fighter, CharacterStat::Focus)) bar->SetForceHide(isHidden);
}

bool BattleTutorial::ShouldOpponentSkipTurn() const { return Fight()->TurnManager()->CurrentTurn == 10; }

bool BattleTutorial::IsProtectedFromAttacks(const Engine::Ref<::Character::Character>& character) const {
    return Fight() && Fight()->IsCharacterPartOfBattle(character, false);
}

// Nobody learns anything from an opponent who stands still.
void BattleTutorial::OnStatusEffectAdded(Engine::Shared<StatusEffects::IStatusEffect> effect) {
    const auto stun = Engine::SharedCast<StatusEffects::StunnedStatusEffect>(effect);
    const auto npc = stun ? Engine::RefCast<::Character::NPC>(stun->StatusEffectTarget()) : Engine::Ref<::Character::NPC>();
    // Only Ludwig is freed. The cast leaves nothing for other effects and other targets, so a
    // stunned player stays stunned.
    if (npc && npc->NpcID() == ::Character::NpcID::Ludwig) stun->ForceRemoveStatusEffect();
}

// --- the lessons ---

static HandHeldMechanicType MechanicOf(::HeldInHand hand) {
    // An empty hand has no mechanic, just like a weapon without one. Both get the lesson on raw
    // damage.
    const auto weapon = Fight()->Player->GetHandHeld(hand);
    return weapon ? HandHeldTypeExtensions::GetMechanicType(weapon->item->GetHandHeldType()) : HandHeldMechanicType::None;
}
static bool FillsBar(::HeldInHand hand) { return MechanicOf(hand) != HandHeldMechanicType::None; }
static const char* LessonOn(::HeldInHand hand) { return FillsBar(hand) ? "BattleTutorialBuildup" : "BattleTutorialRaw"; }

void BattleTutorial::TellAbout(::HeldInHand hand) {
    const auto player = Fight()->Player;
    const auto weapon = player->GetHandHeld(hand);
    const auto story = ::Core::SaveManager::Instance;
    if (!story) return;
    // Stored before the talk is started, so that the values of this lesson are in place when it
    // begins.
    story->SetValue("$tutorialHeldInHand", std::string(Engine::EnumName(hand)));
    story->SetValue("$tutorialWeaponEffect", std::string(Engine::EnumName(MechanicOf(hand))));
    // An empty hand strikes with the fist, so its damage type is told instead.
    story->SetValue("$tutorialDamageType", std::string(Engine::EnumName(weapon ? weapon->GetDamageType() : player->GetFistDamageType())));
}

// On his belt, where he can drink it now.
static bool HasHealthPotion(const ::Character::Player& player) {
    using enum ::ItemSlotType;
    return std::ranges::any_of(std::array{Consumable1, Consumable2, Consumable3, Consumable4, Consumable5}, [&](::ItemSlotType slot) {
        const auto item = player.GetInventoryItemInSlot(slot);
        return item && item->item && item->item->ItemType == ::ItemType::Consumable &&
            item->item->GetConsumableType() == ::ConsumableType::HealthPotion;
    });
}

// Plain blows come first, if a hand has one; then what else a weapon does.
static ::HeldInHand HandOfLesson(int turn) {
    using enum ::HeldInHand;
    // With a plain left and a bar-filling right weapon, turn 1 teaches the left hand and turn 3
    // the right. In the other three cases it is first the right, then the left. So the two lessons
    // never take the same hand.
    if (turn < 3) return FillsBar(Right) && !FillsBar(Left) ? Left : Right;
    return !FillsBar(Left) && FillsBar(Right) ? Right : Left;
}

void BattleTutorial::ShowRules() {
    const int turn = Fight()->TurnManager()->CurrentTurn;
    HideFocusBars(turn < 5);
    if (turn < 5) return AllowOnly(HandOfLesson(turn), false);
    // From here on only health potions can be used. Without one on the belt skipping is allowed,
    // or the player would have nothing left to press.
    if (turn >= 7) return AllowOnly(::HeldInHand::None, !HasHealthPotion(*Fight()->Player));
    const auto view = BattleController::View();
    const auto panel = view ? view->_playerComboTurnPanel : Engine::Ref<UI::BattlePlayerComboTurnPanel>();
    if (!panel) return;
    panel->AllowSkip = panel->AllowFlee = false;
    // Turns 5 and 6 teach the combo: a single ability isn't enough, and there is no way around it.
    panel->MinimumAbilitiesToPerform = 2;
}

void BattleTutorial::AllowOnly(::HeldInHand hand, bool allowsSkipping) {
    const auto view = BattleController::View();
    const auto panel = view ? view->_playerRegularTurnPanel : Engine::Ref<UI::BattlePlayerRegularTurnPanel>();
    if (!panel) return;
    if (panel->_skipButton) panel->_skipButton->SetInteractable(allowsSkipping);
    if (panel->_fleeButton) panel->_fleeButton->SetInteractable(false);
    // The hand decides all three: Left or Right opens that hand alone, None closes both and opens
    // the health potions.
    panel->OverrideLeftHandAttackPanelInteractable = hand == ::HeldInHand::Left;
    panel->OverrideRightHandAttackPanelInteractable = hand == ::HeldInHand::Right;
    panel->OverrideHealthPotionPanelsInteractable = hand == ::HeldInHand::None;
    panel->OverrideNonHealthPotionPanelsInteractable = false;
}

Engine::Routine BattleTutorial::TalkTwice(std::string first, std::string second) {
    // The second talk starts only when the first one is over.
    co_await Talk(std::move(first));
    co_await Talk(std::move(second));
}

Engine::Routine BattleTutorial::LastLesson() {
    co_await Talk("Step10");
    const auto fight = Fight();
    // Asked after the talk, since the fight may have ended while it went on.
    if (!fight || !fight->IsBattleActive()) co_return;
    // Neither side is to be the loser of a training, so both are marked before the turn is closed.
    fight->PlayerWon = fight->OpponentWon = true;
    fight->SkipTurn();
}

void BattleTutorial::OnBattlePhaseChanged(Engine::Ref<BattleController> controller, BattlePhase phase) {
    // Other fights send this signal too, and so do the other phases.
    if (controller != Fight() || phase != BattlePhase::Decision) return;
    const int turn = controller->TurnManager()->CurrentTurn;
    switch (turn) {
        case 1:
            TellAbout(HandOfLesson(turn));
            // The talk runs on its own. The rules are set without waiting for its end.
            CoroutineManager::StartRoutine(TalkTwice("BattleTutorialStep1", LessonOn(HandOfLesson(turn))));
            return ShowRules();
        case 3:
            TellAbout(HandOfLesson(turn));
            CoroutineManager::StartRoutine(Talk(LessonOn(HandOfLesson(turn))));
            // His next blow is meant: the lesson on potions needs a wound.
            controller->Opponent->SetCharacterStat(CharacterStat::WeaponDamageModifier, 5);
            return ShowRules();
        case 5:
            // Takes back the stronger blows of turn 3, which have served their purpose.
            controller->Opponent->SetCharacterStat(CharacterStat::WeaponDamageModifier, 1);
            // Filled up, because this turn demands at least two abilities.
            controller->Player->SetCharacterStat(CharacterStat::Focus, controller->Player->GetCharacterStat(CharacterStat::MaxFocus));
            CoroutineManager::StartRoutine(TalkTwice("Step6", "Step7"));
            return ShowRules();
        case 7:
            CoroutineManager::StartRoutine(Talk("Step8"));
            // Handed over before ShowRules, which looks for a potion to decide whether skipping is
            // allowed.
            controller->Player->AddItemToInventory(KnownItems::HealthPotion, ::ItemSlotType::None);
            return ShowRules();
        // Turns 8 and 9 set no rules of their own: ShowRules treats every turn from 7 on alike.
        case 8: CoroutineManager::StartRoutine(Talk("Step9")); return;
        case 9: CoroutineManager::StartRoutine(LastLesson()); return;
        default: return;
    }
}

}
