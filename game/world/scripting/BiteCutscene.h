#pragma once
#include "engine/object/Vector.h"
#include "game/world/scripting/Cutscene.h"

namespace Character {
class Character;
}

namespace World::Cutscenes {

// The red edge of the picture after a bite: it comes, stays, and makes room for the darkness of the place again. Seconds and percent.
struct BiteVignette {
    int Intensity = 50;
    Engine::Color Color{1, 0, 0, 1};
    float In = 1, Stay = 1, Out = 1;
};
Engine::Routine ShowBite(BiteVignette edge);

// Somebody is bitten. The world goes on at once; the red edge stays for a while.
class BiteCutscene : public Cutscene {
protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override;

private:
    int _biteVignetteIntensity = 50;
    Engine::Color _biteVignetteColor{1, 0, 0, 1};
    float _biteVignetteInDuration = 0.5f, _biteVignetteStayDuration = 2, _biteVignetteOutDuration = 5;
    int _bloodAmount = 50;
    Engine::Ref<::Character::Character> _target;
    bool _killTarget = false;
    Engine::RoutineHandle _vignette;

    REFLECTED
};

// He dies; an enemy counts as defeated.
void Kill(const Engine::Ref<::Character::Character>& victim);

}
