#include "game/dialogue/FacesAboveAnswers.h"

#include "engine/dialogue/OptionView.h"
#include "engine/dialogue/OptionsListView.h"
#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/RectTransform.h"
#include "game/character/Player.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/util/ScreenChecker.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/ProxyDialogueNpc.h"

REFLECT(UI::FacesAboveAnswers, Engine::Component)
END

namespace UI {

using ::CameraStuff::CameraController;

static constexpr float Air = 0.006f;  // of the picture's height

void FacesAboveAnswers::OnStarted() {
    Component::OnStarted();
    _answers = Get<Engine::OptionsListView>();
}

void FacesAboveAnswers::OnDisabled() {
    if (CameraController::Instance) CameraController::Instance->SetLowered(_wanted = 0);
    Component::OnDisabled();
}

void FacesAboveAnswers::OnLate() {
    Component::OnLate();
    const auto cameras = CameraController::Instance;
    if (!cameras || !cameras->RealCamera()) return;
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    const float now = cameras->Lowered();
    if (!isUpright || !GameDialogueRunner::IsAnyDialogueRunning()) _wanted = 0;
    else if (_answers->IsVisible()) _wanted = std::clamp(now + Missing(), 0.0f, 0.5f);
    else if (RoomAbove() < -Air) _wanted = 0;  // it has come nearer since then, and looks at what the scene shows
    if (now == _wanted) return;
    // After a second a hundredth of the way is left.
    const bool isThere = std::abs(now - _wanted) < 0.001f;
    cameras->SetLowered(isThere ? _wanted : std::lerp(_wanted, now, std::pow(0.01f, Engine::Time::Delta())));
}

FacesAboveAnswers::Faces FacesAboveAnswers::WhoTalks() {
    const auto camera = CameraController::Instance->RealCamera();
    const Engine::Rect picture = camera->PixelArea();
    Faces faces{picture.Top(), picture.Y};
    const auto include = [&](Engine::Vector3 place, float height) {
        const Engine::Vector3 low = camera->WorldToScreen(place), high = camera->WorldToScreen(place + Engine::Vector3{0, height});
        if (low.X < picture.X || low.X > picture.Right()) return;  // the camera looks at something else
        faces.Feet = std::min(faces.Feet, low.Y);
        faces.Head = std::max(faces.Head, high.Y);
    };
    const auto talks = GameDialogueRunner::Current();
    for (const Engine::Ref<::Character::Character>& who :
        {Engine::Ref<::Character::Character>(::Character::Player::Current()), Engine::Ref<::Character::Character>(talks->LastSpeakingNpc)})
        // What is drawn of somebody begins below his feet, with his shadow.
        if (const auto puppet = who ? who->PuppetController() : nullptr)
            include(who->Owner().Position(), 0.88f * puppet->GetBounds(true).Height);
    if (const auto thing = GameDialogueRunner::FindSpeaker(talks->CurrentLine().Speaker).Proxy)
        include(thing->LookAtTransform()->Position(), 0.5f);
    return faces;
}

// How much lower than now the camera can look without cutting off a head, as a part of the picture's height.
float FacesAboveAnswers::RoomAbove() {
    const Engine::Rect picture = CameraController::Instance->RealCamera()->PixelArea();
    return (picture.Top() - WhoTalks().Head) / picture.Height - Air;
}

// How much lower it would have to look.
float FacesAboveAnswers::Missing() const {
    const Engine::Rect picture = CameraController::Instance->RealCamera()->PixelArea();
    float covered = picture.Y;
    for (const auto& answer : Owner().FindAllBelow<Engine::OptionView>())
        covered = std::max(covered, Engine::RectTransform::Of(answer->Owner())->WorldBounds().Top());
    // Where there isn't room for all of them, heads come first.
    return std::min(std::max((covered - WhoTalks().Feet) / picture.Height + Air, 0.0f), RoomAbove());
}

}
