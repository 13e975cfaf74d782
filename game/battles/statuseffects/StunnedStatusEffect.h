#pragma once
#include "game/battles/BattlePhase.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/StatusEffect.h"

namespace Battles {
class BattleController;
}

namespace Battles::StatusEffects {

// Costs its carrier the next turn that isn't a combo, and is gone when the one after it begins.
class StunnedStatusEffect : public StatusEffect {
public:
    StunnedStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target)
        : StatusEffect(source, target, -1) {}

    // The turn was lost. Written false again, it costs one more.
    bool HasTriggered() const { return _hasTriggered; }
    void SetHasTriggered(bool hasTriggered);
    bool ShouldStunThisTurn() const;

    StatusEffects::StatusEffectId StatusEffectId() const override { return StatusEffects::StatusEffectId::Stunned; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return StatusEffects::StatusEffectType::Negative; }
    Engine::Asset<Engine::Sprite> StatusEffectIcon() const override;
    std::string StatusEffectIconText() const override { return _hasTriggered ? "" : "1"; }
    std::string StatusEffectName() const override;
    std::string StatusEffectDescription() const override;
    bool IsRemovable() const override { return false; }

protected:
    void SetupInternal() override;
    void CleanUpInternal() override;

private:
    bool _hasTriggered = false;

    void OnBattlePhaseChanged(Engine::Ref<BattleController> controller, BattlePhase phase);
};

}
