/*
 * Plays the story that follows a battle as one routine, in which Play awaits five steps in order.
 * The steps change things that outlast them: the darkness, the camera's damping, the order of the
 * talk canvas, the stranger's puppet and a saved story value. For each of these a member remembers
 * that it is still changed, and OnStopped reads those members to put back what is open, whichever
 * step was reached. A step that changes another lasting thing needs such a member too.
 */
#include "game/world/scripting/PostAlaricBattleCutscene.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Canvas.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/MoveToPositionOverTimeState.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestManager.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/AnimatorStrings.h"
#include "game/world/scripting/BiteCutscene.h"
#include "game/world/scripting/YarnEventTriggerManager.h"

#include <limits>

REFLECT(World::Cutscenes::PostAlaricBattleCutscene, World::Cutscenes::Cutscene)
    FIELD(_alaricSpawnYarnBool)
    FIELD(_playerWakeUpTargetPosition)
    FIELD(_stranger)
    FIELD(_rat)
    FIELD(_strangerMoveTargetPosition)
    FIELD(_ratMoveTargetPosition)
    FIELD(_strangerMovementDuration)
    FIELD(_ratMovementDuration)
    FIELD(_delayBeforeFadeInAfterFight)
    FIELD(_fadeInAfterFightDuration)
    FIELD(_timeAfterKneelStartToStartDialogue)
    FIELD(_strangerDialogueToStartOnArrival)
    FIELD(_fadeOutAfterStrangerDialogueDuration)
    FIELD(_timeAfterHopeDialogueToFadeIn)
    FIELD(_timeToFadeInAfterFadeOut)
    FIELD(_timeAfterRatWalkToStartDialogue)
    FIELD(_ratDialogueToStartOnArrival)
    FIELD(_ratBiteEventTriggerName)
    FIELD(_ratBiteVignetteIntensity)
    FIELD(_ratBiteVignetteColor)
    FIELD(_ratBiteVignetteInSeconds)
    FIELD(_ratBiteVignetteStaySeconds)
    FIELD(_ratBiteVignetteOutSeconds)
    FIELD(_timeAfterRatDialogueBeforeTeleportToDuraruruvu)
    FIELD(_timeToFadeOutBeforeTeleportToDuraruruvu)
    FIELD(_teleportToDuraruruvuPosition)
    FIELD(_delayBeforeFadeInAfterTeleportToDuraruruvu)
    FIELD(_timeToFadeInAfterTeleportToDuraruruvu)
    FIELD(_playerWalkToTargetAtDuraruruvu)
    FIELD(_playerWalkToTargetAtDuraruruvuDuration)
    FIELD(_dialogueToStartAfterTeleportToDuraruruvu)
    FIELD(_questIdToProgress)
END

namespace World::Cutscenes {

namespace States = ::Character::StateMachine;
using ::CameraStuff::CameraController;
using ::Core::Signals::Signals;
using ::Util::AnimatorStrings, ::Util::YarnEventTriggerManager;

static constexpr int Highest = std::numeric_limits<std::int16_t>::max();  // of all canvases

static Engine::Ref<::Character::Player> Player() { return ::Services::Instance->Player; }

// The routine carries the whole scene, so there is no sequence to hand back.
std::optional<Engine::Sequence> PostAlaricBattleCutscene::StartCinematicSequence() {
    PlayRoutine(Play());
    return {};
}

Engine::Routine PostAlaricBattleCutscene::Play() {
    // The scene may be started while the battle is still winding up, and the steps below move the
    // player.
    co_await Engine::Until([] { return !::Battles::BattleController::IsAnyBattleActive(); });
    co_await StrangerComes();
    co_await StrangerSpeaks();
    co_await RatComes();
    co_await FirstBite();
    co_await BackToDuraruruvu();
}

// --- a stranger ---

Engine::Routine PostAlaricBattleCutscene::StrangerComes() {
    _isDark = true;  // the lost fight has left it so
    _hud.Hide();
    Player()->Owner().SetPosition(_playerWakeUpTargetPosition->Position());
    _stranger->Owner().SetActive(true);
    KeepStranger(true);
    // The puppet may come only some time after the activation, and the walk and the kneeling wait
    // for it.
    co_await Engine::Until([this] { return static_cast<bool>(_stranger->PuppetController()); });
    // This is set before the saved value changes. From here until the end of FirstBite a stop
    // writes the value back to true.
    _hasSentAlaricAway = true;
    ::Core::SaveManager::Instance->SetValue(_alaricSpawnYarnBool, false);
    co_await Engine::NextFrame();

    co_await Engine::Seconds(_delayBeforeFadeInAfterFight);
    // He sets out a frame before the light returns, so he is already walking when he is seen.
    StartWalk(_stranger, _strangerMoveTargetPosition, _strangerMovementDuration);
    co_await Engine::NextFrame();
    Lighten(_fadeInAfterFightDuration);
    co_await EndOfWalk(_stranger);
    _stranger->StateMachine()->SetState<States::IdleState>(true);
    co_await Engine::NextFrame();
    _stranger->SetAnimatorBool(AnimatorStrings::Kneel, true);
    co_await Engine::Seconds(_timeAfterKneelStartToStartDialogue);
}

Engine::Routine PostAlaricBattleCutscene::StrangerSpeaks() {
    co_await Talk(_strangerDialogueToStartOnArrival);
    // This one is awaited, unlike Lighten: the next words must not begin before the picture is
    // dark.
    co_await Darken(_fadeOutAfterStrangerDialogueDuration);
    // His words are all that there is: they lie above the darkness.
    PutTalksOnTop(true);
    co_await Talk("mq1003_stranger_02");
    PutTalksOnTop(false);

    const auto player = Player();
    // The player is healed and put on his knees in the dark; the light returns only in RatComes.
    player->SetHealth(player->MaxHealth());
    player->StateMachine()->SetState<States::PlayerMovementState>(true);
    player->SetAnimatorBool(AnimatorStrings::Kneel, true);
    co_await Engine::Seconds(_timeAfterHopeDialogueToFadeIn);
}

// --- a rat ---

Engine::Routine PostAlaricBattleCutscene::RatComes() {
    // The puppet is released before he is deactivated. This also clears the mark, so OnStopped has
    // nothing more to do for him.
    KeepStranger(false);
    _stranger->Owner().SetActive(false);
    _rat->Owner().SetActive(true);
    // Whatever changes with this signal gets a frame of darkness before the light comes back.
    Signals::Get<::Core::Signals::OnPlayerBecomeVampire>().Dispatch();
    co_await Engine::NextFrame();

    StartWalk(_rat, _ratMoveTargetPosition, _ratMovementDuration);
    Lighten(_timeToFadeInAfterFadeOut);
    // Fade and walk run at the same time. With a fade of 2 seconds and a walk of 3, the next line
    // waits for the 1 second that is left.
    co_await Engine::Seconds(_timeToFadeInAfterFadeOut);
    co_await EndOfWalk(_rat);
    _rat->StateMachine()->SetState<States::IdleState>(true);
    _rat->SetLookDirection(::Character::LookDirection::SouthWest);
    co_await Engine::Seconds(_timeAfterRatWalkToStartDialogue);
}

Engine::Routine PostAlaricBattleCutscene::FirstBite() {
    // The listener must be there before the talk begins, since the event can come while it runs.
    // OnStopped removes it.
    YarnEventTriggerManager::AddListener(_ratBiteEventTriggerName, Engine::Bind<&PostAlaricBattleCutscene::DoRatBite>(this));
    co_await Talk(_ratDialogueToStartOnArrival);
    Player()->TryLevelUpSkill(::Skills::SkillID::Bite);
    ::Services::Instance->NotificationsManager->AddNotification(
        ::Localization::LocalizationHelper::GetLocalizedString("Notifications/BiteUnlocked"));
    ::Services::Instance->QuestManager->ProgressQuest(_questIdToProgress);
    // The quest has moved on, so from here a stop no longer brings him back.
    _hasSentAlaricAway = false;
    co_await Engine::Seconds(_timeAfterRatDialogueBeforeTeleportToDuraruruvu);
}

void PostAlaricBattleCutscene::DoRatBite() {
    Kill(_rat);
    // The effect runs as a routine of its own, because this is a plain callback and can't wait for
    // it.
    StartRoutine(ShowBite({_ratBiteVignetteIntensity, _ratBiteVignetteColor, _ratBiteVignetteInSeconds, _ratBiteVignetteStaySeconds,
        _ratBiteVignetteOutSeconds}));
}

// --- home ---

Engine::Routine PostAlaricBattleCutscene::BackToDuraruruvu() {
    const auto player = Player();
    player->SetAnimatorBool(AnimatorStrings::Kneel, false);
    // Without damping the camera is at the new place at once and doesn't glide there after the
    // player. The damping returns just before the light does.
    SetDamped(false);
    co_await Darken(_timeToFadeOutBeforeTeleportToDuraruruvu);
    player->Owner().SetPosition(_teleportToDuraruruvuPosition->Position());
    co_await Engine::Seconds(_delayBeforeFadeInAfterTeleportToDuraruruvu);
    SetDamped(true);
    Lighten(_timeToFadeInAfterTeleportToDuraruruvu);
    StartWalk(player, _playerWalkToTargetAtDuraruruvu, _playerWalkToTargetAtDuraruruvuDuration);
    // The talk after this walk is started but not awaited, so the routine ends while it begins.
    co_await EndOfWalk(player);
    ::Services::Instance->DialogueRunner->StartDialogue(_dialogueToStartAfterTeleportToDuraruruvu);
}

// --- steps ---

void PostAlaricBattleCutscene::StartWalk(const Who& who, const Place& place, float seconds) {
    // EndOfWalk asks the same machine for the same kind of state, so the two must be changed
    // together.
    const auto walk = who->StateMachine()->GetState<States::MoveToPositionOverTimeState>(true);
    walk->SetData(States::StateDataPool<States::MoveToPositionOverTimeStateData>::Get()->SetData(
        place->Position(), seconds, ::Character::CharacterCollisionPreset::Disabled));
    who->StateMachine()->SetState(Engine::Shared<States::State>(walk));
}

// The character is taken by value, because the routine goes on after the call has returned and a
// reference might no longer be valid. The same holds for the node in Talk.
Engine::Routine PostAlaricBattleCutscene::EndOfWalk(Who who) {
    co_await who->StateMachine()->GetState<States::MoveToPositionOverTimeState>(true)->YieldInstruction();
}

Engine::Routine PostAlaricBattleCutscene::Talk(std::string node) {
    const auto talks = ::Services::Instance->DialogueRunner;
    talks->StartDialogue(node);
    // The talk gets a frame to begin. Otherwise it might not count as running yet, and the wait
    // would be over at once.
    co_await Engine::NextFrame();
    co_await Engine::Until([=] { return !talks->IsDialogueRunning(); });
}

Engine::Routine PostAlaricBattleCutscene::Darken(float seconds) {
    // The mark is set before the fade, so a stop halfway through still brings the light back.
    _isDark = true;
    co_await ::UIManager::Current()->FadeOut(seconds);
}
void PostAlaricBattleCutscene::Lighten(float seconds) {
    _isDark = false;
    ::UIManager::Current()->FadeIn(seconds);
}

void PostAlaricBattleCutscene::KeepStranger(bool keeps) {
    _keepsStranger = keeps;
    _stranger->SetForceKeepPuppet(keeps);
}

void PostAlaricBattleCutscene::PutTalksOnTop(bool onTop) {
    const auto canvas = ::Services::Instance->DialogueRunner->Canvas();
    // An order of 5 is kept here while the canvas goes to 32767, and the call with false sets it
    // to 5 again. That call needs a kept order, so it must follow one with true; OnStopped checks
    // for this.
    if (onTop) _talksOrder = canvas->SortingOrder();
    canvas->SetSortingOrder(onTop ? Highest : *_talksOrder);
    if (!onTop) _talksOrder.reset();
}

void PostAlaricBattleCutscene::SetDamped(bool isDamped) {
    // The mark is the reverse of the argument: it says that there is something to put back.
    _isUndamped = !isDamped;
    if (isDamped) CameraController::Instance->ResetDamping();
    else CameraController::Instance->SetDamping(0);
}

void PostAlaricBattleCutscene::OnStopped() {
    YarnEventTriggerManager::RemoveListener(_ratBiteEventTriggerName, Engine::Bind<&PostAlaricBattleCutscene::DoRatBite>(this));
    // He is sent away here only if the scene stopped before RatComes did it.
    if (_keepsStranger && _stranger) {
        KeepStranger(false);
        _stranger->Owner().SetActive(false);
    }
    // The story can't go on without it: the player must meet him once more.
    if (std::exchange(_hasSentAlaricAway, false)) ::Core::SaveManager::Instance->SetValue(_alaricSpawnYarnBool, true);
    // The scene may also stop while the game is being taken down, so services and player are
    // checked before they are used.
    if (::Services::Instance && Player()) Player()->SetAnimatorBool(AnimatorStrings::Kneel, false);
    if (_talksOrder && ::Services::Instance && ::Services::Instance->DialogueRunner) PutTalksOnTop(false);
    if (_isUndamped && CameraController::Instance) SetDamped(true);
    // No fade here: with 0 seconds the picture is back at once.
    if (_isDark && ::UIManager::Current()) Lighten(0);
    _hud.Show();
}

}
