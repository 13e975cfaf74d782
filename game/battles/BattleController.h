#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/battles/BattlePhase.h"
#include "game/items/HeldInHand.h"

#include <deque>
#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

class PersistentItem;
enum class ItemSlotType;
namespace Backend {
enum class ActiveMatchComplaint;
struct ActiveMatchMessage;
}
namespace Battles::Behaviours {
class BattleBehaviour;
enum class BattleBehaviourType;
}
namespace Battles::UI {
class BattleView;
}
namespace Character {
class Character;
class Enemy;
class NPC;
class OnlinePlayer;
class Player;
enum class CharacterSoundType;
enum class CharacterStat;
enum class EnemyType;
}
namespace Character::StateMachine {
class State;
}
namespace Engine {
class SoundEvent;
}
namespace Skills::Abilities {
class Ability;
struct AbilityData;
}
namespace Util {
enum class ScreenChangeType;
struct AttackResult;
}

namespace Battles {

class AttackAnimationSettings;
class BattleEnvironmentController;
class BattlePositionController;
class BattleTurnManager;
class Duel;
class PvpArenaController;

// A weapon that left its owner's hand for the time of a fight: thrown, or knocked away.
struct DetachedWeaponVisualData {
    Engine::Ref<::Character::Character> Character;
    ::HeldInHand HeldInHand{};
    Engine::Ref<Engine::Object> WeaponVisual;
};

// Leads a fight from its set-up to its rewards, turn by turn. The world scene holds two: one for fights against the
// world's creatures, one for duels.
//
//     BattleController::PVEInstance->StartFight(player, wolf);
//
// What somebody does in his turn goes through PerformAbilities, whoever chose it. Others change a fight by listening to its signals
// (game/core/signals/BattleSignals.h), by status effects, or as a BattleBehaviour.
class BattleController : public Engine::Component {
public:
    using Fighter = Engine::Ref<::Character::Character>;
    using Ability = Engine::Shared<::Skills::Abilities::Ability>;

    // --- which fight (BattleController.cpp) ---
    // The one of the running fight, or of the last one. It is there from the start: ask IsBattleActive.
    static Engine::Ref<BattleController> Instance;
    static Engine::Ref<BattleController> PVEInstance, PVPInstance;
    static bool IsAnyBattleActive();
    // A fight is about to begin.
    static bool IsAnyBattleScheduled();
    // From its match on until the player is back in the world.
    static bool IsDuelUnderWay() { return PVPInstance && (PVPInstance->IsBattleScheduled || PVPInstance->IsBattleActive()); }
    static bool IsCharacterPartOfAnyBattle(const Fighter& character, bool includeQueuedAndDefeatedOpponents = false);

    ::Battles::BattleType BattleType() const { return _battleType; }
    bool IsPvp() const { return _battleType == ::Battles::BattleType::PVP; }
    // Each writing is announced, also of the same phase. Any but None: there is a fight.
    ::Battles::BattlePhase BattlePhase() const { return _battlePhase; }
    void SetBattlePhase(::Battles::BattlePhase phase);
    bool IsBattleActive() const { return _battlePhase != ::Battles::BattlePhase::None; }
    std::string BattleID() const;

    // --- who fights ---
    struct QueuedOpponent {
        Fighter Character;
        float Distance = 0;  // to the player, when he was queued
    };

    Engine::Ref<::Character::Player> Player;
    Fighter Opponent;
    std::vector<QueuedOpponent> QueuedOpponents;  // the last one comes next
    std::vector<Fighter> DefeatedOpponents;
    std::vector<Fighter> DeadCharacters;  // of the two who fight now, in the order of their deaths
    // Everybody in the world who must wait for the end of the fight.
    std::vector<Engine::Ref<::Character::NPC>> PausedNpcs;

    bool IsCharacterPartOfBattle(const Fighter& character, bool includeQueuedAndDefeatedOpponents) const;
    // First acts in odd turns.
    Contestant GetContestant(const Fighter& character) const;
    Fighter GetCharacter(Contestant contestant) const;
    static Contestant GetOpponentContestant(Contestant contestant);
    Contestant GetOpponentContestant(const Fighter& character) const { return GetOpponentContestant(GetContestant(character)); }
    // The other one of the two; none for who doesn't fight.
    Fighter GetOpponentTo(const Fighter& character) const;
    int GetCurrentOpponentNumber() const { return static_cast<int>(DefeatedOpponents.size()) + 1; }
    int GetTotalOpponentsCount() const { return GetCurrentOpponentNumber() + static_cast<int>(QueuedOpponents.size()); }

    // --- how it stands ---
    // Somebody has won, flees, or is dead with nobody to step in.
    virtual bool AreBattleEndConditionsMet() const;
    bool IsBattleScheduled = false;
    bool OpponentActsFirst = false;  // set it before the start
    // Both: a fight that ends without a loser.
    bool PlayerWon = false, OpponentWon = false, PlayerFleeing = false;
    // One action a turn: the choices below set it.
    bool PlayerHasChosenActionThisTurn = false;
    bool IsPerforming = false;
    int LastTurnThatEndedOrIsEnding = -1;
    // What is performed in this turn, in order, and what of it now. Who inserts behind the current one has it performed next.
    std::vector<Ability> AbilitiesQueue;
    Ability CurrentAbility;
    std::vector<::Battles::DetachedWeaponVisualData> DetachedWeaponVisualData;
    // What the player used up, and the slot that it came from.
    Engine::OrderedMap<Engine::Shared<PersistentItem>, ::ItemSlotType> ConsumedConsumables;
    // How often each was called back by an Afterlife.
    std::unordered_map<Fighter, int, Engine::RefHash, Engine::SameRef> TriggeredAfterlifeCharacters;
    // Instead of the usual lines at the beginning and the end; empty: the usual ones.
    std::string OverrideInitialMessage, OverrideFinalMessage;
    // For the next fight.
    std::set<Behaviours::BattleBehaviourType> BattleBehavioursToLoad;
    std::vector<Engine::Shared<Behaviours::BattleBehaviour>> LoadedBattleBehaviours;

    void OnPlayerCharacterStatChanged(::Character::CharacterStat stat);
    void OnOpponentCharacterStatChanged(::Character::CharacterStat stat);
    // None: what plays now plays on.
    Engine::Asset<Engine::SoundEvent> GetMusicSoundEventForCharacter(const Fighter& character, bool ignoreOverrideBattle) const;
    static Engine::Asset<Engine::SoundEvent> GetMusicSoundEventForEnemyType(::Character::EnemyType type);

    // A duel may come in the middle of a fight, which then waits at its next quiet moment until somebody clears IsPaused.
    bool IsPausing = false, IsPaused = false;
    void RequestPause();
    Engine::Routine CheckPause();
    // At a start (false) what was prepared for the fight stays.
    void ResetBattleController(bool resetUnsafeThingsToResetAtStart);
    void ReturnAllDetachedWeaponVisuals();

    // --- the beginning (BattleStart.cpp) ---
    static constexpr float CooldownBeforeFight = 2;  // after a talk or fight enemies hold back that long, in real seconds
    static constexpr int MaxOpponents = 6;

    // An enemy has caught the player: he fights, and those around him queue up.
    void StartEnemyFight(Engine::Ref<::Character::Enemy> enemy);
    void GetOpponentsToQueueForEnemyFight(Engine::Ref<::Character::Enemy> enemy, std::vector<QueuedOpponent>& opponents) const;
    // While somebody talks, the fight waits for the end of that.
    void StartFight(Engine::Ref<::Character::Player> player, Fighter opponent);
    void QueueOpponent(QueuedOpponent opponent);
    void PauseAllNonBattleNpcs();
    void UnpauseAllPausedNpcs();
    void SetupNextOpponent();

    // --- a turn (BattleTurns.cpp) ---
    Engine::Ref<BattleTurnManager> TurnManager() const { return _battleTurnManager; }
    Engine::Routine OnTurnStarted(Contestant contestant);
    Engine::Routine DecisionRoutine(Contestant contestant);
    Engine::Routine WaitForBattleFlowInterrupters(::Battles::BattlePhase phase);
    // Ends the turn without an action.
    void SkipTurn();
    void PerformTurnEnd(Contestant contestant);

    // --- what is done in it (BattleActions.cpp) ---
    void PerformAbilities(std::vector<Ability> queue);
    // The player's or an opponent's, as his action of this turn.
    void ConsumeConsumable(Fighter character, Engine::Shared<PersistentItem> item);
    void PerformRegularWeaponAttack(Fighter source, Fighter target, ::HeldInHand hand, int focusCharge, bool canTriggerRage);
    virtual void PerformPlayerAttackWithHand(::HeldInHand hand, int focus);
    // None, and a report, when what he holds has no blow.
    Ability GetRegularWeaponAttackInstance(
        Fighter source, Fighter target, ::HeldInHand hand, int focusCost, int focusCharge, bool canTriggerRage) const;
    // Abilities show and apply with these what Formulas::GetAttackResult decided.
    void PerformAttackFromAttackResult(Fighter source, Fighter target, const ::Util::AttackResult& result);
    void PerformDodgeOrBlockFromAttackResult(Fighter source, Fighter target, const ::Util::AttackResult& result);
    void PerformHandHeldBuildupFromAttackResult(Fighter source, Fighter target, const ::Util::AttackResult& result);

    // --- the player's choice (PlayerTurns.cpp) ---
    // One of these a turn, from whatever button or key: a duel sends it, any other fight performs it. False: he has chosen before.
    bool ChooseAttack(::HeldInHand hand, int focus);
    bool ChooseAbility(const Engine::Asset<::Skills::Abilities::Ability>& ability);
    bool ChooseConsumable(::ItemSlotType slot);
    bool ChooseToSkip();
    // An ability each, or a blow that knows what it costs. Without any he skips.
    struct ComboAction {
        Engine::Asset<::Skills::Abilities::Ability> Ability;
        Engine::Shared<::Skills::Abilities::AbilityData> Blow;
    };
    bool ChooseCombo(const std::vector<ComboAction>& actions);

    // --- the opponent's choice (OpponentTurns.cpp) ---
    void PerformOpponentTurn();
    // What his skill set lets him do in this turn, drawn anew each time. It counts as used.
    std::vector<Ability> ChooseForOpponent() const;

    // --- the stage (BattleStaging.cpp) ---
    Engine::Ref<BattlePositionController> PositionController() const { return _battlePositionController; }
    const Engine::Asset<::Battles::AttackAnimationSettings>& AttackAnimationSettings() const { return _attackAnimationSettings; }
    Engine::Routine MoveToAttackPosition(Fighter self, Fighter opponent, Ability ability);
    Engine::Routine MoveBackToBattlePosition(Fighter self, Fighter opponent);
    void MakeContestantsFaceEachOther();

    void OnChatViewportSpaceChanged(float share);
    void OnScreenChanged(::Util::ScreenChangeType change);

    // --- the end (BattleEnd.cpp, BattleRewards.cpp) ---
    void EndFight();
    // Asks the player whether he means it.
    void Flee();
    // What a death costs at this level, before the limits.
    static int GetGoldToRemove(int level);

    // --- duels (PvpFight.cpp, Duel.h) ---
    void StartPvpFight(Engine::Shared<::Backend::ActiveMatchMessage> match);
    // Every change of the match on the server; those of other matches are dropped.
    void QueueActiveMatchMessage(Engine::Shared<::Backend::ActiveMatchMessage> match);
    // Sends the player's turn. Nothing happens here before the server has sent it back.
    virtual void TakeTurnInActivePvpMatch(const std::vector<std::string>& actions);
    void ForfeitActivePvpMatch();
    void SchedulePvpSeasonChestNotification();
    // A talk steps aside for a duel, whichever of them began first, and comes back afterwards.
    static void ShowDialogueBox(bool isShown);
    // None outside a duel.
    const Engine::Shared<::Backend::ActiveMatchMessage>& ActiveMatch() const { return _previousActiveMatchMessage; }

    // The battle screen; none is fine.
    static Engine::Ref<UI::BattleView> View();

protected:
    void OnCreated() override;

    // What the scene sets.
    ::Battles::BattleType _battleType = ::Battles::BattleType::PVE;
    Engine::Ref<BattleTurnManager> _battleTurnManager;
    Engine::Asset<::Battles::AttackAnimationSettings> _attackAnimationSettings;
    Engine::Ref<BattleEnvironmentController> _battleEnvironmentController;
    Engine::Ref<BattlePositionController> _battlePositionController;
    Engine::Ref<PvpArenaController> _pvpArenaController;
    Engine::Ref<::Character::OnlinePlayer> _pvpPlayer, _pvpOpponent;
    Engine::LocalizedString _pleaseWaitLocalizedString;
    float _waitTimeBeforeShowingRewardsText = 1;

private:
    static constexpr float GravityScale = 0;  // nobody falls on the stage, nor when he has left it
    using Place = Engine::Vector3;

    // That of a fight that waits for a duel must not be the louder one.
    int MusicPriority() const { return IsPvp() ? 667 : 666; }
    void ResetWhatWasPrepared();

    // The beginning.
    void StartFightLater(Engine::Ref<::Character::Player> player, Fighter opponent);
    Engine::Routine DelayedStartFight(Engine::Ref<::Character::Player> player, Fighter opponent);
    Engine::Routine OpenFight();
    Engine::Routine StartFightRoutine();
    Engine::Routine NextOpponentRoutine();
    void DismissOpponent();
    Engine::Routine BringInOpponent(Engine::Asset<Engine::SoundEvent> oldMusic);
    void TakeTheStage(const Fighter& fighter);
    void WatchOpponent(bool isOn);
    void IntroduceOpponent();
    void TakeBlessingsAlong();
    void NoteDefeated(const Fighter& opponent);
    std::string QueueLine() const;
    static std::string EnemyTypeForAnalytics(const Fighter& opponent);

    // What a fighter shows.
    static void SetOnStage(const Fighter& fighter, bool isOnStage);
    static void Fade(const Fighter& fighter, float alpha, float duration);
    static void SetGravity(const Fighter& fighter);
    static void PlayVoice(const Fighter& fighter, ::Character::CharacterSoundType sound);
    Engine::Routine RunTo(Fighter self, Place place);
    void RunToAnchor(const Fighter& fighter, float duration);
    void OnArrivedAtAnchor(Engine::Shared<::Character::StateMachine::State> run);
    void FollowStage();
    void WatchScreen(bool isOn);
    static void ShowTopLine(const std::string& text);

    // A turn.
    bool ClaimTurn() { return !std::exchange(PlayerHasChosenActionThisTurn, true); }
    Engine::Routine PerformTurnEndRoutine(Contestant contestant);
    Engine::Routine ShowStun(bool isPlayer);
    Engine::Routine TakeUpPosition(Fighter fighter);
    static void ClosePlayerPanels();
    static void RewardPatience(const Fighter& fighter);
    static int GainFocus(const Fighter& fighter, int amount);  // what he really gained
    void ReleaseReservedFocus();

    Engine::Routine PerformAbilitiesRoutine(std::vector<Ability> queue);
    Engine::Routine Perform(Ability ability);
    void AddExhaustAttack();
    void RollSpellEcho(const Ability& ability, std::size_t place);

    std::vector<Ability> ChooseForRegularTurn() const;
    std::vector<Ability> ChooseForComboTurn() const;
    void PerformOpponentRegularWeaponAbility();

    // The end.
    void FleeNow();
    void SettleOutcome();
    void ShowOutcome();
    bool IsAnyDefeated(bool (*isSo)(const Fighter&)) const;
    Engine::Routine EndPVEFightRoutine();
    bool IsVictory() const { return PlayerWon && !OpponentWon; }
    // A scene takes over there, or the dungeon does.
    bool StaysWhereHeFell() const;
    Engine::Routine TellOutcome(Engine::Asset<Engine::SoundEvent> music);
    Engine::Routine LeaveStage();
    Engine::Routine LeaveThroughDarkness();
    void BringBackWorld();
    Engine::Routine SettleAccounts();
    void RestoreOpponent(const Fighter& fighter);
    void RestoreOpponents();
    void LayOut(const Fighter& defeated);
    void ReplaceConsumables();
    void CountDeath();
    void ReleaseFighter(const Fighter& fighter, bool canPreserveStatusEffects);
    void ReleaseFighters();

    void SpawnLoot(bool canAutoOpen);
    void GiveXpReward();
    Engine::Routine GrantExperience(int amount);
    static bool CheckGivePremiumChest();
    static void TakeDeathPenalty();

    // Duels.
    using Match = Engine::Shared<::Backend::ActiveMatchMessage>;
    void WinActivePvpMatch();
    void ComplainAboutActiveMatch(::Backend::ActiveMatchComplaint complaint);
    Engine::Routine SetUpDuelOrGiveUp();
    Engine::Routine SetUpDuel();
    void SetUpPassives();
    static Engine::Ref<BattleEnvironmentController> EnvironmentOfWorld();
    void EnterArena();
    static void ShowArena();
    Engine::Routine ShowVersusGraphic();
    void ReportCancelledMatch();
    void ShowDuelOutcome();
    void PayForConsumables();
    void LeaveArena();
    Engine::Routine EndPVPFightRoutine();

    ::Battles::BattlePhase _battlePhase = ::Battles::BattlePhase::None;
    std::string _battleID;  // of a fight in the world
    double _battleStartTime = 0;
    Engine::RoutineHandle _delayedStartRoutine;
    friend class Duel;
    Engine::Shared<Duel> _duel;  // none in the world
    // The match as it was applied last, as it is being applied, and what else has come from the server.
    Match _previousActiveMatchMessage, _currentActiveMatchMessage;
    std::deque<Match> _activeMatchMessages;
    Engine::RoutineHandle _duelTurn;
    bool _takenTurn = false;  // sent, and not yet come back
    bool _hasGivenUp = false;

    REFLECTED
};

}
