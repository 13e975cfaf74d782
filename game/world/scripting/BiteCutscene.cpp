/*
 * Plays a bite as a scene that ends within its own start: blood and perhaps death for the target,
 * then a red edge in a separate routine that outlasts the scene.
 */
#include "game/world/scripting/BiteCutscene.h"

#include "engine/object/Reflect.h"
#include "game/presentation/PuppetController.h"
#include "game/presentation/VignetteController.h"
#include "game/world/characters/Enemy.h"

REFLECT(World::Cutscenes::BiteCutscene, World::Cutscenes::Cutscene)
    FIELD(_biteVignetteIntensity)
    FIELD(_biteVignetteColor)
    FIELD(_biteVignetteInDuration)
    FIELD(_biteVignetteStayDuration)
    FIELD(_biteVignetteOutDuration)
    FIELD(_bloodAmount)
    FIELD(_target)
    FIELD(_killTarget)
END

namespace World::Cutscenes {

Engine::Routine ShowBite(BiteVignette edge) {
    const auto vignette = ::VignetteController::Instance;
    if (!vignette) co_return;
    // The fade isn't awaited, so Stay counts from its beginning: with In 0.5 and Stay 2 the way
    // back starts after 2 seconds, not 2.5.
    vignette->SetVignetteIntensityAndColorOverSeconds(edge.Intensity, edge.Color, edge.In);
    co_await Engine::Seconds(edge.Stay);
    // Asked again because the controller may have gone during the wait.
    if (vignette) vignette->SetVignetteIntensityToPlayerArea(edge.Out);
}

void Kill(const Engine::Ref<::Character::Character>& victim) {
    victim->SetHealth(0);
    if (const auto enemy = Engine::RefCast<::Character::Enemy>(victim)) enemy->OnDefeat();
}

std::optional<Engine::Sequence> BiteCutscene::StartCinematicSequence() {
    // Without a target just the red edge is shown.
    if (_target) {
        if (const auto puppet = _target->PuppetController()) puppet->PlayBlood(_bloodAmount);
        if (_killTarget) Kill(_target);
    }
    // Ends the routine of an earlier bite, whose fade out would otherwise cut into this one.
    _vignette.Stop();
    _vignette = StartRoutine(ShowBite(
        {_biteVignetteIntensity, _biteVignetteColor, _biteVignetteInDuration, _biteVignetteStayDuration, _biteVignetteOutDuration}));
    StopCutscene();
    return {};
}

}
