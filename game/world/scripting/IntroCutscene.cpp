/*
 * Plays the opening: in the dark the camera jumps to a distant target, after a second it glides to
 * the player while the picture grows light, and then the dialogue starts. All of this lies on one
 * sequence, apart from the first darkening, which happens while the sequence is being built.
 * OnStopped restores light and HUD.
 */
#include "game/world/scripting/IntroCutscene.h"

#include "engine/object/Reflect.h"
#include "engine/draw/VirtualCamera.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/core/Bootstrap.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/util/TweenExtensions.h"

REFLECT(World::Cutscenes::IntroCutscene, World::Cutscenes::Cutscene)
    FIELD(_target)
    FIELD(zoomedOutOrthoSize)
    FIELD(zoomTime)
    FIELD(skipIntroCutscene)
    FIELD(character)
    FIELD(_characterWaitsAt)
    FIELD(dialogueName)
END

namespace World::Cutscenes {

using ::CameraStuff::CameraController, ::CameraStuff::CameraPresetID;
using ::Util::ExtensionMethods::TweenExtensions;

void IntroCutscene::OnCreated() {
    Cutscene::OnCreated();
    // When the game opens with its title, the intro can't be skipped by this setting. Without a
    // Bootstrap the setting stands.
    if (::Core::Bootstrap::Instance && ::Core::Bootstrap::OpensWithTitle()) skipIntroCutscene = false;
}

std::optional<Engine::Sequence> IntroCutscene::StartCinematicSequence() {
    const auto cameras = CameraController::Instance;
    const auto camera = cameras->VirtualCamera();
    const auto interface = ::UIManager::Current();
    // Dark at once, before the sequence takes its first step, so that the jump to the target isn't
    // seen.
    interface->FadeOut(0);
    Engine::Sequence sequence;
    sequence.Append(TweenExtensions::DOFollow(camera, _target, 0));
    // Zoom, HUD and the character's pose are all set while it is still dark.
    sequence.AppendCallback({this, [this, camera, interface] {
                                 camera->SetOrthographicSize(zoomedOutOrthoSize);
                                 interface->ForceShowHUD(false);
                                 interface->HUD->DOFade(0, 0);  // it may just be fading in
                                 if (character) character->SetLookDirection(::Character::LookDirection::NorthWest);
                                 if (character && _characterWaitsAt) character->Owner().SetPosition(_characterWaitsAt->Position());
                             }});
    sequence.AppendInterval(1);
    // The player is looked up now, while the sequence is built, so he must exist when the scene
    // starts.
    sequence.Append(TweenExtensions::DOFollow(camera, ::Services::Instance->Player->GetLookAtTransform(), zoomTime));
    // Light and zoom are joined to the camera's way, so all three take zoomTime and the dialogue
    // waits for them.
    sequence.Join(interface->FadeIn(zoomTime));
    sequence.Join(TweenExtensions::DOOrthographicSize(camera, cameras->GetCameraPreset(CameraPresetID::Main).OrthographicSize(), zoomTime));
    sequence.AppendCallback({this, [this] { ::Services::Instance->DialogueRunner->StartDialogue(dialogueName); }});
    return sequence;
}

// Broken off, the scene leaves neither darkness nor an empty screen behind; at its end the talk decides what is shown.
void IntroCutscene::OnStopped() {
    const auto interface = ::UIManager::Current();
    if (!interface) return;
    interface->FadeIn(0);
    interface->UpdateHUDVisibility();
}

}
