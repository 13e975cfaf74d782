#pragma once
#include "engine/object/Component.h"
#include "game/battles/statuseffects/IStatusEffect.h"

namespace Battles::UI {

// To be built: the icon of one effect. It belongs to the effect, and goes back to its pool when that lets it go.
class BattleStatusEffectPanelEntry : public Engine::Component {
public:
    void Setup(Engine::Shared<StatusEffects::IStatusEffect> /*effect*/) {}
    void UpdateLabel() {}
    void CleanUp() {}

    REFLECTED
};

// To be built: the icons of what works on both fighters.
class BattleStatusEffectPanel : public Engine::Component {
public:
    // An icon in its carrier's row, to be set up by the effect. None for who isn't one of the two fighters.
    Engine::Ref<BattleStatusEffectPanelEntry> SetupStatusEffect(Engine::Shared<StatusEffects::IStatusEffect> /*effect*/) { return {}; }

    REFLECTED
};

}
