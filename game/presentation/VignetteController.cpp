/*
 * Turns an area, or an amount in percent, into a gradual change of the vignette. The area setters
 * pick an amount and pass it down to SetVignetteIntensityAndColorOverSeconds, which replaces the
 * running routine with a new Change. Change writes each step through Show, the one place that
 * touches the effect and then has the cameras update their volumes. Until OnStarted has found
 * _vignette, requests are dropped.
 */
#include "game/presentation/VignetteController.h"

#include "engine/draw/Volume.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/presentation/CameraController.h"
#include "game/world/areas/Area.h"

REFLECT(VignetteController, Engine::Component)
    FIELD(volume)
    FIELD(defaultIntensity)
    FIELD(battleIntensity)
END

Engine::Ref<VignetteController> VignetteController::Instance;

void VignetteController::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void VignetteController::OnStarted() {
    Component::OnStarted();
    if (!volume) volume = Get<Engine::Volume>();
    _vignette = volume ? volume->Find<Engine::Vignette>() : nullptr;
    // Without a vignette in the volume the area signal isn't listened to either.
    if (!_vignette) return;
    Show(static_cast<float>(defaultIntensity) / 100, _vignette->Color);
    ::Core::Signals::Signals::Get<::Core::Signals::OnPlayerAreaChanged>().AddListener(
        Engine::Bind<&VignetteController::OnPlayerAreaChanged>(this));
}

void VignetteController::OnPlayerAreaChanged() {
    // Walking into another area during a fight leaves the vignette as it is.
    if (!::Battles::BattleController::IsAnyBattleActive()) SetVignetteIntensityToPlayerArea(1);
}

void VignetteController::SetVignetteIntensityToPlayerArea(float seconds) {
    if (const auto player = ::Character::Player::Current()) SetVignetteIntensityToArea(player->CurrentAreas, seconds);
}

void VignetteController::SetVignetteIntensityToArea(const std::vector<::World::AreaID>& areas, float seconds) {
    // -1 stands for "no area has an amount", since 0 is a valid one. Areas with 35 and 60 give 60;
    // none gives defaultIntensity.
    int darkest = -1;
    for (const auto& area : ::World::Area::Areas())
        if (area->HasVignetteIntensity() && std::find(areas.begin(), areas.end(), area->Id()) != areas.end())
            darkest = std::max(darkest, area->VignetteIntensity());
    SetVignetteIntensityOverSeconds(darkest >= 0 ? darkest : defaultIntensity, seconds);
}

void VignetteController::SetVignetteIntensityOverSeconds(int amount, float seconds) {
    SetVignetteIntensityAndColorOverSeconds(amount, Engine::Color::Black, seconds);
}
void VignetteController::SetVignetteIntensityAndColorOverSeconds(int amount, Engine::Color color, float seconds) {
    if (!_vignette) return;
    // Two routines would overwrite each other's values in every frame. Change reads its start from
    // the vignette itself, so stopping halfway causes no jump.
    StopRoutine(_transitionRoutine);
    _transitionRoutine = StartRoutine(Change(amount, color, seconds));
}

Engine::Routine VignetteController::Change(int amount, Engine::Color color, float seconds) {
    const float from = _vignette->Intensity, to = static_cast<float>(amount) / 100;
    const Engine::Color fromColor = _vignette->Color;
    // With zero seconds the loop is skipped, and with it the division. From 0.4 to 0.6 over 2
    // seconds, half a second in, t is 0.25 and 0.45 is shown.
    for (float elapsed = 0; elapsed < seconds; elapsed += Engine::Time::Delta()) {
        const float t = elapsed / seconds;
        Show(from + t * (to - from), Engine::Color::Lerp(fromColor, color, t));
        co_await Engine::NextFrame();
    }
    // The loop ends before t reaches 1, so the exact end is set here.
    Show(to, color);
}

void VignetteController::Show(float intensity, const Engine::Color& color) {
    _vignette->Intensity = intensity;
    _vignette->Color = color;
    if (const auto cameras = ::CameraStuff::CameraController::Instance) cameras->UpdateVolumes();
}
