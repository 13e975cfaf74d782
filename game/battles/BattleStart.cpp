// How a fight begins, and how the next opponent steps in.
#include "engine/animate/Animator.h"
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/Guid.h"
#include "engine/object/Pooled.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "engine/ui/CanvasGroup.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleEnvironmentController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/battles/statuseffects/BelltowerBuffStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/EnemyStates.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/presentation/VignetteController.h"
#include "game/util/AnimatorStrings.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/EnemyCircleVisualisation.h"
#include "game/world/characters/NPCManager.h"

#include <algorithm>

namespace Battles {

using namespace ::Character::StateMachine;
using ::Audio::MusicManager, ::Audio::SoundEventReferences;
using ::Character::CharacterStat, ::Character::Enemy, ::Character::NPC;
using ::Core::Announce, ::Core::Guarded, ::Core::TryTo;
using ::Localization::LocalizationHelper;
using ::Util::Analytics, ::Util::AnimatorStrings;
using Engine::RefCast;
using Fighter = BattleController::Fighter;

static constexpr float FadeDuration = 0.5f;

static float DistanceBetween(const Fighter& a, const Fighter& b) {
    return Engine::Vector2(a->Owner().Position() - b->Owner().Position()).Length();
}

// --- who fights ---

void BattleController::StartEnemyFight(Engine::Ref<Enemy> enemy) {
    const Fighter player = ::Character::Player::Current();
    if (IsBattleActive()) return QueueOpponent({enemy, DistanceBetween(enemy, player)});
    StartFight(::Character::Player::Current(), enemy);
    enemy->ShowAggro();
    // The others are queued after StartFight has had its turn, because QueueOpponent compares each
    // candidate with Opponent, which StartFight sets unless it has to wait.
    std::vector<QueuedOpponent> others;
    GetOpponentsToQueueForEnemyFight(enemy, others);
    for (const auto& other : others) QueueOpponent(other);
}

// Those alive and on patrol or idle join; an enemy busy with anything else stays out. Null, as a
// collider without an Enemy gives it, is turned down here too.
static bool WouldJoin(const Engine::Ref<Enemy>& enemy) {
    if (!enemy || enemy->Health() <= 0) return false;
    const auto state = enemy->StateMachine()->CurrentState();
    return Engine::SharedCast<Enemies::EnemyPatrolState>(state) || Engine::SharedCast<Enemies::EnemyIdleState>(state);
}

void BattleController::GetOpponentsToQueueForEnemyFight(Engine::Ref<Enemy> enemy, std::vector<QueuedOpponent>& opponents) const {
    constexpr float FallbackRadius = 3;
    const auto circle = enemy->CircleVisualisation();
    const int layer = Engine::Layers::Find("Character");
    // If the layer isn't found and the index is negative, the search takes in all layers and
    // leaves the choice to the Enemy lookup below.
    const Engine::ContactFilter fighters{
        .Layers = layer < 0 ? Engine::LayerMask::Everything() : Engine::LayerMask::Of(layer), .WithTriggers = false};
    const Engine::PooledList<Engine::Ref<Engine::Collider>> found;
    Engine::PhysicsQueries::InCircle(enemy->Owner().Position(), circle ? circle->Radius() : FallbackRadius, fighters, *found);
    for (const auto& hit : *found) {
        const auto other = hit->Owner().Get<Enemy>();
        // An enemy with several colliders can turn up more than once, hence the look at those
        // already listed.
        const bool isKnown = std::ranges::any_of(opponents, [&](const QueuedOpponent& known) { return known.Character == other; });
        if (other != enemy && !isKnown && WouldJoin(other))
            opponents.push_back({other, DistanceBetween(other, ::Character::Player::Current())});
    }
    std::ranges::stable_sort(opponents, std::ranges::greater(), &QueuedOpponent::Distance);
    if (opponents.size() >= MaxOpponents) opponents.resize(MaxOpponents - 1);
}

static std::string Describe(const Fighter& fighter) {
    const auto npc = RefCast<NPC>(fighter);
    return Engine::Format(
        "Name:{0} GO:{1} ID:{2}", fighter->Name(), fighter->Owner().Name(), npc ? Engine::EnumName(npc->NpcID()) : "None");
}

void BattleController::QueueOpponent(QueuedOpponent opponent) {
    const Fighter fighter = opponent.Character;
    // Known means fighting now, waiting already or listed as defeated, so a beaten opponent can't
    // get back into the queue.
    const bool isKnown = fighter == Opponent || std::ranges::find(DefeatedOpponents, fighter) != DefeatedOpponents.end() ||
        std::ranges::any_of(QueuedOpponents, [&](const QueuedOpponent& queued) { return queued.Character == fighter; });
    const auto player = ::Character::Player::Current();
    if (!fighter || !player || isKnown || GetTotalOpponentsCount() >= MaxOpponents) return;
    // The disabled state, the forced puppet and the pause at the end last until someone takes them
    // back; GoBackToWork does so when a fight falls through before it begins.
    fighter->StateMachine()->SetState<DisabledState>(true);
    fighter->SetLookDirectionByTargetPosition(player->Owner().Position());
    fighter->SetForceKeepPuppet(true);
    if (const auto enemy = RefCast<Enemy>(fighter)) enemy->ShowAggro();
    QueuedOpponents.push_back(opponent);
    const auto npc = RefCast<NPC>(fighter);
    Analytics::LogToCrashlytics("Queueing opponent in Battle: " + Describe(fighter));
    // Stored now, while he still stands where the fight found him; BringInOpponent later moves him
    // to the run-in position.
    _battlePositionController->CacheOriginalPosition(fighter);
    // Farthest first, because NextOpponentRoutine takes the next one from the back. Distances 2, 5
    // and 3 become 5, 3, 2, so the one at 2 comes next; of two at the same distance the later
    // arrival steps in first.
    std::ranges::stable_sort(QueuedOpponents, std::ranges::greater(), &QueuedOpponent::Distance);
    if (!npc) return;
    // He waits for his turn, not for the end of the fight.
    std::erase(PausedNpcs, npc);
    npc->StateMachine()->SetPaused(true);
}

std::string BattleController::EnemyTypeForAnalytics(const Fighter& opponent) {
    const auto npc = RefCast<NPC>(opponent);
    return npc ? std::string(Engine::EnumName(npc->NpcID())) : opponent ? opponent->Name() : "None";
}

void BattleController::PauseAllNonBattleNpcs() {
    PausedNpcs.clear();
    if (const auto npcs = ::Character::NPCManager::Instance) npcs->AddAllEnabledNpcsToList(PausedNpcs);
    // Someone paused for another reason is left out, or UnpauseAllPausedNpcs would wake him with
    // the rest. The opponent and the queue are held and released by the fight itself, so Opponent
    // must be set before this runs.
    std::erase_if(PausedNpcs, [this](const Engine::Ref<NPC>& npc) {
        return npc->StateMachine()->Paused() || npc == Opponent ||
            std::ranges::any_of(QueuedOpponents, [&](const QueuedOpponent& queued) { return queued.Character == npc; });
    });
    for (const auto& npc : PausedNpcs) npc->StateMachine()->SetPaused(true);
}

void BattleController::UnpauseAllPausedNpcs() {
    // The list is emptied before the loop, so a second call finds nothing to release; entries that
    // vanished meanwhile are skipped.
    for (const auto& npc : std::exchange(PausedNpcs, {}))
        if (npc) npc->StateMachine()->SetPaused(false);
}

// --- the beginning ---

static void GoBackToWork(const Fighter& fighter) {
    // The pause ends first, so the state machine is running again when the initial state is
    // entered.
    fighter->StateMachine()->SetPaused(false);
    fighter->SetForceKeepPuppet(false);
    fighter->EnterInitialState();
}

// Makes its checks first, then sets up the fight and hands over to OpenFight. A refusal or delay
// returns before Player, Opponent and the phase are changed, so a fight already under way keeps
// its own.
void BattleController::StartFight(Engine::Ref<::Character::Player> player, Fighter opponent) {
    if (!player || !opponent) {
        // Whoever was to fight is gone: nobody waits for him, the next fight has its own rules, and the game can save again.
        Analytics::LogErrorToCrashlytics("Trying to start a fight without both fighters!");
        IsBattleScheduled = false;
        if (IsBattleActive()) return;  // that one has a queue and rules of its own
        for (const auto& queued : QueuedOpponents)
            if (queued.Character) GoBackToWork(queued.Character);
        return ResetWhatWasPrepared();
    }
    if (IsBattleActive()) return Analytics::LogErrorToCrashlytics("Trying to start a fight when Battle is already active!");
    // A scene may lead to a fight while its player is in a duel, whose dice are nobody else's.
    if (!IsPvp() && IsDuelUnderWay()) return StartFightLater(player, opponent);
    Analytics::OnBattleStarted(IsPvp(), EnemyTypeForAnalytics(opponent), player->Level());
    _battleStartTime = Engine::Time::Now();
    if (IsPvp()) {
        // From here on Instance names the duel's controller, so code that goes through it, such as
        // the settings panel, reaches the duel.
        Instance = PVPInstance;
        Analytics::SetSection(Analytics::SectionPvP);
        Analytics::LogToCrashlytics("Starting PVP Battle");
    } else {
        // A fight that isn't a duel gets a fresh seed from the clock; the quotient is cut to an
        // int, so its high bits are lost. A duel isn't seeded here.
        BattleRandom::SetSeed(static_cast<int>(Engine::Clock::Current().UtcTicks() / 10'000));
        _battleID = Engine::Guid::New().ToText();
        Analytics::LogToCrashlytics("Starting PVE Battle with opponent " + Describe(opponent));
    }
    const auto talks = GameDialogueRunner::Current();
    // A duel doesn't wait for the talk to end: it hides the box and goes on. Other fights are put
    // off, and StartFight later runs again from the top.
    if (talks && talks->IsDialogueRunning()) {
        if (!IsPvp()) return StartFightLater(player, opponent);
        ShowDialogueBox(false);
    }
    Analytics::LogToCrashlytics("Starting fight between " + player->Owner().Name() + " and " + opponent->Owner().Name());
    // The reset comes before the new pair, the phase and the behaviours are stored, so it can't
    // wipe them.
    ResetBattleController(false);
    Player = player;
    Opponent = opponent;
    // OpenFight reads this phase later: if it is still Setup after the opening routine, the start
    // has failed.
    SetBattlePhase(::Battles::BattlePhase::Setup);
    for (const auto type : BattleBehavioursToLoad) {
        Analytics::LogToCrashlytics("Loading Battle Behaviour: " + std::string(Engine::EnumName(type)));
        const auto behaviour = Behaviours::BattleBehaviour::GetBehaviour(type);
        if (!behaviour) continue;
        // Listed before Init runs, so a behaviour whose Init fails is in the list all the same.
        LoadedBattleBehaviours.push_back(behaviour);
        Engine::Guard([&] { behaviour->Init(); }, [&] { return "Init of " + std::string(Engine::EnumName(type)); });
    }
    Announce<::Core::Signals::OnBattleInit>(Engine::Ref<BattleController>(this));
    if (!IsPvp()) PauseAllNonBattleNpcs();
    StartRoutine(OpenFight());
    IsBattleScheduled = false;
}

void BattleController::StartFightLater(Engine::Ref<::Character::Player> player, Fighter opponent) {
    // A newer request replaces the waiting one, so two postponed fights can't both start.
    StopRoutine(_delayedStartRoutine);
    _delayedStartRoutine = StartRoutine(DelayedStartFight(player, opponent));
}

Engine::Routine BattleController::DelayedStartFight(Engine::Ref<::Character::Player> player, Fighter opponent) {
    IsBattleScheduled = true;
    // Both reasons for a delay are asked together, or the fight could start into a talk that began
    // while a duel was ending. The runner is looked up anew at each test, as it may change during
    // the wait.
    co_await Engine::Until([] {
        const auto talks = GameDialogueRunner::Current();
        return !IsDuelUnderWay() && (!talks || !talks->IsDialogueRunning());
    });
    // All checks are made again, since a fighter may have vanished or another fight begun during
    // the wait.
    StartFight(player, opponent);
}

void BattleController::ShowDialogueBox(bool isShown) {
    const auto talks = GameDialogueRunner::Current();
    const auto box = talks ? talks->CanvasGroup() : Engine::Ref<Engine::CanvasGroup>();
    if (!box) return;
    box->SetAlpha(isShown ? 1.0f : 0.0f);
    box->SetInteractable(isShown);
    box->SetBlocksHits(isShown);
    // Hidden, it must not answer to keys either.
    using ::ControllerSupport::GameInput;
    if (!isShown) GameInput::UnregisterPriorityController(talks);
    else if (talks->IsDialogueRunning()) GameInput::RegisterPriorityController(talks);
}

static void PrepareFighter(const Fighter& fighter) {
    fighter->SetCharacterStat(CharacterStat::Focus, 0);
    fighter->SetCharacterStat(CharacterStat::ReservedFocus, 0);
    fighter->ResetBuildUps();
}

void BattleController::SetOnStage(const Fighter& fighter, bool isOnStage) {
    const auto puppet = fighter ? fighter->PuppetController() : Engine::Ref<::Character::PuppetController>();
    if (!puppet) return;
    puppet->SetForceVisible(isOnStage);
    // On stage the animators run even when the puppet is out of the camera's sight; off stage they
    // are culled completely. A puppet may lack either of the two.
    for (const auto& animator : {puppet->FrontAnimator(), puppet->BackAnimator()})
        if (animator) animator->SetCulling(isOnStage ? Engine::AnimatorCulling::AlwaysAnimate : Engine::AnimatorCulling::CullCompletely);
}

void BattleController::Fade(const Fighter& fighter, float alpha, float duration) {
    if (fighter && fighter->PuppetController()) fighter->PuppetController()->Fade(alpha, duration, Engine::Ease::InOutQuad, true);
}

void BattleController::SetGravity(const Fighter& fighter) {
    if (fighter && fighter->Rigidbody2D()) fighter->Rigidbody2D()->SetGravityScale(GravityScale);
}

void BattleController::ShowTopLine(const std::string& text) {
    if (const auto view = View()) view->SetTopLabel(text, true, true);
}

// Nobody is held in a fight that couldn't begin, and nobody loses it.
Engine::Routine BattleController::OpenFight() {
    co_await Guarded(StartFightRoutine(), "StartFightRoutine");
    // Setup at this point means the routine failed or left early, as it does when a fighter
    // vanishes during the first wait. Counting both sides as winners closes the fight through
    // EndFight with no loser.
    if (_battlePhase != ::Battles::BattlePhase::Setup) co_return;
    PlayerWon = OpponentWon = true;
    EndFight();
}

Engine::Routine BattleController::StartFightRoutine() {
    if (IsPvp()) {
        // Both games must do everything in the same order.
        for (const Fighter& fighter : {GetCharacter(Contestant::First), GetCharacter(Contestant::Second)}) {
            PrepareFighter(fighter);
            fighter->SetHealth(fighter->MaxHealth());
        }
    } else {
        co_await CheckPause();
        // Unlike in a duel, the player keeps his focus, health and build-ups; just the reserved
        // focus is cleared.
        Player->SetCharacterStat(CharacterStat::ReservedFocus, 0);
        PrepareFighter(Opponent);
    }
    Player->AddListenerOnCharacterStatChanged(CharacterStat::Health, Engine::Bind<&BattleController::OnPlayerCharacterStatChanged>(this));
    WatchOpponent(true);
    if (const auto npc = RefCast<NPC>(Opponent)) npc->SetupAbilities();
    if (const auto view = View()) ::Services::Instance->UIManager()->OpenView(view);
    if (!IsPvp())
        ShowTopLine(OverrideInitialMessage.empty() ? LocalizationHelper::GetLocalizedString("Battle/Notification/EnemyEncounter")
                                                   : OverrideInitialMessage);
    SoundEventReferences::PlaySound("BattleEnemyEncounter");
    const auto musicians = MusicManager::Instance;
    const auto music = GetMusicSoundEventForCharacter(Opponent, false);
    // An opponent without music of his own doesn't stop what is playing; otherwise it falls silent
    // until PlayMusic below.
    if (music && musicians) musicians->Stop();

    for (const Fighter& fighter : {Fighter(Player), Opponent}) {
        if (fighter->Rigidbody2D()) fighter->Rigidbody2D()->SetSimulated(true);
        fighter->StateMachine()->SetState<IdleState>(true);
    }
    Player->SetAnimatorBool(AnimatorStrings::InBattle, true);
    TakeTheStage(Opponent);
    SetOnStage(Player, true);
    // Cached before RepositionBetweenCharacters, or the place chosen for the fight would be stored
    // as the original one.
    _battlePositionController->CacheOriginalPosition(Player);
    _battlePositionController->CacheOriginalPosition(Opponent);
    _battlePositionController->RepositionBetweenCharacters(Player, Opponent);
    // Both stop short.
    co_await Engine::Seconds(1);
    co_await CheckPause();
    // Either may vanish in that second. Returning leaves the phase at Setup, and OpenFight ends
    // the fight.
    if (!Player || !Opponent) co_return;

    if (musicians) musicians->TransitionToBattleLayer(1);
    if (!IsPvp()) {
        FollowStage();
        WatchScreen(true);
    }
    if (music && musicians) musicians->PlayMusic(music, MusicPriority());
    if (!IsPvp()) {
        // Queued fighters are listed although they fade out too: Fade takes them to 0 here, and
        // the list tells the environment's own fade to leave them to it.
        std::vector<Fighter> bright{Player, Opponent};
        for (const auto& queued : QueuedOpponents) {
            bright.push_back(queued.Character);
            Fade(queued.Character, 0, FadeDuration);
        }
        if (_battleEnvironmentController) _battleEnvironmentController->FadeOutEnvironment(FadeDuration, bright);
    }
    if (const auto vignette = ::Services::Instance->VignetteController)
        vignette->SetVignetteIntensityOverSeconds(vignette->battleIntensity, 1);
    if (IsPvp()) {
        co_await ShowVersusGraphic();
    } else {
        // Half a second of running within a wait of one second leaves time for both to turn and
        // draw their weapons on arrival.
        for (const Fighter& fighter : {Fighter(Player), Opponent}) RunToAnchor(fighter, FadeDuration);
        co_await Engine::Seconds(1);
        co_await CheckPause();
    }
    // Colliders and gravity wait until the runs are over, so they can't disturb fighters on the
    // way to their anchors.
    _battlePositionController->CollidersRoot()->SetActive(true);
    SetGravity(Player);
    SetGravity(Opponent);
    ShowTopLine(QueuedOpponents.empty() ? LocalizationHelper::GetLocalizedString("Battle/Notification/BattleStart") : QueueLine());
    if (const auto view = View()) view->Setup(this);
    SoundEventReferences::PlaySound("BattleCombatStart");
    IntroduceOpponent();
    TakeBlessingsAlong();
    // Behaviours, abilities, the view and the blessings are in place by now, so the first turn can
    // rely on them.
    _battleTurnManager->InitiateFirstTurn(OpponentActsFirst);
    co_await Engine::Seconds(1);
    // Whoever asks for a pause now is answered by the turn, or waits for the fight's end, which may have come already.
    co_await Engine::Until([this] { return !IsPaused; });
    if (const auto view = View()) view->ShowTopLabel(false, true);
}

void BattleController::TakeTheStage(const Fighter& fighter) {
    fighter->SetForceKeepPuppet(true);  // from afar he gets it now
    fighter->SetAnimatorBool(AnimatorStrings::InBattle, true);
    SetOnStage(fighter, true);
}

std::string BattleController::QueueLine() const {
    return LocalizationHelper::GetLocalizedString(
        "Battle/Notification/BattleStartQueue", GetCurrentOpponentNumber(), GetTotalOpponentsCount());
}

void BattleController::WatchOpponent(bool isOn) {
    if (!Opponent) return;
    // Binding the same method to the same object gives a listener equal to the one added before,
    // which removal needs. Call this with false while Opponent still names the old fighter.
    const auto listener = Engine::Bind<&BattleController::OnOpponentCharacterStatChanged>(this);
    if (isOn) Opponent->AddListenerOnCharacterStatChanged(CharacterStat::Health, listener);
    else Opponent->RemoveListenerOnCharacterStatChanged(CharacterStat::Health, listener);
}

void BattleController::IntroduceOpponent() {
    Announce<::Core::Signals::OnOpponentAppeared>(Engine::Ref<BattleController>(this), Opponent);
    const auto enemy = RefCast<Enemy>(Opponent);
    // Discovery is noted once per enemy, so the news for the brutals is raised at the first
    // meeting alone; opponents who aren't an Enemy are just announced.
    if (!enemy || enemy->Discovered) return;
    enemy->Discovered = true;
    const auto brutals = ::World::BrutalManager::Instance;
    if (brutals && brutals->GetWorldBrutalFromCharacter(enemy)) brutals->SetHasUnseenWorldBrutalUpdates(true);
}

void BattleController::TakeBlessingsAlong() {
    using StatusEffects::BelltowerBuffStatusEffect;
    // In a duel the opponent may be a player as well, so both contestants are looked at, and the
    // cast drops whoever isn't one. An effect already there is kept, not doubled.
    for (const Fighter& fighter : {GetCharacter(Contestant::First), GetCharacter(Contestant::Second)}) {
        const auto player = RefCast<::Character::Player>(fighter);
        if (!player || player->BelltowerBuff == ::World::BelltowerBuff::None ||
            player->GetStatusEffect(StatusEffects::StatusEffectId::BelltowerBuff))
            continue;
        // In a duel this is false for both sides.
        const bool staysAfterBattle = player == Player && !IsPvp();
        player->AddStatusEffect(Engine::MakeShared<BelltowerBuffStatusEffect>(player, player, player->BelltowerBuff, staysAfterBattle));
    }
}

// --- the next one ---

void BattleController::SetupNextOpponent() { StartRoutine(NextOpponentRoutine()); }

void BattleController::NoteDefeated(const Fighter& opponent) {
    if (!opponent) return;
    // A second entry would count one opponent twice, so it is reported and dropped.
    if (std::ranges::find(DefeatedOpponents, opponent) != DefeatedOpponents.end())
        Analytics::LogExceptionToCrashlytics("Trying to add an opponent to DefeatedOpponents that is already defeated!");
    else DefeatedOpponents.push_back(opponent);
}

// Whatever fails on the way, the next one steps in and the turns go on.
Engine::Routine BattleController::NextOpponentRoutine() {
    Engine::Asset<Engine::SoundEvent> oldMusic;
    TryTo("DismissOpponent", [&] {
        // Asked before the dismissal and kept for BringInOpponent, by which time Opponent is
        // somebody else.
        if (Opponent) oldMusic = GetMusicSoundEventForCharacter(Opponent, true);
        DismissOpponent();
    });
    // Who vanished meanwhile can't step in, and is free for his next life.
    std::erase_if(QueuedOpponents, [](const QueuedOpponent& queued) {
        if (!queued.Character) return true;
        // Fighters still active stay in the queue. An inactive one gets his pause and forced
        // puppet taken back here, because he is about to leave the list through which he could be
        // found.
        if (queued.Character->Owner().IsActiveInHierarchy()) return false;
        queued.Character->StateMachine()->SetPaused(false);
        queued.Character->SetForceKeepPuppet(false);
        return true;
    });
    // With nobody left the turn simply ends, and Opponent still names the dismissed one.
    if (QueuedOpponents.empty()) co_return _battleTurnManager->EndTurn();
    Opponent = QueuedOpponents.back().Character;
    QueuedOpponents.pop_back();
    co_await Guarded(BringInOpponent(oldMusic), "BringInOpponent");
    // The order of turns goes on as if nobody had been replaced: whoever was to act next acts.
    const bool firstOneActed = (_battleTurnManager->GetTurnCharacter() == Player) != OpponentActsFirst;
    // The turn is compared with Player because Opponent already names the newcomer. With
    // OpponentActsFirst false, a turn of the player's makes firstOneActed true and the step 2, and
    // a turn of the opponent's makes the step 1. With OpponentActsFirst true it is the other way
    // round.
    _battleTurnManager->IncrementTurn(firstOneActed ? 2 : 1);
    co_await Engine::Seconds(1);
    if (const auto view = View()) view->ShowTopLabel(false, true);
}

void BattleController::DismissOpponent() {
    if (const auto view = View()) {
        view->ShowCharacterBars(false);
        view->CloseCharacterPopups();
    }
    NoteDefeated(Opponent);
    if (!Opponent) return;
    SetGravity(Opponent);
    Opponent->StateMachine()->SetState<DisabledState>(true);
    Fade(Opponent, 0, FadeDuration);
    SetOnStage(Opponent, true);
    // Must happen before NextOpponentRoutine puts the newcomer into Opponent, or the listener
    // would stay on the beaten fighter.
    WatchOpponent(false);
    std::erase(DeadCharacters, Opponent);
    Opponent->ResetBuildUps();
    Opponent->ClearAllSelfOwnedStatusEffects(true, false);
}

Engine::Routine BattleController::BringInOpponent(Engine::Asset<Engine::SoundEvent> oldMusic) {
    const auto view = View();
    // Opponent already names the newcomer here, so the number before his is marked: if he is
    // number 2, the view gets 1.
    if (view) view->MarkOpponentBeaten(GetCurrentOpponentNumber() - 1);
    // Preparation and abilities have a TryTo each, so a failure in the first doesn't cost him the
    // second or his entrance.
    TryTo("PrepareFighter", [this] { PrepareFighter(Opponent); });
    if (const auto npc = RefCast<NPC>(Opponent)) TryTo("SetupAbilities", [&] { npc->SetupAbilities(); });
    WatchOpponent(true);
    const auto musicians = MusicManager::Instance;
    // Music that both opponents share plays on without a break. If the newcomer has none, the old
    // one still stops.
    if (const auto music = GetMusicSoundEventForCharacter(Opponent, false); musicians && music != oldMusic) {
        if (oldMusic) musicians->StopMusic(oldMusic, MusicPriority());
        if (music) musicians->PlayMusic(music, MusicPriority());
    }
    TakeTheStage(Opponent);
    // Set before the fade, so he appears at the run-in place and not where he was waiting.
    Opponent->Owner().SetPosition(_battlePositionController->GetOpponentRunInPosition());
    if (Opponent->Rigidbody2D()) Opponent->Rigidbody2D()->SetSimulated(true);
    Fade(Opponent, 1, FadeDuration);
    RunToAnchor(Opponent, FadeDuration);
    // The run is set while a queued NPC is still paused, so when the pause ends he starts with it
    // and not with what he did before.
    Opponent->StateMachine()->SetPaused(false);
    co_await Engine::Seconds(1);
    co_await CheckPause();
    SetGravity(Opponent);
    ShowTopLine(QueueLine());
    if (view) {
        // The bars, hidden by DismissOpponent, are filled for the newcomer before they show again.
        view->SetupOpponentBars(Opponent);
        view->ShowCharacterBars(true);
    }
    IntroduceOpponent();
}

}
