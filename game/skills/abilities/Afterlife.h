#pragma once
#include "game/skills/abilities/CastAbility.h"

namespace Battles {
class BattleController;
}

namespace Skills::Abilities::Defensive {

// Whoever falls soon after rises once more. That happens only so often in a fight, and in a dungeon only so often in the whole run.
class Afterlife : public SelfCastAbility {
public:
    Afterlife() : SelfCastAbility(0.5f, 1) {}
    int GetMaxAfterlifeRevivesPerBattle(Who character) const;
    static int GetUsageCountForCharacter(const ::Battles::BattleController& fight, Who character);
    bool DoesCharacterHaveAfterlifeChargesLeft(const ::Battles::BattleController& fight, Who character) const;
    // Of his health, after everything that changes it.
    float GetReviveHealthPercentage(Who character) const;
    // Without a turn of his: he has it until it is needed.
    void GiveForGood(Who character) const;

    std::string GetDescription(Who character, int level) const override;
    std::string GetBattleDescription(Who character, int level) const override;
    bool CanUseAbility(Who source, int focusCost = -1) const override;

protected:
    bool CanAffect(const Who& source, const Who& target) const override;
    void Affect(const Who& source, const Who& target) override;

private:
    int _turns = 3;
    float _reviveHealthPercentage = 1;
    int _defaultMaxTriggersPerBattle = 1;
    Engine::Asset<Engine::Template> _reviveSkillVisual;
    Engine::LocalizedString _outOfChargesLocalizedString;

    REFLECTED
};

}
