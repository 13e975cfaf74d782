// What an opponent does in his turn. He draws from the fight's own luck.
#include "engine/object/Random.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/behaviours/BattleTutorial.h"
#include "game/character/Player.h"
#include "game/skills/abilities/Ability.h"
#include "game/skills/npc/ConditionalNpcAbility.h"
#include "game/skills/npc/NpcAbilityData.h"
#include "game/world/characters/NPC.h"

#include <algorithm>

namespace Battles {

using Choice = Engine::Shared<::Skills::Npc::ConditionalNpcAbility>;

static bool IsUsable(const Choice& choice) { return choice && choice->CanUse(); }

// The larger its weight, the more likely an entry is taken. None when nothing has a weight.
static Choice Draw(const std::vector<Choice>& choices) {
    // With weights 3 and 1 the total is 4. A draw of 0, 1 or 2 falls below zero at the first
    // entry, a 3 only at the second.
    int total = 0;
    for (const Choice& choice : choices) total += choice->Probability();
    if (total <= 0) return {};
    // Opened only when something is really drawn, so a list without weights uses up none of the
    // fight's luck.
    const BattleRandom::Scope random;
    int left = Engine::Random::Range(0, total);
    for (const Choice& choice : choices) {
        left -= choice->Probability();
        if (left < 0) return choice;
    }
    return {};
}

// A tutorial that wants the turn skipped comes before everything else. Next come chosen abilities,
// and the plain weapon attack is what remains when nothing was chosen; it isn't made in a combo
// turn or while the opponent is rooted.
void BattleController::PerformOpponentTurn() {
    const auto skips = [](const auto& behaviour) {
        const auto tutorial = Engine::SharedCast<Behaviours::BattleTutorial>(behaviour);
        return tutorial && tutorial->ShouldOpponentSkipTurn();
    };
    if (std::ranges::any_of(LoadedBattleBehaviours, skips)) return SkipTurn();
    if (auto chosen = ChooseForOpponent(); !chosen.empty()) PerformAbilities(std::move(chosen));
    else if (_battleTurnManager->IsComboTurn() || Opponent->IsRooted()) SkipTurn();
    else PerformOpponentRegularWeaponAbility();
}

auto BattleController::ChooseForOpponent() const -> std::vector<Ability> {
    return _battleTurnManager->IsComboTurn() ? ChooseForComboTurn() : ChooseForRegularTurn();
}

// At most one ability. An empty list sends PerformOpponentTurn on to the weapon attack or the
// skip.
auto BattleController::ChooseForRegularTurn() const -> std::vector<Ability> {
    const auto npc = Engine::RefCast<::Character::NPC>(Opponent);
    if (!npc) return {};
    const Choice main = npc->DefaultAbilityMain(), secondary = npc->DefaultAbilitySecondary();
    const bool canMain = IsUsable(main), canSecondary = IsUsable(secondary);
    Choice chosen;
    if (canMain && canSecondary) chosen = Draw({main, secondary});
    // Reached without a choice when only one of the two is usable, or when both are but neither
    // has a weight; then the main one goes first.
    if (!chosen) chosen = canMain ? main : canSecondary ? secondary : Choice();
    if (!chosen) return {};
    const Ability ability = chosen->GetAbilityInstance();
    chosen->IncreaseUsageCount();
    return {ability};
}

// Draws abilities one after another until the focus no longer pays for any. With 5 focus, a
// default ability for 2 and a combo ability for 4, drawing the default one leaves 3, which rules
// the other out; the default one is drawn again, leaves 1, and the queue ends with two entries.
auto BattleController::ChooseForComboTurn() const -> std::vector<Ability> {
    std::vector<Ability> queue;
    std::vector<Choice> candidates;
    std::size_t defaults = 0;  // they come first, and may be chosen again
    if (const auto npc = Engine::RefCast<::Character::NPC>(Opponent)) {
        for (const Choice& choice : {npc->DefaultAbilityMain(), npc->DefaultAbilitySecondary()})
            if (IsUsable(choice)) candidates.push_back(choice);
        defaults = candidates.size();
        std::ranges::copy_if(npc->ComboAbilities(), std::back_inserter(candidates), IsUsable);
    }
    // A copy, because candidates shrinks in the loop below and its first entries don't stay the
    // defaults.
    std::vector<Choice> repeatable(candidates.begin(), candidates.begin() + static_cast<std::ptrdiff_t>(defaults));
    int committed = 0;
    while (true) {
        // Nothing has been paid yet while the queue is being put together, so the focus already
        // promised is subtracted here. CanUse is asked again in each round, after the last use has
        // been counted.
        std::erase_if(candidates, [&](const Choice& choice) {
            return !choice->CanUse() || Opponent->Focus() - committed < choice->AbilityData()->GetCalculatedFocusCost(Opponent);
        });
        const Choice chosen = Draw(candidates);
        if (!chosen) break;
        const Ability ability = chosen->GetAbilityInstance();
        const int cost = ability->InstanceData()->FocusCost;
        queue.push_back(ability);
        committed += cost;
        chosen->IncreaseUsageCount();
        // A free one would be chosen for ever.
        if (cost <= 0 || std::ranges::find(repeatable, chosen) == repeatable.end()) std::erase(candidates, chosen);
    }
    return queue;
}

void BattleController::PerformOpponentRegularWeaponAbility() {
    const bool useLeft = !Opponent->GetHandHeld(::HeldInHand::Right) && Opponent->GetHandHeld(::HeldInHand::Left);
    // Charges with all his focus or not at all: 4 of 4 gives a charge of 4, 3 of 4 gives 0.
    const int charge = Opponent->Focus() == Opponent->MaxFocus() ? Opponent->Focus() : 0;
    PerformRegularWeaponAttack(Opponent, Player, useLeft ? ::HeldInHand::Left : ::HeldInHand::Right, charge, true);
}

}
