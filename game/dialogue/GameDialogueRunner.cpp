/*
 * Checks and starts talks, then answers the base runner's events to prepare the world and to
 * restore it. A start with a character may first pass through the cutscene that moves the player.
 * While a talk runs, this is registered for priority input, the first line sets the camera by who
 * speaks, and completed nodes are marked in the save. The end puts the flags of the talk back,
 * then the camera and the player if no battle is active. A change of language during a talk shows
 * the current line or options again.
 */
#include "game/dialogue/GameDialogueRunner.h"

#include "engine/device/CrashReports.h"
#include "engine/dialogue/LineView.h"
#include "engine/dialogue/OptionsListView.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/text/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/dialogue/YarnBridge.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/characters/ProxyDialogueNpc.h"
#include "game/world/scripting/GlobalGenericMovePlayerToNpcDialoguePositionCutscene.h"

REFLECT(GameDialogueRunner, Engine::DialogueRunner)
    FIELD(_canvas)
    FIELD(_canvasGroup)
    FIELD(_inputPriority)
END

using ::CameraStuff::CameraController, ::CameraStuff::CameraPresetID;
using ControllerSupport::GameInput;
using ::Core::SaveManager;

static void LeaveBreadcrumb(const std::string& text) { Engine::CrashReports::Get().Breadcrumb(text); }

GameDialogueRunner::GameDialogueRunner() : DialogueCameraEase(Engine::Ease::InOutSine) {}

Engine::Ref<GameDialogueRunner> GameDialogueRunner::Current() {
    return ::Services::Instance ? ::Services::Instance->DialogueRunner : Engine::Ref<GameDialogueRunner>();
}

bool GameDialogueRunner::IsDialogueScheduledOrRunning() {
    const auto runner = GameDialogueRunner::Current();
    return runner && (runner->IsDialogueScheduled || runner->IsDialogueRunning());
}

bool GameDialogueRunner::HasJustEnded() {
    // In seconds of unscaled time, so slowed game time doesn't stretch it: after an end at 20.0
    // the result is true at 20.6 and false at 21.0. The initial -1 of _endedAt means that no talk
    // has ended yet.
    constexpr double Moment = 1;
    const auto runner = GameDialogueRunner::Current();
    return runner && runner->_endedAt >= 0 && Engine::Time::UnscaledNow() - runner->_endedAt < Moment;
}

void GameDialogueRunner::OnCreated() {
    SetVariableStorage(Engine::Ref<Engine::DialogueStorage>(SaveManager::Instance));
    DialogueRunner::OnCreated();
}

void GameDialogueRunner::OnStarted() {
    DialogueRunner::OnStarted();
    DialogueStarted.Add(Engine::Bind<&GameDialogueRunner::OnDialogueStart>(this));
    DialogueComplete.Add(Engine::Bind<&GameDialogueRunner::OnDialogueFinished>(this));
    NodeStarted.Add(Engine::Bind<&GameDialogueRunner::OnNodeStart>(this));
    NodeComplete.Add(Engine::Bind<&GameDialogueRunner::OnNodeComplete>(this));
    // Removing first keeps a repeated start from reacting twice to one change.
    Engine::Localization::SelectedLocaleChanged.AddAfterRemoving(Engine::Bind<&GameDialogueRunner::OnLocaleChanged>(this));
}

void GameDialogueRunner::OnDestroyed() {
    // When the world closes in the middle of a talk, OnDialogueFinished can return before its own
    // unregistering, so it is done here too.
    GameInput::UnregisterPriorityController(this);
    DialogueRunner::OnDestroyed();
}

// --- beginning and end ---

void GameDialogueRunner::StartDialogue(std::string startNode, Engine::Ref<::Character::NPC> npc, bool canMovePlayer) {
    const auto steps = ::World::Cutscenes::GlobalGenericMovePlayerToNpcDialoguePositionCutscene::Instance;
    // Checked before the cutscene, so that the player isn't moved for a talk that can't start.
    if (!CanStart(startNode)) return;
    const auto distance = [&] {
        return Engine::Vector2::Distance(::Character::Player::Current()->Owner().Position(), npc->Owner().Position());
    };
    // The order matters: distance reads the character, so it is called only once npc is known to
    // exist. With a limit of 3, a player at 2 goes through the cutscene, while at 3 or more the
    // talk starts at once.
    if (!npc || !canMovePlayer || !steps || distance() >= steps->MovePlayerIfLessThanDistance()) return StartDialogue(std::move(startNode));
    // The cutscene gets its character and node before it starts; startNode is moved from and no
    // longer usable here.
    steps->SetData(npc, std::move(startNode));
    steps->StartCutscene();
}

void GameDialogueRunner::StartDialogue(std::string startNode) {
    if (!CanStart(startNode)) return;
    YarnBridge::RecordedCinematicCameraDataBeforeMove.reset();
    LeaveBreadcrumb("Starting Dialogue Node: " + startNode);
    DialogueRunner::StartDialogue(std::move(startNode));
}

Engine::Routine GameDialogueRunner::StartDialogueAndWaitForItToFinish(std::string startNode) {
    StartDialogue(std::move(startNode));
    // A frame passes before the first check. If the start was refused, this ends right after it,
    // unless another talk runs, which is then waited out.
    co_await Engine::NextFrame();
    co_await Engine::EndOfFrame();
    co_await Engine::Until([this] { return !IsDialogueRunning(); });
}

void GameDialogueRunner::OnDialogueStart() {
    GameInput::RegisterPriorityController(this);
    _isFirstLine = true;
    IsDialogueScheduled = false;
    const auto player = ::Character::Player::Current();
    // In a battle the player's state is left alone.
    if (player && !::Battles::BattleController::IsAnyBattleActive())
        player->StateMachine()->SetState<::Character::StateMachine::IdleState>(true);
    const auto duel = ::Battles::BattleController::PVPInstance;
    if (duel && duel->IsBattleActive()) ::Battles::BattleController::ShowDialogueBox(false);
    LeaveBreadcrumb("Dialogue Started");
}

void GameDialogueRunner::OnNodeStart(std::string name) { LeaveBreadcrumb("Dialogue Node Started: " + name); }
void GameDialogueRunner::OnNodeComplete(std::string name) {
    LeaveBreadcrumb("Dialogue Node Completed: " + name);
    // A node counts as visited when it completes, not when it starts; without the services nothing
    // is marked.
    if (::Services::Instance) SaveManager::Instance->SetHasVisitedNode(name);
}

void GameDialogueRunner::OnDialogueFinished() {
    // These are the initial values from the class, so one script's settings don't reach the next
    // talk. They are set before the check of the services, and thus even when the world closes.
    PlayerFaceNpc = NpcFacePlayer = UseTalkAnimationForSpeakers = UseDialogueCameraZoom = UseDialogueCameraOffset = true;
    IsDialogueScheduled = CenterCameraOnSpeaker = ForceUseDialogueCameraZoom = ForceUseDialogueCameraOffset = false;
    YarnBridge::RecordedCinematicCameraDataBeforeMove.reset();
    // The world may close in the middle of a talk; then nothing is left to put right.
    if (!::Services::Instance) return;
    _endedAt = Engine::Time::UnscaledNow();
    ::Services::Instance->LastDialogueEndOrBattleEndTime = static_cast<float>(_endedAt);
    const auto player = ::Character::Player::Current();
    if (player && !::Battles::BattleController::IsAnyBattleActive()) {
        ZoomCamera(true, true, CameraPresetID::Main);
        MoveCameraTo(player->GetLookAtTransform());
        player->EnterInitialState();
    }
    SaveManager::Instance->AutoSave();
    GameInput::UnregisterPriorityController(this);
    LeaveBreadcrumb("Dialogue Finished");
}

// --- speakers and the camera ---

GameDialogueRunner::Speaker GameDialogueRunner::FindSpeaker(const std::string& name) {
    const auto people = ::Character::NPCManager::Instance;
    const auto player = ::Character::Player::Current();
    // An empty name, or no player or manager, gives a speaker with neither reference.
    if (!people || !player || name.empty()) return {};
    const Engine::Vector3 place = player->Owner().Position();
    // A missing one gets distance 0, so a distance means something only beside a reference that is
    // set.
    const auto distance = [&](const auto& who) { return who ? Engine::Vector2::Distance(who->Owner().Position(), place) : 0; };
    const auto npc = people->FindClosestEnabledNPC(name, place, false);
    const auto proxy = people->FindClosestEnabledProxyDialogueNPC(name, place);
    return {npc, proxy, distance(npc), distance(proxy)};
}

static void SetEase(Engine::Tween tween, Engine::Ease ease) {
    // A camera call may give no tween, and then there is nothing to ease.
    if (tween.Exists()) tween.SetEase(ease);
}

void GameDialogueRunner::ZoomCamera(bool zoom, bool offset, CameraPresetID presetId) {
    const auto camera = CameraController::Instance;
    if (!camera) return;
    const auto preset = camera->GetCameraPreset(presetId);
    if (zoom) SetEase(camera->DOOrthographicSize(preset.OrthographicSize(), DialogueCameraTweenDuration), DialogueCameraEase);
    if (offset) SetEase(camera->DOOffset(preset.Offset(), DialogueCameraTweenDuration), DialogueCameraEase);
}

void GameDialogueRunner::MoveCameraTo(Engine::Ref<Engine::Object> target) {
    if (CameraController::Instance) SetEase(CameraController::Instance->DOFollow(target, DialogueCameraTweenDuration), DialogueCameraEase);
}

void GameDialogueRunner::OnCurrentLineChanged() {
    // The exchange stands first, so the first line uses up the flag even in a battle, and later
    // lines of the talk don't move the camera here.
    if (!std::exchange(_isFirstLine, false) || ::Battles::BattleController::IsAnyBattleActive()) return;
    Speaker speaker = FindSpeaker(CurrentLine().Speaker);
    if (speaker.Npc && speaker.Proxy) {
        // Only the nearer one stays: a character at 2.0 and a thing at 1.5 leave the thing, and so
        // does a tie.
        if (speaker.NpcDistance < speaker.ProxyDistance) speaker.Proxy = nullptr;
        else speaker.Npc = nullptr;
    }
    const bool isImportant = (speaker.Npc && speaker.Npc->IsImportant) || (speaker.Proxy && speaker.Proxy->IsImportant());
    // The force flags set zoom and offset for an unimportant speaker too, but the camera's target
    // changes only for an important one.
    ZoomCamera(ForceUseDialogueCameraZoom || (UseDialogueCameraZoom && isImportant),
        ForceUseDialogueCameraOffset || (UseDialogueCameraOffset && isImportant), CameraPresetID::Dialogue);
    if (isImportant) MoveCameraTo(speaker.Npc ? speaker.Npc->GetLookAtTransform() : speaker.Proxy->LookAtTransform());
}

// --- the screen ---

void GameDialogueRunner::OnLocaleChanged() {
    if (IsDialogueRunning()) StartRoutine(ReloadDialogue());
}

Engine::Routine GameDialogueRunner::ReloadDialogue() {
    // Running the line before the new texts are ready could show the old ones.
    co_await Engine::Localization::Ready();
    ReloadDialogueInstant();
}

void GameDialogueRunner::ReloadDialogueInstant() {
    for (const auto& view : Views()) {
        if (!view || !view->IsActiveAndEnabled()) continue;
        if (const auto line = Engine::RefCast<Engine::LineView>(view); line && line->IsVisible()) {
            // The effects are off for the repeat, so that the text changes at once instead of
            // fading in or being typed anew, and then get back their own settings.
            const bool fades = line->UsesFadeEffect(), types = line->UsesTypewriterEffect();
            line->SetUsesFadeEffect(false);
            line->SetUsesTypewriterEffect(false);
            RunCurrentLineAgain();
            line->SetUsesFadeEffect(fades);
            line->SetUsesTypewriterEffect(types);
            return;
        }
        if (const auto options = Engine::RefCast<Engine::OptionsListView>(view); options && options->IsVisible()) {
            const float fadeTime = options->FadeTime();
            options->SetFadeTime(0);
            // The list must have the current line before the options run again.
            options->SetLastSeenLine(CurrentLine());
            RunCurrentOptionsAgain();
            options->SetFadeTime(fadeTime);
        }
    }
}
