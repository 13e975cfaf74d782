/*
 * Puts the player's abilities in the order he has chosen. GetSortedAbilities gathers the learned
 * ones from the repository and sorts them by the mode kept in the save; SortAbilities compares a
 * key for that mode first and the focus cost second. Usage counts and the custom order are read
 * from the save at each comparison, so neither may change during a sort.
 */
#include "game/battles/BattleAbilitySorting.h"

#include "engine/text/Culture.h"
#include "game/character/Character.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"

#include <algorithm>

namespace Battles::UI::BattleAbilitySortingExtensions {

using ::Skills::Abilities::Ability;

// The key is built from the enum's number, so Usage asks for "BattleAbilitySorting/2"; reordering
// the enum would mix up the names.
std::string GetLocalizedName(BattleAbilitySorting sorting) {
    return ::Localization::LocalizationHelper::GetLocalizedString("BattleAbilitySorting/" + std::to_string(static_cast<int>(sorting)));
}

// What an ability is sorted by, smaller first.
static std::pair<int, std::string> KeyOf(BattleAbilitySorting sorting, const Ability& ability) {
    const SaveDataDTO& save = *::Core::SaveManager::Instance->SaveDataDTO;
    switch (sorting) {
        case BattleAbilitySorting::Alphabetical: return {0, Engine::Culture::Invariant().ToUpper(ability.GetName())};
        case BattleAbilitySorting::Usage: {
            // Negated so that the most used come first: 7 uses give -7, before 2 uses with -2, and
            // unused ones give 0 and come last.
            const int* const uses = save.battleAbilityUsageCount->Find(ability.SkillID());
            return {uses ? -*uses : 0, ""};
        }
        case BattleAbilitySorting::Custom: {
            const auto& order = *save.battleAbilityCustomOrder;
            // An ability missing from the custom order gets the list's length as its place, which
            // puts it behind all listed ones.
            return {static_cast<int>(std::find(order.begin(), order.end(), ability.SkillID()) - order.begin()), ""};
        }
        default: return {};
    }
}

void SortAbilities(BattleAbilitySorting sorting, AbilityList& abilities, const Engine::Ref<::Character::Character>& character) {
    std::stable_sort(abilities.begin(), abilities.end(), [&](const auto& a, const auto& b) {
        const auto first = KeyOf(sorting, *a), second = KeyOf(sorting, *b);
        // Focus has the same empty key for all, so cost alone decides there. The sort is stable,
        // so a full tie keeps the order it came in.
        return first != second ? first < second : a->GetFocusCost(character) < b->GetFocusCost(character);
    });
}

AbilityList GetSortedAbilities(const Engine::Ref<::Character::Character>& character) {
    AbilityList abilities;
    for (const auto& skill : ::Skills::SkillRepository::GetInstance()->Skills()) {
        // Skills that are not abilities become null in this cast and are passed over.
        const Engine::Asset<Ability> ability(std::dynamic_pointer_cast<const Ability>(skill.Pointer()));
        if (ability && character->GetSkillLevel(ability->SkillID()) > 0) abilities.push_back(ability);
    }
    SortAbilities(::Core::SaveManager::Instance->SaveDataDTO->battleAbilitySorting, abilities, character);
    return abilities;
}

}
