#pragma once
#include "engine/dialogue/DialogueRunner.h"
#include "engine/object/Vector.h"
#include "game/input/IGameInputPriorityController.h"

namespace CameraStuff {
enum class CameraPresetID;
}
namespace Character {
class NPC;
class ProxyDialogueNpc;
}
namespace Engine {
class Canvas;
class CanvasGroup;
class CanvasScaler;
class RectTransform;
enum class Ease;
}

// Runs the talks of the game, and does what the world needs around each: saving and enemies hold back, the player stands still, the
// camera comes closer to people who matter, and in the end everything is as before.
class GameDialogueRunner : public Engine::DialogueRunner, public ControllerSupport::IGameInputPriorityController {
public:
    GameDialogueRunner();

    void StartDialogue(std::string startNode) override;
    // The way every talk with somebody begins.
    void StartDialogue(std::string startNode, Engine::Ref<::Character::NPC> npc, bool canMovePlayer = true);
    // Over when the talk is.
    Engine::Routine StartDialogueAndWaitForItToFinish(std::string startNode);

    // That of the world which is open; none elsewhere.
    static Engine::Ref<GameDialogueRunner> Current();
    static bool IsAnyDialogueRunning() { return Current() && Current()->IsDialogueRunning(); }
    // Who taps through a talk often taps once too often: for a moment that does nothing in the world.
    static bool HasJustEnded();

    // A talk will begin in a moment, or runs, in the world that is open.
    bool IsDialogueScheduled = false;
    // The talk that was about to begin doesn't come.
    void CallOff() { IsDialogueScheduled = ForceUseDialogueCameraZoom = ForceUseDialogueCameraOffset = false; }
    static bool IsDialogueScheduledOrRunning();

    // Scripts set these for the rest of their talk.
    bool PlayerFaceNpc = true, NpcFacePlayer = true;
    bool UseTalkAnimationForSpeakers = true;
    bool UseDialogueCameraZoom = true, UseDialogueCameraOffset = true;              // for the first speaker, if he matters
    bool ForceUseDialogueCameraZoom = false, ForceUseDialogueCameraOffset = false;  // whoever he is
    bool CenterCameraOnSpeaker = false;
    // These hold on.
    bool DefaultCameraFocusToNpc = true;
    Engine::Ref<::Character::NPC> LastSpeakingNpc;
    float DialogueCameraTweenDuration = 1;
    Engine::Ease DialogueCameraEase;

    Engine::Ref<Engine::Canvas> Canvas() const { return _canvas; }
    Engine::Ref<Engine::CanvasGroup> CanvasGroup() const { return _canvasGroup; }
    int InputPriority() const override { return _inputPriority; }

    // Who speaks under a name, seen from the player: a character, a thing with a voice, or both.
    struct Speaker {
        Engine::Ref<::Character::NPC> Npc;
        Engine::Ref<::Character::ProxyDialogueNpc> Proxy;
        float NpcDistance = 0, ProxyDistance = 0;
    };
    static Speaker FindSpeaker(const std::string& name);
    void MoveCameraTo(Engine::Ref<Engine::Object> target);

    // Shows again what is on the screen, in the language that is selected now.
    void OnLocaleChanged();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;
    void OnCurrentLineChanged() override;

private:
    void OnDialogueStart();
    void OnNodeStart(std::string name);
    void OnNodeComplete(std::string name);
    void OnDialogueFinished();
    void ZoomCamera(bool zoom, bool offset, ::CameraStuff::CameraPresetID preset);
    Engine::Routine ReloadDialogue();
    void ReloadDialogueInstant();

    Engine::Ref<Engine::Canvas> _canvas;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    int _inputPriority = 0;
    double _endedAt = -1;
    bool _isFirstLine = true;

    REFLECTED
};
