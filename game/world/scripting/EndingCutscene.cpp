/*
 * Plays the epilogue as a routine instead of a sequence: Play hides the HUD, creates the outro for
 * the player's gender and waits for it, and OnStopped brings the HUD back.
 */
#include "game/world/scripting/EndingCutscene.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/character/Gender.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/ui/outro/OutroController.h"

REFLECT(World::Cutscenes::EndingCutscene, World::Cutscenes::Cutscene)
    FIELD(_outroPrefabMale)
    FIELD(_outroPrefabFemale)
    FIELD(_continuePosition)
END

namespace World::Cutscenes {

std::optional<Engine::Sequence> EndingCutscene::StartCinematicSequence() {
    PlayRoutine(Play());
    // No sequence to link: the routine's end stops the scene.
    return {};
}

Engine::Routine EndingCutscene::Play() {
    _hud.Hide();
    const bool isMale = ::Services::Instance->Player->Gender == ::Character::Gender::Male;
    _outro = Engine::Instantiate(isMale ? _outroPrefabMale : _outroPrefabFemale)->Get<::UI::OutroController>();
    _outro->Init(_continuePosition->Position());
    // Also ends when the outro is destroyed from elsewhere, or the scene would run on forever.
    co_await Engine::Until([this] { return !_outro || _outro->IsDone; });
}

// Broken off, it takes the epilogue along: nobody walks about behind its picture.
void EndingCutscene::OnStopped() {
    _hud.Show();
    if (_outro && !_outro->IsDone) _outro->Owner().Destroy();
}

}
