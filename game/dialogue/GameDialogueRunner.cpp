#include "game/dialogue/GameDialogueRunner.h"

#include "engine/device/CrashReports.h"
#include "engine/dialogue/LineView.h"
#include "engine/dialogue/OptionsListView.h"
#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/text/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RectTransform.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/core/signals/Signals.h"
#include "game/dialogue/YarnBridge.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/util/ScreenChecker.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/characters/ProxyDialogueNpc.h"
#include "game/world/scripting/GlobalGenericMovePlayerToNpcDialoguePositionCutscene.h"

REFLECT(GameDialogueRunner, Engine::DialogueRunner)
    FIELD(_rootRectTransform)
    FIELD(_canvas)
    FIELD(_canvasGroup)
    FIELD(_canvasScaler)
    FIELD(_inputPriority)
END

using ::CameraStuff::CameraController, ::CameraStuff::CameraPresetID;
using ControllerSupport::GameInput;
using ::Core::SaveManager;
using ::Core::Signals::Signals;

static void LeaveBreadcrumb(const std::string& text) { Engine::CrashReports::Get().Breadcrumb(text); }

GameDialogueRunner::GameDialogueRunner() : DialogueCameraEase(Engine::Ease::InOutSine) {}

bool GameDialogueRunner::IsDialogueScheduledOrRunning() {
    const auto runner = ::Services::Instance ? ::Services::Instance->DialogueRunner : nullptr;
    return runner && (runner->IsDialogueScheduled || runner->IsDialogueRunning());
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
    Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().AddListener(
        Engine::Bind<&GameDialogueRunner::OnChatViewportSpaceChanged>(this));
    Engine::Localization::SelectedLocaleChanged.AddAfterRemoving(Engine::Bind<&GameDialogueRunner::OnLocaleChanged>(this));
    if (_canvasScaler) _originalCanvasScalerResolution = _canvasScaler->ReferenceResolution();
}

void GameDialogueRunner::OnDestroyed() {
    GameInput::UnregisterPriorityController(this);
    Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().RemoveListener(
        Engine::Bind<&GameDialogueRunner::OnChatViewportSpaceChanged>(this));
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&GameDialogueRunner::OnLocaleChanged>(this));
    DialogueRunner::OnDestroyed();
}

// --- beginning and end ---

void GameDialogueRunner::StartDialogue(std::string startNode, Engine::Ref<::Character::NPC> npc, bool canMovePlayer) {
    const auto steps = ::World::Cutscenes::GlobalGenericMovePlayerToNpcDialoguePositionCutscene::Instance;
    const auto distance = [&] {
        return Engine::Vector2::Distance(::Character::Player::Current()->Owner().Position(), npc->Owner().Position());
    };
    if (!npc || !canMovePlayer || !steps || distance() >= steps->MovePlayerIfLessThanDistance()) return StartDialogue(std::move(startNode));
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
    co_await Engine::NextFrame();
    co_await Engine::EndOfFrame();
    co_await Engine::Until([this] { return !IsDialogueRunning(); });
}

void GameDialogueRunner::OnDialogueStart() {
    GameInput::RegisterPriorityController(this);
    _isFirstLine = true;
    IsDialogueScheduled = false;
    const auto player = ::Character::Player::Current();
    if (player && !::Battles::BattleController::IsAnyBattleActive())
        player->StateMachine()->SetState<::Character::StateMachine::IdleState>(true);
    LeaveBreadcrumb("Dialogue Started");
}

void GameDialogueRunner::OnNodeStart(std::string name) { LeaveBreadcrumb("Dialogue Node Started: " + name); }
void GameDialogueRunner::OnNodeComplete(std::string name) {
    LeaveBreadcrumb("Dialogue Node Completed: " + name);
    if (::Services::Instance) SaveManager::Instance->SetHasVisitedNode(name);
}

void GameDialogueRunner::OnDialogueFinished() {
    PlayerFaceNpc = NpcFacePlayer = UseTalkAnimationForSpeakers = UseDialogueCameraZoom = UseDialogueCameraOffset = true;
    IsDialogueScheduled = CenterCameraOnSpeaker = ForceUseDialogueCameraZoom = ForceUseDialogueCameraOffset = false;
    YarnBridge::RecordedCinematicCameraDataBeforeMove.reset();
    // The world may close in the middle of a talk; then nothing is left to put right.
    if (!::Services::Instance) return;
    ::Services::Instance->LastDialogueEndOrBattleEndTime = static_cast<float>(Engine::Time::UnscaledNow());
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
    if (!people || !player || name.empty()) return {};
    const Engine::Vector3 place = player->Owner().Position();
    const auto distance = [&](const auto& who) { return who ? Engine::Vector2::Distance(who->Owner().Position(), place) : 0; };
    const auto npc = people->FindClosestEnabledNPC(name, place, false);
    const auto proxy = people->FindClosestEnabledProxyDialogueNPC(name, place);
    return {npc, proxy, distance(npc), distance(proxy)};
}

static void SetEase(Engine::Tween tween, Engine::Ease ease) {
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
    if (!std::exchange(_isFirstLine, false) || ::Battles::BattleController::IsAnyBattleActive()) return;
    Speaker speaker = FindSpeaker(CurrentLine().Speaker);
    if (speaker.Npc && speaker.Proxy) {
        if (speaker.NpcDistance < speaker.ProxyDistance) speaker.Proxy = nullptr;
        else speaker.Npc = nullptr;
    }
    const bool isImportant = (speaker.Npc && speaker.Npc->IsImportant) || (speaker.Proxy && speaker.Proxy->IsImportant());
    ZoomCamera(ForceUseDialogueCameraZoom || (UseDialogueCameraZoom && isImportant),
        ForceUseDialogueCameraOffset || (UseDialogueCameraOffset && isImportant), CameraPresetID::Dialogue);
    if (isImportant) MoveCameraTo(speaker.Npc ? speaker.Npc->GetLookAtTransform() : speaker.Proxy->LookAtTransform());
}

// --- the screen ---

// The chat takes a part of the screen; the talk is laid out in the rest.
void GameDialogueRunner::OnChatViewportSpaceChanged(float share) {
    const float rest = 1 - share;
    const Engine::Vector2 resolution = _originalCanvasScalerResolution;
    if (::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait) {
        _rootRectTransform->SetAnchors({0, 0}, {1, rest});
        _canvasScaler->SetReferenceResolution({resolution.X, resolution.Y / rest});
    } else {
        const float height = std::clamp(rest * Engine::Screen::Aspect(), 0.0f, 1.0f), below = (1 - height) / 2;
        _rootRectTransform->SetAnchors({_rootRectTransform->AnchorMin().X, below}, {rest, 1 - below});
        _canvasScaler->SetReferenceResolution({resolution.X / rest, resolution.Y / height});
    }
    _rootRectTransform->SetAnchoredPosition({0, 0});
}

void GameDialogueRunner::OnLocaleChanged() {
    if (IsDialogueRunning()) StartRoutine(ReloadDialogue());
}

Engine::Routine GameDialogueRunner::ReloadDialogue() {
    co_await Engine::Localization::Ready();
    ReloadDialogueInstant();
}

void GameDialogueRunner::ReloadDialogueInstant() {
    for (const auto& view : Views()) {
        if (!view || !view->IsActiveAndEnabled()) continue;
        if (const auto line = Engine::RefCast<Engine::LineView>(view); line && line->IsVisible()) {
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
            options->SetLastSeenLine(CurrentLine());
            RunCurrentOptionsAgain();
            options->SetFadeTime(fadeTime);
        }
    }
}
