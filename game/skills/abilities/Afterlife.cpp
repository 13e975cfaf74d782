/*
 * Gives a fighter an AfterlifeStatusEffect and keeps count of how often he may still be revived.
 * CanUseAbility and CanAffect compare the charges used with the maximum, and Affect then adds the
 * effect or lengthens a running one. Nothing here raises the count: it is read from the dungeon
 * run for a dungeon player and from the fight for everybody else. GiveForGood goes round the
 * checks and gives an effect without a time limit.
 */
#include "game/skills/abilities/Afterlife.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/Player.h"
#include "game/core/signals/AttackSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillVisual.h"

REFLECT(Skills::Abilities::Defensive::Afterlife, Skills::Abilities::CastAbility)
    FIELD(_turns)
    FIELD(_reviveHealthPercentage)
    FIELD(_defaultMaxTriggersPerBattle)
    FIELD(_reviveSkillVisual)
    FIELD(_outOfChargesLocalizedString)
END

namespace Skills::Abilities::Defensive {

// An enemy's own.
struct AfterlifeInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Afterlife; }
    int _turns = 3;
    float _reviveHealthPercentage = 1;
};

using ::Battles::BattleController;
using ::Battles::StatusEffects::AbilityStatusEffects::AfterlifeStatusEffect;

int Afterlife::GetMaxAfterlifeRevivesPerBattle(Who character) const {
    // The comparison adds 0 or 1: with a default of 1, any level of LiveAgain makes it 2, and
    // higher levels add no more.
    return _defaultMaxTriggersPerBattle + (character->GetSkillLevel(::Skills::SkillID::LiveAgain) > 0);
}

int Afterlife::GetUsageCountForCharacter(const BattleController& fight, Who character) {
    // A dungeon player's charges are counted over the whole run, so a new fight does not refill
    // them. Without a run, as for a character not yet in the fight's map, the count is 0.
    if (Engine::RefCast<::Character::DungeonPlayer>(character)) {
        const auto dungeons = ::World::Dungeons::DungeonManager::Instance;
        return dungeons && dungeons->CurrentRunData ? dungeons->CurrentRunData->AfterlifeChargesUsed : 0;
    }
    const auto count = fight.TriggeredAfterlifeCharacters.find(character);
    return count == fight.TriggeredAfterlifeCharacters.end() ? 0 : count->second;
}

bool Afterlife::DoesCharacterHaveAfterlifeChargesLeft(const BattleController& fight, Who character) const {
    return GetUsageCountForCharacter(fight, character) < GetMaxAfterlifeRevivesPerBattle(character);
}

float Afterlife::GetReviveHealthPercentage(Who character) const {
    // The value starts at the base fraction and passes from step to step; each step also gets the
    // unchanged base, so a bonus can be reckoned from it.
    return Core::Signals::RunPipeline<Core::Signals::OnModifyAfterlifeHealPercent>(
        _reviveHealthPercentage, [&](const auto& step, float current) { return step(character, _reviveHealthPercentage, current); });
}

void Afterlife::GiveForGood(Who character) const {
    SkillVisual::Show(_skillVisual, character, character);
    // A negative number of turns marks an effect without end, which Affect leaves as it is.
    character->AddStatusEffect(
        Engine::MakeShared<AfterlifeStatusEffect>(character, character, -1, GetReviveHealthPercentage(character), _reviveSkillVisual));
}

std::string Afterlife::GetDescription(Who character, int) const {
    return Description().Get(_turns, _reviveHealthPercentage * 100, GetMaxAfterlifeRevivesPerBattle(character));
}

// Needs a running fight, since the charges are read from it. Unlike GetDescription it shows the
// health after all modifiers and the charges that are left.
std::string Afterlife::GetBattleDescription(Who character, int) const {
    const int left = GetMaxAfterlifeRevivesPerBattle(character) - GetUsageCountForCharacter(*BattleController::Instance, character);
    return BattleDescription().Get(_turns, GetReviveHealthPercentage(character) * 100, left);
}

bool Afterlife::CanUseAbility(Who source, int focusCost) const {
    return CastAbility::CanUseAbility(source, focusCost) && DoesCharacterHaveAfterlifeChargesLeft(*BattleController::Instance, source);
}

bool Afterlife::CanAffect(const Who& source, const Who&) const {
    const auto fight = BattleController::Instance;
    // Only a Player is refused here for want of charges, and is told so by a label if there is a
    // view. Other sources pass.
    if (!Engine::RefCast<::Character::Player>(source) || DoesCharacterHaveAfterlifeChargesLeft(*fight, source)) return true;
    if (const auto view = BattleController::View()) view->SetTopLabel(_outOfChargesLocalizedString.Get(), true, true, 3);
    return false;
}

void Afterlife::Affect(const Who& source, const Who& target) {
    if (const auto running = target->GetStatusEffect<AfterlifeStatusEffect>()) {
        // Turns add up: 2 left and _turns of 3 make 5. The health share of the running effect is
        // not reckoned again.
        if (running->TurnsLeft() >= 0) running->SetTurnsLeft(running->TurnsLeft() + _turns);
    } else
        target->AddStatusEffect(
            Engine::MakeShared<AfterlifeStatusEffect>(source, target, _turns, GetReviveHealthPercentage(target), _reviveSkillVisual));
}

}

REFLECT(Skills::Abilities::Defensive::AfterlifeInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_turns)
    FIELD(_reviveHealthPercentage)
END
