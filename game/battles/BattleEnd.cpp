// How a fight in the world ends, whoever has won.
#include "engine/animate/Animator.h"
#include "engine/object/Format.h"
#include "engine/object/Time.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "game/backend/MatchType.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleEnvironmentController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleView.h"
#include "game/battles/behaviours/StoryBattleBehaviours.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"
#include "game/character/statemachine/PatrolState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/presentation/VignetteController.h"
#include "game/progression/AchievementsManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/IntExtensions.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/environment/BloodPools.h"

#include <algorithm>

namespace Battles {

using namespace ::Character::StateMachine;
using ::Audio::MusicManager, ::Audio::SoundEventReferences;
using ::Character::CharacterCollisionPreset, ::Character::CharacterStat, ::Character::Enemy, ::Character::NPC;
using ::Core::Announce, ::Core::Guarded, ::Core::TryTo;
using ::Localization::LocalizationHelper;
using ::Util::Analytics, ::Util::AnimatorStrings;
using ::World::Dungeons::DungeonManager;
using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;
using Engine::RefCast, Engine::Vector3;
using Fighter = BattleController::Fighter;

// Gives an empty handle when there is no save manager, so callers test the result before they
// write to it.
static Engine::Shared<::SaveDataDTO> Document() {
    const auto saves = ::Core::SaveManager::Instance;
    return saves ? saves->SaveDataDTO : Engine::Shared<::SaveDataDTO>();
}

// Only starts the closing sequence and returns. The rest runs in the chosen routine, spread over
// later frames.
void BattleController::EndFight() {
    Engine::Time::SetScale(1);
    WatchScreen(false);
    StartRoutine(IsPvp() ? EndPVPFightRoutine() : EndPVEFightRoutine());
}

// Nobody is asked about a fight that is over: a duel may end while he thinks.
static Engine::Routine TakeBackAtTheEnd(Engine::Ref<BattleController> fight, Engine::Ref<::UI::ConfirmPopup> popup, int question) {
    co_await Engine::Until([fight] { return !fight->IsBattleActive() || fight->AreBattleEndConditionsMet(); });
    // The popup is shared, so its query number is compared with the one that was asked. If it has
    // moved on to another question, that one stays open.
    if (popup && popup->CurrentQuery() == question) popup->ResetAndHide();
}

// Asks only; nothing about the fight changes until the answer comes back as true and FleeNow runs.
// Without an interface or a popup the request is dropped.
void BattleController::Flee() {
    const auto interface = UIManager::Current();
    if (!interface || !interface->ConfirmPopup) return;
    const char* question = IsPvp()      ? "Battle/ConfirmForfeit/Message"
        : DungeonManager::IsInDungeon() ? "Battle/ConfirmFleeDungeon/Message"
                                        : "Battle/ConfirmFlee/Message";
    const char* yes = IsPvp() ? "Battle/ConfirmForfeit/Forfeit" : "Battle/ConfirmFlee/Flee";
    const auto popup = interface->ConfirmPopup;
    // Kept to tell whether QueryInput really put a new question up. If the number is still the
    // same afterwards, there is nothing to take back and no watcher is started.
    const int before = popup->CurrentQuery();
    popup->QueryInput(LocalizationHelper::GetLocalizedString(question),
        {this,
            [this](bool isSure) {
                if (isSure) FleeNow();
            }},
        LocalizationHelper::GetLocalizedString(yes), LocalizationHelper::GetLocalizedString("Battle/ConfirmFlee/Fight"),
        ::UI::ConfirmButtonStyle::Red);
    if (popup->CurrentQuery() != before) StartRoutine(TakeBackAtTheEnd(this, popup, popup->CurrentQuery()));
}

// Needs the Decision phase, and the turn must still be free to claim; the phase is tested first,
// so ClaimTurn is not even tried outside it. A duel is forfeited, while any other fight is lost by
// way of PlayerFleeing, which SettleOutcome turns into a win for the opponent.
void BattleController::FleeNow() {
    // The turn may have ended while he thought about it.
    if (_battlePhase != ::Battles::BattlePhase::Decision || !ClaimTurn()) return;
    if (IsPvp()) return ForfeitActivePvpMatch();
    // Set before SkipTurn, so that whatever the skipped turn leads to already finds the flag.
    PlayerFleeing = true;
    SkipTurn();
}

// --- who has won ---

void BattleController::SettleOutcome() {
    // Flight counts as a loss. Flags that were set before this call stand: the health of the
    // fighters is looked at only while neither side has won.
    if (PlayerFleeing) OpponentWon = true;
    if (PlayerWon || OpponentWon) return;
    // Health below 1 counts as dead, here and for the opponent.
    const bool playerLives = Player && Player->Health() >= 1;
    // A dead or missing opponent is not enough: with one more in the queue the other side is still
    // unbeaten.
    const bool opponentsAreBeaten = (!Opponent || Opponent->Health() < 1) && QueuedOpponents.empty();
    PlayerWon = playerLives && opponentsAreBeaten;
    // The two results cannot both come out true here. Player at 0, opponent at 0 and one queued
    // gives a win for the opponent; player at 0, opponent at 0 and an empty queue gives neither,
    // and the order of death decides below.
    OpponentWon = !playerLives && !opponentsAreBeaten;
    if (PlayerWon || OpponentWon || DeadCharacters.empty()) return;
    // Both died: who died first has lost.
    OpponentWon = DeadCharacters.front() == Player;
    PlayerWon = !OpponentWon;
}

// Takes a plain function pointer, so a test handed in cannot capture anything. With nobody
// defeated the answer is false.
bool BattleController::IsAnyDefeated(bool (*isSo)(const Fighter&)) const { return std::ranges::any_of(DefeatedOpponents, isSo); }

static bool IsGreatEnemy(const Fighter& fighter) {
    const auto npc = RefCast<NPC>(fighter);
    return npc && npc->IsGreatEnemy();
}
static bool IsBrutal(const Fighter& fighter) {
    const auto enemy = RefCast<Enemy>(fighter);
    return enemy && enemy->EnemyType() == ::Character::EnemyType::Brutal;
}

// The order of the tests matters. Flight also sets OpponentWon, so it has to be caught before the
// ordinary defeat or the player would read that he was beaten. A message set in
// OverrideFinalMessage goes before everything, and then no sound is played from here.
void BattleController::ShowOutcome() {
    const auto view = View();
    if (!OverrideFinalMessage.empty()) return ShowTopLine(OverrideFinalMessage);
    if (PlayerFleeing) return ShowTopLine(LocalizationHelper::GetLocalizedString("Battle/Notification/Fleeing"));
    // Equal flags cover two cases, both sides marked as winners and neither; they share one
    // message.
    if (PlayerWon == OpponentWon) return ShowTopLine(LocalizationHelper::GetLocalizedString("Battle/Notifications/MutualDestruction"));
    if (OpponentWon) {
        ShowTopLine(LocalizationHelper::GetLocalizedString("Battle/Notification/Defeated"));
        return SoundEventReferences::PlaySound("BattlePlayerDefeated");
    }
    // One great enemy among the defeated outranks any number of brutal ones, and the plain count
    // is shown only when there is neither. The view is tested for the notification alone, so the
    // sound is played without it too.
    if (IsAnyDefeated(IsGreatEnemy)) {
        if (view) view->ShowGreatEnemySlainNotification();
        SoundEventReferences::PlaySound("BattleGreatEnemyDefeated");
    } else if (IsAnyDefeated(IsBrutal)) {
        if (view) view->ShowBrutalSlainNotification();
        SoundEventReferences::PlaySound("BattleBrutalDefeated");
    } else {
        ShowTopLine(
            LocalizationHelper::GetLocalizedString("Battle/Notification/EnemiesDefeated", static_cast<int>(DefeatedOpponents.size())));
        SoundEventReferences::PlaySound("BattleEnemyDefeated");
    }
}

// --- everybody goes his way ---

static void PutAwayWeapons(const Fighter& fighter, bool atOnce) {
    // Puts weapons back to how the fighter normally carries them, which for some means drawn. With
    // atOnce the direct calls are used, otherwise the ones that start the change.
    const bool isDrawn = fighter->AreWeaponsUnsheathedByDefault();
    if (atOnce)
        return isDrawn ? fighter->CharacterUnsheatheWeapons(::HeldInHand::None) : fighter->CharacterSheatheWeapons(::HeldInHand::None);
    if (isDrawn) fighter->CharacterUnsheatheWeaponsStart();
    else fighter->CharacterSheatheWeaponsStart();
}

// Runs when a walk is completed and finds the walker through the state machine that owns the
// state.
static void BeginAnew(Engine::Shared<State> walk) { walk->StateMachine->Owner()->EnterInitialState(); }

// Sends a fighter off and returns without waiting. The data has to be in the state before SetState
// enters it; on arrival BeginAnew puts the walker into his initial state, so callers have nothing
// to follow up.
static void WalkTo(const Fighter& fighter, Vector3 place, CharacterCollisionPreset preset) {
    const auto walk = fighter->StateMachine()->GetState<MoveToPositionWithSpeedState>(true);
    walk->SetData(StateDataPool<MoveToPositionWithSpeedStateData>::Get()->SetData(place, ::Character::MovementSpeed::Jog, preset, false));
    fighter->StateMachine()->SetState(walk);
    walk->onStateCompleted.Add(Engine::Bind<&BeginAnew>());
}

// Three cases. An NPC who is no enemy and does not patrol goes back to his own original place and
// look direction. A patrolling one, and any fighter after the player fled or won, goes to the
// place the position controller noted. What is left, such as an enemy who beat a player who did
// not flee, is not touched.
void BattleController::RestoreOpponent(const Fighter& fighter) {
    const auto npc = RefCast<NPC>(fighter);
    const bool isEnemy = static_cast<bool>(RefCast<Enemy>(fighter));
    const bool patrols = static_cast<bool>(Engine::SharedCast<PatrolState>(fighter->StateMachine()->GetFirstValidState()));
    if (npc && !isEnemy && !patrols) {
        fighter->Owner().SetPosition(npc->OriginalPosition);
        fighter->SetLookDirection(npc->GetOriginalLookDirection());
    } else if ((npc && !isEnemy) || PlayerFleeing || PlayerWon) {
        fighter->Owner().SetPosition(_battlePositionController->GetOriginalPosition(fighter));
    } else {
        return;  // a victorious enemy stays, until all are reset
    }
    // Reached only by those who were moved above, so an enemy who stays keeps his wounds and his
    // state for now.
    fighter->SetHealth(fighter->MaxHealth());
    fighter->EnterInitialState();
}

void BattleController::RestoreOpponents() {
    // Both flags together mean that nobody is to be punished. The current opponent then walks back
    // to his place instead of being put there, and he is not healed by RestoreOpponent.
    const bool isSpared = PlayerWon && OpponentWon;
    const auto restore = [this](const Fighter& fighter) {
        // Wrapped on its own so that the state machine is unpaused even when the restoring fails;
        // otherwise the fighter would stand frozen in the world.
        TryTo("RestoreOpponent", [&] { RestoreOpponent(fighter); });
        fighter->StateMachine()->SetPaused(false);
    };
    if (Opponent && isSpared) {
        WalkTo(Opponent, _battlePositionController->GetOriginalPosition(Opponent), CharacterCollisionPreset::Disabled);
        Opponent->StateMachine()->SetPaused(false);
    } else if (Opponent) {
        restore(Opponent);
    }
    for (const auto& queued : QueuedOpponents) {
        if (!queued.Character) continue;
        restore(queued.Character);
        Fade(queued.Character, 1, 0);
    }
    for (const Fighter& defeated : DefeatedOpponents) {
        if (!defeated) continue;
        // The defeated need more than the queued: besides place and visibility they get their
        // gravity setting and their usual weapons back, having fallen in the fight.
        restore(defeated);
        Fade(defeated, 1, 0);
        SetGravity(defeated);
        PutAwayWeapons(defeated, true);
    }
}

// Moves the player while the screen is dark, for the cases in which he did not win. The light is
// not brought back here: BringBackWorld does that, or leaves it to others when StaysWhereHeFell
// holds.
Engine::Routine BattleController::LeaveThroughDarkness() {
    if (const auto interface = UIManager::Current()) co_await interface->FadeOut(1);
    if (!Player) co_return;
    Player->CharacterSheatheWeapons(::HeldInHand::None);
    const auto dungeons = DungeonManager::Instance;
    if (PlayerFleeing && DungeonManager::IsInDungeon() && dungeons->StagingPosition()) {
        // From there the dungeon sends him home.
        Player->Owner().SetPosition(dungeons->StagingPosition()->Position());
        Player->SetAnimatorBool(AnimatorStrings::InBattle, false);
    } else if (PlayerFleeing) {
        Player->Owner().SetPosition(_battlePositionController->GetRespawnPosition());
        Player->EnterInitialState();
        Player->SetAnimatorBool(AnimatorStrings::InBattle, false);
    } else if (!StaysWhereHeFell()) {
        Player->Owner().SetPosition(_battlePositionController->GetRespawnPosition());
        Player->Heal(Player->MaxHealth(), true, false);
        Player->EnterInitialState();
        if (const auto npcs = ::Character::NPCManager::Instance) npcs->ResetEnemiesImmediately(true);
    }
    co_await Engine::Seconds(0.5);
}

void BattleController::BringBackWorld() {
    // After a victory the change is seen, so camera and surroundings take a second. Otherwise they
    // jump back with no transition.
    const float duration = IsVictory() ? 1.0f : 0.0f;
    TryTo("FollowPlayer", [duration] {
        const auto cameras = ::CameraStuff::CameraController::Instance;
        if (!cameras) return;
        const auto preset = cameras->GetCameraPreset(::CameraStuff::CameraPresetID::Main);
        cameras->DOOrthographicSize(preset.OrthographicSize(), duration);
        cameras->DOOffset(preset.Offset(), duration);
        if (const auto player = ::Character::Player::Current()) cameras->DOFollow(player->GetLookAtTransform(), duration);
    });
    // Whoever leads him on from here brings the light back himself.
    if (const auto interface = UIManager::Current(); interface && !IsVictory() && !StaysWhereHeFell()) interface->FadeIn(1);
    TryTo("FadeInEnvironment", [this, duration] {
        if (_battleEnvironmentController) _battleEnvironmentController->FadeInEnvironment(duration);
    });
    TryTo("CloseView", [] {
        const auto view = View();
        if (!view) return;
        UIManager::Current()->CloseView(view);
        view->ResetView();
    });
    TryTo("ReturnAllDetachedWeaponVisuals", [this] { ReturnAllDetachedWeaponVisuals(); });
}

// True in a dungeon, or when one of the loaded behaviours is an AlaricBattleBehaviour. Three
// places depend on it together: a beaten player is not sent to the respawn place, the screen is
// not lit again, and the death is not counted.
bool BattleController::StaysWhereHeFell() const {
    return DungeonManager::IsInDungeon() || std::ranges::any_of(LoadedBattleBehaviours, [](const auto& behaviour) {
        return static_cast<bool>(Engine::SharedCast<Behaviours::AlaricBattleBehaviour>(behaviour));
    });
}

// Each part is done whatever became of those before it, and of the player: a fight that is over holds nobody.
Engine::Routine BattleController::EndPVEFightRoutine() {
    // The listener goes first, because later steps change his health, such as SetHealth(1) for a
    // winner at 0 or Heal after a defeat, and those changes must not be taken for events of the
    // fight.
    if (Player)
        Player->RemoveListenerOnCharacterStatChanged(
            CharacterStat::Health, Engine::Bind<&BattleController::OnPlayerCharacterStatChanged>(this));
    WatchOpponent(false);
    // Must come before all that follows, since message, exit, rewards and the final log read the
    // flags it sets.
    SettleOutcome();
    // Looked up once, while the opponent is at hand. The same asset is stopped in TellOutcome, and
    // it decides further down whether music is started again.
    const auto music = Opponent ? GetMusicSoundEventForCharacter(Opponent, true) : Engine::Asset<Engine::SoundEvent>();
    co_await Guarded(TellOutcome(music), "TellOutcome");
    co_await Guarded(LeaveStage(), "LeaveStage");
    BringBackWorld();
    if (const auto musicians = MusicManager::Instance; music && musicians) musicians->Play();
    if (Player) co_await Guarded(SettleAccounts(), "SettleAccounts");
    UnpauseAllPausedNpcs();
    // Goes before the reset, because it works through Opponent and the lists of defeated and
    // queued fighters. The signal after it is sent before the reset too, so that listeners can
    // still read how the fight ended.
    TryTo("ReleaseFighters", [this] { ReleaseFighters(); });
    Announce<::Core::Signals::OnBattleFinished>(Engine::Ref<BattleController>(this), ::Backend::MatchType::FRIENDLY);
    Analytics::LogToCrashlytics(
        Engine::Format("PVE Battle Finished - PlayerWon:{0} OpponentWon:{1} PlayerFleeing:{2}", PlayerWon, OpponentWon, PlayerFleeing));
    // Asked before the reset, so the answer does not hang on what the reset leaves of the list.
    // The save itself waits until afterwards and so includes the loot and experience given above.
    const bool isSavedHere = LoadedBattleBehaviours.empty();  // a fight of the story leaves that to the story
    ResetBattleController(true);
    if (const auto saves = ::Core::SaveManager::Instance; saves && isSavedHere) saves->AutoSave();
    ::Services::Instance->LastDialogueEndOrBattleEndTime = static_cast<float>(Engine::Time::UnscaledNow());
    if (const auto interface = UIManager::Current()) interface->UpdateHUDVisibility();
}

Engine::Routine BattleController::TellOutcome(Engine::Asset<Engine::SoundEvent> music) {
    if (const auto vignette = ::Services::Instance->VignetteController) vignette->SetVignetteIntensityToPlayerArea(1);
    Analytics::OnBattleCompleted(false, EnemyTypeForAnalytics(Opponent), Player ? Player->Level() : 0, PlayerWon,
        static_cast<float>(Engine::Time::Now() - _battleStartTime));
    if (IsVictory()) {
        NoteDefeated(Opponent);
        if (const auto save = Document()) save->wonPveFights = AddWithinLimits(save->wonPveFights, 1);
        if (const auto view = View()) view->MarkOpponentBeaten(GetCurrentOpponentNumber() - 1);
    }
    if (Player && PlayerWon) {
        // A winner can be at 0 when both fell and the opponent died first. He gets 1 health so
        // that he does not leave his own victory dead.
        if (Player->Health() == 0) Player->SetHealth(1);
        Player->CharacterSheatheWeaponsStart();
    }
    if (OpponentWon && Opponent) PutAwayWeapons(Opponent, false);
    // He runs 5 units to the left while the message is shown; that is only for show, as
    // LeaveThroughDarkness then puts him where he belongs. His InBattle flag stays set during the
    // run and is cleared there.
    if (Player && PlayerFleeing) {
        SetGravity(Player);
        WalkTo(Player, Player->Owner().Position() + Vector3(-5, 0, 0), CharacterCollisionPreset::Battle);
    } else if (Player) {
        Player->SetAnimatorBool(AnimatorStrings::InBattle, false);
    }
    if (Opponent) Opponent->SetAnimatorBool(AnimatorStrings::InBattle, false);
    for (const Fighter& defeated : DefeatedOpponents)
        if (defeated) defeated->SetAnimatorBool(AnimatorStrings::InBattle, false);

    ShowOutcome();
    if (const auto musicians = MusicManager::Instance) {
        ::Audio::MusicData top;
        // Playback is stopped as a whole only if this fight's music is on top; music that
        // something else has put above it plays on. The entry of the fight is removed either way.
        if (music && musicians->TryGetTopMusicData(top) && top.SoundEvent == music) musicians->Stop();
        if (music) musicians->StopMusic(music, MusicPriority());
        musicians->TransitionToIdleLayer(1);
    }
    // Leaves time for the message, in the same order of rank as ShowOutcome: 4.75 seconds for a
    // great enemy, 2.75 for a brutal one, else 1. The outcome is not asked, so a fight lost after
    // a great enemy fell also waits 4.75.
    co_await Engine::Seconds(IsAnyDefeated(IsGreatEnemy) ? 4.75 : IsAnyDefeated(IsBrutal) ? 2.75 : 1);
}

Engine::Routine BattleController::LeaveStage() {
    SetGravity(Player);
    SetGravity(Opponent);
    _battlePositionController->CollidersRoot()->SetActive(false);
    // A winner walks back in full view, and the routine goes on while he is still walking.
    // Everybody else leaves behind a dark screen, and that is waited for, so opponents are
    // restored unseen.
    if (Player && PlayerWon) WalkTo(Player, _battlePositionController->GetOriginalPosition(Player), CharacterCollisionPreset::Disabled);
    else co_await Guarded(LeaveThroughDarkness(), "LeaveThroughDarkness");
    if (OpponentWon) {
        RestoreOpponents();
    } else {
        // The beaten are not put back when the opponent has not won. They are held in
        // DisabledState until SettleAccounts lays them out.
        for (const Fighter& defeated : DefeatedOpponents) {
            if (!defeated) continue;
            SetGravity(defeated);
            defeated->StateMachine()->SetState<DisabledState>(true);
        }
    }
}

Engine::Routine BattleController::SettleAccounts() {
    if (IsVictory()) {
        bool hasChest = false;
        // If the check fails, hasChest stays false and SpawnLoot gets true, the same as when there
        // is no chest.
        TryTo("CheckGivePremiumChest", [&] { hasChest = CheckGivePremiumChest(); });
        TryTo("SpawnLoot", [&] { SpawnLoot(!hasChest); });
        Fade(Opponent, 0, 0.5f);
        // A little longer than the fade of 0.5 seconds, so the opponent is gone from sight before
        // LayOut moves him.
        co_await Engine::Seconds(0.6);
    }
    if (PlayerWon)
        for (const Fighter& defeated : DefeatedOpponents)
            if (defeated) TryTo("LayOut", [&] { LayOut(defeated); });
    if (IsVictory()) {
        // Done before the signal, so its listeners meet opponents whose OnDefeat has already run.
        // One that fails does not keep the others from theirs.
        for (const Fighter& defeated : DefeatedOpponents)
            if (defeated) TryTo("OnDefeat", [&] { defeated->OnDefeat(); });
        Announce<::Core::Signals::OnOpponentsDefeated>(Engine::Ref<BattleController>(this), DefeatedOpponents);
        TryTo("OnVictory", [&] { Player->OnVictory(); });
        TryTo("GiveXpReward", [&] { GiveXpReward(); });
        TryTo("ReplaceConsumables", [&] { ReplaceConsumables(); });
    } else if (OpponentWon && !PlayerWon) {
        // Flight ends up here as well, since it set OpponentWon. It brings OnDefeat but no death:
        // that is counted only for somebody who neither fled nor stays where he fell.
        TryTo("OnDefeat", [&] { Player->OnDefeat(); });
        if (Opponent) TryTo("OnVictory", [&] { Opponent->OnVictory(); });
        if (!PlayerFleeing && !StaysWhereHeFell()) CountDeath();
    }
    ::Character::Player::Current()->AutoEquipConsumables();
}

// The body goes back to the place held before the fight and the blood is spawned there, not on the
// stage. An enemy is despawned; another NPC is faded in again, because he lives on in the world.
void BattleController::LayOut(const Fighter& defeated) {
    const Vector3 place = _battlePositionController->GetOriginalPosition(defeated);
    defeated->Owner().SetPosition(place);
    PutAwayWeapons(defeated, true);
    if (const auto pools = ::World::BloodPoolManager::Instance) pools->SpawnBloodPool(place);
    if (const auto enemy = RefCast<Enemy>(defeated)) enemy->ForceDespawn();
    else Fade(defeated, 1, 0.5f);
}

// Refills each slot emptied during the fight, first with an item of the same consumable type and
// failing that with any consumable the slot accepts. If nothing fits, the slot is left as it is.
void BattleController::ReplaceConsumables() {
    const auto player = ::Character::Player::Current();
    for (const auto& [used, slot] : ConsumedConsumables) {
        const auto fits = [slot = slot](const Engine::Shared<PersistentItem>& item) {
            // Only items that are in no slot are considered, so one slot is not filled by robbing
            // another.
            return item->equippedInSlot == ::ItemSlotType::None && item->item && item->item->ItemType == ItemType::Consumable &&
                item->CanBeEquippedInSlot(slot);
        };
        const auto isSameKind = [&, used = used](const Engine::Shared<PersistentItem>& item) {
            return fits(item) && item->item->GetConsumableType() == used->item->GetConsumableType();
        };
        auto found = std::ranges::find_if(player->Inventory, isSameKind);
        if (found == player->Inventory.end()) found = std::ranges::find_if(player->Inventory, fits);
        // The handle is copied out first, because found points into Inventory and would be lost if
        // EquipItem changed that list.
        if (found != player->Inventory.end()) player->EquipItem(Engine::Shared<PersistentItem>(*found), slot, true);
    }
}

void BattleController::CountDeath() {
    // The penalty does not depend on the save document; counter, achievement and explanation do.
    TakeDeathPenalty();
    const auto save = Document();
    if (!save) return;
    // Read before the counter goes up: at 0 this is the first death and is explained in a popup,
    // at 1 or more it is not.
    const bool isFirst = save->playerDeaths == 0;
    save->playerDeaths = AddWithinLimits(save->playerDeaths, 1);
    ::Achievements::AchievementsManager::EvaluateAchievement(::Achievements::Achievement::ACH_DIE);
    const auto interface = UIManager::Current();
    if (isFirst && interface && interface->ConfirmPopup)
        interface->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("Battle/Notification/FirstDeath"), {},
            ::UI::ConfirmPopup::OkLocalizedString().Get(), "", ::UI::ConfirmButtonStyle::Green);
}

// The steps that may fail are wrapped one by one, so the fighter is taken off the stage whatever
// happened to his effects.
void BattleController::ReleaseFighter(const Fighter& fighter, bool canPreserveStatusEffects) {
    TryTo("ResetBuildUps", [&] { fighter->ResetBuildUps(); });
    // An enemy gets his passives anew for each fight.
    if (const auto npc = RefCast<NPC>(fighter)) TryTo("CleanUpPassives", [&] { npc->CleanUpPassiveSkillInstances(); });
    TryTo("ClearAllSelfOwnedStatusEffects", [&] { fighter->ClearAllSelfOwnedStatusEffects(canPreserveStatusEffects, false); });
    SetOnStage(fighter, false);
    if (fighter != Player) fighter->SetForceKeepPuppet(false);
}

// The current opponent may also be in one of the lists. He is skipped there, or he would be
// released twice, the second time with leave to preserve status effects, which he alone is denied.
// Empty entries are logged and passed over.
void BattleController::ReleaseFighters() {
    if (Player) ReleaseFighter(Player, true);
    if (Opponent) ReleaseFighter(Opponent, false);
    for (const Fighter& defeated : DefeatedOpponents) {
        if (!defeated) Analytics::LogExceptionToCrashlytics("Defeated opponent was null");
        else if (defeated != Opponent) ReleaseFighter(defeated, true);
    }
    for (const auto& queued : QueuedOpponents) {
        if (!queued.Character) Analytics::LogExceptionToCrashlytics("Queued opponent was null");
        else if (queued.Character != Opponent) ReleaseFighter(queued.Character, true);
    }
}

}
