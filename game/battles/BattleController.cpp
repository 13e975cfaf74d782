/*
 * Holds the basic state of a fight and answers questions about it: which controller is at work,
 * who stands against whom, whether the end is reached and which music fits. A controller enters
 * itself into the static references when it is created, and the static queries go through these.
 * During a fight, changes of health keep the list of the dead up to date, and a requested pause
 * takes hold at once or when CheckPause next runs. ResetBattleController empties this state
 * between fights, either with or without what was prepared for the next one.
 */
#include "game/battles/BattleController.h"

#include "engine/object/Error.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/sound/SoundEvent.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/battles/BattleEnvironmentController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/Duel.h"
#include "game/battles/PvpArenaController.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/character/CharacterStat.h"
#include "game/character/OnlinePlayer.h"
#include "game/core/Guarded.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/BattleSignals.h"
#include "game/input/BattleInputController.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/Enemy.h"

#include <algorithm>

// These are the members that the scene sets. Running state, such as the phase or the queue, stays
// out of the list.
REFLECT(Battles::BattleController, Engine::Component)
    FIELD(_battleType)
    FIELD(_attackAnimationSettings)
    FIELD(_battleEnvironmentController)
    FIELD(_battlePositionController)
    FIELD(_battleTurnManager)
    FIELD(_pvpArenaController)
    FIELD(_pvpPlayer)
    FIELD(_pvpOpponent)
    FIELD(_pleaseWaitLocalizedString)
    FIELD(_waitTimeBeforeShowingRewardsText)
END

namespace Battles {

using ::Character::CharacterStat;
using ::Core::Announce;
using Fighter = BattleController::Fighter;

// Without the sound references the result is an empty asset, which callers of the music methods
// take as no change of music.
static Engine::Asset<Engine::SoundEvent> MusicByName(const std::string& name) {
    const auto sounds = ::Audio::SoundEventReferences::Instance;
    return sounds ? sounds->SoundEvents().Get(name) : Engine::Asset<Engine::SoundEvent>();
}

Engine::Ref<BattleController> BattleController::Instance, BattleController::PVEInstance, BattleController::PVPInstance;

// The battle type must be set by now, since it decides which reference is taken. Instance starts
// out as the controller for the world, and a duel controller leaves it alone here. A later
// controller of the same type replaces the earlier one.
void BattleController::OnCreated() {
    Component::OnCreated();
    if (IsPvp()) {
        PVPInstance = this;
        _duel = Engine::MakeShared<Duel>(Engine::Ref<BattleController>(this));
    } else {
        Instance = PVEInstance = this;
    }
}

bool BattleController::IsAnyBattleActive() {
    return (PVEInstance && PVEInstance->IsBattleActive()) || (PVPInstance && PVPInstance->IsBattleActive());
}
bool BattleController::IsAnyBattleScheduled() {
    return (PVEInstance && PVEInstance->IsBattleScheduled) || (PVPInstance && PVPInstance->IsBattleScheduled);
}
// Needs both controllers: while either is missing, the answer is false.
bool BattleController::IsCharacterPartOfAnyBattle(const Fighter& character, bool includeQueuedAndDefeatedOpponents) {
    return PVEInstance && PVPInstance &&
        (PVEInstance->IsCharacterPartOfBattle(character, includeQueuedAndDefeatedOpponents) ||
            PVPInstance->IsCharacterPartOfBattle(character, includeQueuedAndDefeatedOpponents));
}

void BattleController::SetBattlePhase(::Battles::BattlePhase phase) {
    // Stored before the announcement, so that a listener who asks for BattlePhase gets the new
    // one.
    _battlePhase = phase;
    Announce<::Core::Signals::OnBattlePhaseChanged>(Engine::Ref<BattleController>(this), phase);
}

// --- who fights ---

bool BattleController::IsCharacterPartOfBattle(const Fighter& character, bool includeQueuedAndDefeatedOpponents) const {
    // Without this an empty reference would equal an empty Player or Opponent and count as a
    // fighter.
    if (!character) return false;
    if (character == Player || character == Opponent) return true;
    return includeQueuedAndDefeatedOpponents && (std::ranges::any_of(QueuedOpponents, [&](const QueuedOpponent& queued) {
        return queued.Character == character;
    }) || std::ranges::find(DefeatedOpponents, character) != DefeatedOpponents.end());
}

Contestant BattleController::GetContestant(const Fighter& character) const {
    if (!IsCharacterPartOfBattle(character, false)) return Contestant::None;
    // True for the opponent when he acts first, and for the player when he doesn't. With
    // OpponentActsFirst false, the player gives false == false, so First, and the opponent true ==
    // false, so Second.
    return (character == Opponent) == OpponentActsFirst ? Contestant::First : Contestant::Second;
}

Fighter BattleController::GetCharacter(Contestant contestant) const {
    switch (contestant) {
        case Contestant::None: return {};
        case Contestant::First: return OpponentActsFirst ? Opponent : Fighter(Player);
        case Contestant::Second: return OpponentActsFirst ? Fighter(Player) : Opponent;
    }
    throw Engine::OutOfRangeError("contestant", std::to_string(static_cast<int>(contestant)));
}

// None turns into First as well, so the result means something only for one of the two who fight.
Contestant BattleController::GetOpponentContestant(Contestant contestant) {
    return contestant == Contestant::First ? Contestant::Second : Contestant::First;
}

Fighter BattleController::GetOpponentTo(const Fighter& character) const {
    if (!character) return {};
    if (character == Player) return Opponent;
    return character == Opponent ? Fighter(Player) : Fighter();
}

// --- how it stands ---

bool BattleController::AreBattleEndConditionsMet() const {
    // A dead or absent opponent ends nothing while others are queued, but a dead or absent player
    // always does.
    return PlayerWon || OpponentWon || PlayerFleeing || !Player || Player->Health() <= 0 ||
        ((!Opponent || Opponent->Health() <= 0) && QueuedOpponents.empty());
}

// Keeps the list free of duplicates and in the order of deaths. If the player drops to 0 and then
// the opponent does, it holds player, opponent; if the player is then healed to 5, only the
// opponent remains. Changes of other stats are ignored.
static void NoteDeath(std::vector<Fighter>& dead, const Fighter& fighter, CharacterStat stat) {
    if (stat != CharacterStat::Health || !fighter) return;
    const auto entry = std::ranges::find(dead, fighter);
    if (fighter->Health() > 0 && entry != dead.end()) dead.erase(entry);
    if (fighter->Health() == 0 && entry == dead.end()) dead.push_back(fighter);
}
void BattleController::OnPlayerCharacterStatChanged(CharacterStat stat) { NoteDeath(DeadCharacters, Player, stat); }
void BattleController::OnOpponentCharacterStatChanged(CharacterStat stat) { NoteDeath(DeadCharacters, Opponent, stat); }

// While the player is still deciding, nothing is in motion and the pause holds at once. Otherwise
// only the wish is noted, and CheckPause turns it into a pause.
void BattleController::RequestPause() {
    const bool isQuiet = _battlePhase == ::Battles::BattlePhase::Decision && !PlayerHasChosenActionThisTurn;
    IsPausing = !isQuiet;
    if (isQuiet) IsPaused = true;
}

// Awaited by the flow of the fight where it may stop. It returns at once if no pause is wanted,
// else it waits until IsPaused is cleared, be it by whoever asked for the pause or by a full
// reset.
Engine::Routine BattleController::CheckPause() {
    if (!IsPausing && !IsPaused) co_return;
    IsPausing = false;
    IsPaused = true;
    co_await Engine::Until([this] { return !IsPaused; });
}

void BattleController::ReturnAllDetachedWeaponVisuals() {
    // The list is emptied before the loop, so a second call finds nothing to give back or destroy
    // twice. A weapon whose owner is gone still loses its loose visual.
    for (const auto& weapon : std::exchange(DetachedWeaponVisualData, {})) {
        if (weapon.Character) weapon.Character->SetHandHeldEnabled(weapon.HeldInHand, true);
        if (weapon.WeaponVisual) weapon.WeaponVisual->Destroy();
    }
}

// With false, the queue, the loaded behaviours, the override messages and the match applied last
// survive, because they belong to the fight about to start. The outcome, the fighters and the
// lists of the fallen are cleared either way.
void BattleController::ResetBattleController(bool resetUnsafeThingsToResetAtStart) {
    if (resetUnsafeThingsToResetAtStart) ResetWhatWasPrepared();
    PlayerWon = OpponentWon = PlayerFleeing = _hasGivenUp = false;
    Player = nullptr;
    Opponent = nullptr;
    // Player and Opponent are already empty when this is announced, so listeners can't find the
    // former fighters there.
    SetBattlePhase(::Battles::BattlePhase::None);
    DefeatedOpponents.clear();
    ConsumedConsumables.Clear();
    DeadCharacters.clear();
    _currentActiveMatchMessage = nullptr;
    TriggeredAfterlifeCharacters.clear();
    IsPerforming = false;
    LastTurnThatEndedOrIsEnding = -1;
}

void BattleController::ResetWhatWasPrepared() {
    BattleBehavioursToLoad.clear();
    // The member is emptied first, so a behaviour that looks at it during its CleanUp finds no
    // others and can't disturb the loop.
    for (const auto& behaviour : std::exchange(LoadedBattleBehaviours, {}))
        Engine::Guard([&] { behaviour->CleanUp(); }, [this] { return Engine::PlaceOf(*this, "ResetBattleController"); });
    if (const auto keys = ::ControllerSupport::BattleInputController::Instance) keys->ResetAbilitySelection();
    // Clearing IsPaused also releases a routine that waits in CheckPause.
    IsBattleScheduled = IsPausing = IsPaused = OpponentActsFirst = false;
    if (_battlePositionController) _battlePositionController->ClearCachedPositions();
    if (_battleEnvironmentController) _battleEnvironmentController->HideFlags = BattleEnvironmentHideFlags::All;
    OverrideInitialMessage.clear();
    OverrideFinalMessage.clear();
    _previousActiveMatchMessage = nullptr;
    _activeMatchMessages.clear();
    QueuedOpponents.clear();
    _battleID.clear();
    // The two online fighters serve duels only, so a reset of the world's controller must not
    // touch them.
    for (const auto& fighter : {_pvpPlayer, _pvpOpponent})
        if (IsPvp() && fighter) fighter->ResetOnlinePlayer();
}

Engine::Ref<UI::BattleView> BattleController::View() {
    const auto interface = ::UIManager::Current();
    return interface ? interface->AccessView<UI::BattleView>() : Engine::Ref<UI::BattleView>();
}

// A duel takes its ID from the match applied last, so it is empty before the first one is applied
// and after a full reset.
std::string BattleController::BattleID() const {
    if (!IsPvp()) return _battleID;
    return _previousActiveMatchMessage ? _previousActiveMatchMessage->id : "";
}

// --- its music ---

Engine::Asset<Engine::SoundEvent> BattleController::GetMusicSoundEventForCharacter(
    const Fighter& character, bool ignoreOverrideBattle) const {
    // The checks run by rank: music that overrides battles, the duel's own, the NPC's own, an idle
    // battle combo, then the enemy type. An empty result leaves the current music playing.
    const auto musicians = ::Audio::MusicManager::Instance;
    ::Audio::MusicData top;
    const bool hasTop = musicians && musicians->TryGetTopMusicData(top);
    // ignoreOverrideBattle lifts this check only; the combo further down can still give an empty
    // result.
    if (hasTop && !ignoreOverrideBattle && top.ShouldOverrideBattle()) return {};
    if (IsPvp()) return MusicByName("BattleMusicPvp");
    if (const auto npc = Engine::RefCast<::Character::NPC>(character); npc && npc->BattleMusic()) return npc->BattleMusic();
    const auto enemy = Engine::RefCast<::Character::Enemy>(character);
    // Somebody who isn't an Enemy gets None and with it the normal battle music.
    const auto type = enemy ? enemy->EnemyType() : ::Character::EnemyType::None;
    // With a combo playing, a Normal enemy without music of his own changes nothing, while a
    // Brutal one still gets BattleMusicBrutal.
    if (hasTop && top.IsIdleBattleCombo() && type != ::Character::EnemyType::Brutal) return {};
    return GetMusicSoundEventForEnemyType(type);
}

Engine::Asset<Engine::SoundEvent> BattleController::GetMusicSoundEventForEnemyType(::Character::EnemyType type) {
    switch (type) {
        case ::Character::EnemyType::None:
        case ::Character::EnemyType::Normal:
        case ::Character::EnemyType::Boss: return MusicByName("BattleMusicNormal");
        case ::Character::EnemyType::Brutal: return MusicByName("BattleMusicBrutal");
    }
    // Reached only by a value outside the listed types; a new type needs its own case above or it
    // throws here.
    throw Engine::OutOfRangeError("type", static_cast<long long>(type));
}

}
