#pragma once
#include "engine/routine/Routine.h"
#include "game/battles/statuseffects/IStatusEffect.h"

namespace Battles::UI {
class BattleStatusEffectPanelEntry;
class CharacterPopup;
}
namespace Character {
enum class CharacterStat;
}

namespace Battles::StatusEffects {

// An effect that holds for some of its carrier's turns, or for good. Build it and give it to the carrier's AddStatusEffect.
//
// Derived effects subscribe to what they listen to in SetupInternal, after the base's, and unsubscribe in CleanUpInternal, before it.
class StatusEffect : public IStatusEffect {
public:
    Engine::Ref<::Character::Character> StatusEffectSource() const override { return _source; }
    Engine::Ref<::Character::Character> StatusEffectTarget() const override { return _target; }
    Engine::Asset<Engine::Sprite> StatusEffectIcon() const override;
    std::string StatusEffectIconText() const override;

    // Negative: for good. Writing 0 removes nothing; only the countdown does.
    int TurnsLeft() const { return _turnsLeft; }
    void SetTurnsLeft(int turns);

    virtual bool DoNotCleanUpAtDeath() const { return false; }
    virtual bool CanTickWhenDead() const { return false; }
    virtual bool RemoveOnSourceDeath() const { return false; }

    void Setup();
    // Its icons on the battle screen, one in the panel and one in its carrier's popup. Who isn't fighting now has none, and no screen
    // is fine too.
    void SetupUI();
    void CleanUpUI();
    // The end of a turn of its carrier: first its work, then the countdown.
    Engine::Routine TickTurns();
    void RemoveStatusEffect() final;
    void ForceRemoveStatusEffect();

protected:
    StatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target, int turns)
        : _source(source), _target(target), _turnsLeft(turns) {}

    virtual void SetupInternal();
    virtual Engine::Routine TickTurnsInternal() { co_return; }
    virtual void CleanUpInternal();
    // After whatever changes the icon's text.
    void UpdateUI();

private:
    void OnSourceHealthChanged(::Character::CharacterStat stat);

    Engine::Ref<::Character::Character> _source, _target;
    int _turnsLeft;
    Engine::Ref<::Battles::UI::BattleStatusEffectPanelEntry> _statusEffectPanelEntry, _characterPopupPanelEntry;
    Engine::Ref<::Battles::UI::CharacterPopup> _characterPopup;
};

}
