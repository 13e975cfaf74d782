#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Ease.h"

namespace Battles {
class BattleController;
enum class BattlePhase;
}

namespace Battles::UI {

// Shows how far it is to the next combo: two usual rounds, then one of those.
class BattleTurnIndicator : public Engine::Component {
public:
    void UpdateIndicator(int round, bool instant);

protected:
    void OnStarted() override;

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase);

    Engine::Ref<Engine::Object> _roundOne, _roundTwo, _comboRoundNormal, _indicator;
    float _moveDuration = 1;
    Engine::Ease _moveEase = Engine::Ease::InOutExpo;

    REFLECTED
};

}
