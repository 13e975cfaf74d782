/*
 * Changes stats for a duel and keeps the season at hand, so that the description can quote its
 * numbers. The variant for going second carries two sets of modifications: one that holds at once,
 * and one that it passes to a plain effect when it replaces itself.
 */
#pragma once
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"

namespace Backend {
class PVPSeasonData;
}

namespace Battles::StatusEffects {

// What the season makes of everybody's health in duels. It tells of the season's other rules, too, which hold by themselves.
class PvpMaridsStatusEffect : public CharacterStatStatusEffect {
public:
    using Season = Engine::Shared<::Backend::PVPSeasonData>;
    using Who = Engine::Ref<::Character::Character>;

    PvpMaridsStatusEffect(Who source, Who target, Modifications modifications, Season season)
        : PvpMaridsStatusEffect(source, target, StatusEffects::StatusEffectId::PvpMaridsEffects, std::move(modifications), season, -1) {}
    std::string StatusEffectDescription() const override;
    // RemoveStatusEffect therefore does nothing to it, and the swap has to use
    // ForceRemoveStatusEffect.
    bool IsRemovable() const override { return false; }
    bool DoNotCleanUpAtDeath() const override { return true; }

protected:
    // Lets a derived effect bring its own id and number of turns; the public constructor fixes
    // both.
    PvpMaridsStatusEffect(Who source, Who target, StatusEffects::StatusEffectId id, Modifications modifications, Season season, int turns)
        : CharacterStatStatusEffect(source, target, id, StatusEffects::StatusEffectType::None, std::move(modifications), turns),
          _season(std::move(season)) {}

    // Open to derived classes because the swap hands the same season on.
    Season _season;
};

// Who acts second has more of it for some turns.
class PvpMaridsGoingSecondStatusEffect : public PvpMaridsStatusEffect {
public:
    PvpMaridsGoingSecondStatusEffect(
        Who source, Who target, Modifications modifications, Modifications modificationsAfterwards, Season season, int turns)
        : PvpMaridsStatusEffect(source, target, StatusEffects::StatusEffectId::PvpMaridsEffectsGoingSecond, std::move(modifications),
              std::move(season), turns),
          _modificationsAfterwards(std::move(modificationsAfterwards)) {}

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    // Begins with maximum health, like the first set, since the description reads the front entry.
    Modifications _modificationsAfterwards;
};

}
