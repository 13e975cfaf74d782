#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Engine {
class Vignette;
class Volume;
}
namespace World {
enum class AreaID;
}

// Darkens the edges of the picture: in caves more, in fights less. Amounts are percent. Each change takes the place of one that
// still runs, from where that one stands.
class VignetteController : public Engine::Component {
public:
    static Engine::Ref<VignetteController> Instance;

    int defaultIntensity = 40, battleIntensity = 30;
    void SetVignetteIntensityOverSeconds(int amount, float seconds);
    void SetVignetteIntensityAndColorOverSeconds(int amount, Engine::Color color, float seconds);
    // That of the darkest area in which the player stands, or one of these.
    void SetVignetteIntensityToPlayerArea(float seconds = 1);
    void SetVignetteIntensityToArea(const std::vector<::World::AreaID>& areas, float seconds = 1);

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine Change(int amount, Engine::Color color, float seconds);
    void Show(float intensity, const Engine::Color& color);
    void OnPlayerAreaChanged();

    Engine::Ref<Engine::Volume> volume;  // left out: the one beside it
    Engine::Shared<Engine::Vignette> _vignette;
    Engine::RoutineHandle _transitionRoutine;

    REFLECTED
};
