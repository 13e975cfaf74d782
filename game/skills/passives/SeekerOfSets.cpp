/*
 * Swaps a found set item for a piece the player does not have yet, drawn from the sets he already
 * owns something of. Evaluate is a chain of early exits: whatever is not a set item, fails the
 * roll or finds nothing missing comes back as it went in.
 */
#include "game/skills/passives/SeekerOfSets.h"

#include "engine/object/Pooled.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"

REFLECT(Skills::Passives::Magical::SeekerOfSets, Skills::Passives::PassiveSkill)
    FIELD(_chancePerPoint)
END

namespace Skills::Passives::Magical {

Engine::Shared<const ::Item> SeekerOfSets::Evaluate(const Engine::Shared<const ::Item>& item) const {
    // A null item takes this way out too, so the caller gets null back.
    if (!item || item->Rarity != Rarity::Set) return item;
    const auto player = ::Services::Instance->CurrentPlayer;
    // The chance grows with the level: at level 5 it is 0.03 * 5 = 0.15, which Tells shows as 15.
    if (!::Util::HelperMethods::RollChance(_chancePerPoint * static_cast<float>(player->GetSkillLevel(::Skills::SkillID::SeekerOfSets))))
        return item;

    const auto repository = ::Services::Instance->ItemRepository();
    // Each ID is listed once. Two owned pieces of one set would otherwise enter its missing pieces
    // twice and make them likelier in the draw.
    Engine::PooledList<int> missing;
    for (const auto& owned : player->Inventory) {
        if (!owned->item || !owned->item->ItemSet) continue;
        ItemFilter filter;
        filter.UseItemSet = true;
        filter.ItemSet = owned->item->ItemSet;
        Engine::PooledList<Engine::Shared<const ::Item>> pieces;
        repository->GetItems(filter, *pieces);
        for (const auto& piece : *pieces)
            if (std::find(missing->begin(), missing->end(), piece->ID) == missing->end() && !player->HasItemInInventory(piece->ID))
                missing->push_back(piece->ID);
    }
    // The empty case must be settled first, for the draw needs at least one valid index.
    return missing->empty()
        ? item
        : repository->GetItem((*missing)[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(missing->size())))]);
}

}
