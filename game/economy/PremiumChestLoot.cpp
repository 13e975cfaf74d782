/*
 * Decides what a premium chest holds and how likely an abyssal weapon is. GetLoot seeds the random
 * state from the save, then lets a ChestLoot fill the content, one item for each rarity asked for.
 * For such an item it picks a kind of gear, derives a range of levels from what the player wears,
 * and widens that range until the repository offers something he doesn't own. The excluded ids and
 * the given kinds last for one chest, so an earlier pick influences the later ones.
 */
#include "engine/object/Random.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/HelperMethods.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/util/FloatExtensions.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"

#include <algorithm>

namespace UI {

using ::Character::Player;
using ::World::PremiumChestType;
using ::World::LootBags::LootBagContent;

namespace {

constexpr int Highest = Item::MaxItemLevel;

// What one chest gives. It prefers kinds of gear in which the player can still improve, and gives each kind once.
class ChestLoot {
public:
    // The content is held by reference and must outlive this object. What lies in storage counts
    // as owned just like what he carries.
    explicit ChestLoot(LootBagContent& content) : _content(content) {
        const auto player = Player::Current();
        for (const auto* const belongings : {&player->Inventory, &player->Storage})
            for (const auto& item : *belongings) Exclude(item->ItemID);
    }

    void Add(Rarity rarity) { Add(rarity, _givenTypes); }
    // A list of its own keeps this extra weapon out of _givenTypes, so a later pick of the same
    // chest may still be HandHeld.
    void AddAbyssalWeapon() {
        std::vector<EquipmentType> ownList;
        Add(Rarity::Abyssal, ownList);
    }

private:
    using Items = std::vector<Engine::Shared<const Item>>;

    void Exclude(int id) {
        if (std::ranges::find(_excluded, id) == _excluded.end()) _excluded.push_back(id);
    }

    // The exclusions come by value because they are moved into the filter; the caller's list stays
    // whole for the next search. Both level bounds are passed on as they are, so equal ones ask
    // for a single level.
    static Items Find(Rarity rarity, EquipmentType type, int low, int high, std::vector<int> exclusions) {
        ItemFilter filter;
        filter.UseItemType = filter.UseEquipmentType = filter.UseRarity = filter.UseItemLevel = filter.UseExclusions = true;
        filter.ItemType = ItemType::Equipment;
        filter.EquipmentType = type;
        filter.MinRarity = filter.MaxRarity = rarity;
        filter.MinItemLevel = low;
        filter.MaxItemLevel = high;
        filter.Exclusions = std::move(exclusions);
        Items found;
        Services::Instance->ItemRepository()->GetItems(filter, found);
        return found;
    }

    void Add(Rarity rarity, std::vector<EquipmentType>& givenTypes) {
        const Items found = FindItemsForItemRarity(rarity, givenTypes);
        // A failed pick is logged and skipped: the chest then holds one thing less, and the kind
        // isn't marked as given.
        if (found.empty()) {
            ::Util::Analytics::LogExceptionToCrashlytics("No item for a premium chest: " + RarityExtensions::GetLocalizedName(rarity));
            return;
        }
        const auto item = ItemExtensions::GroupByItemLevelAndSelectRandomItem(found);
        _content.Loot.push_back(Engine::MakeShared<PersistentItem>(item));
        givenTypes.push_back(item->GetEquipmentType());
        // An item below the highest level can't be found again by later picks, unless the last
        // resort drops the exclusions. One of the highest level stays available.
        if (item->ItemLevel < Highest) Exclude(item->ID);
    }

    // He wears nothing there, or something that isn't the best of this rarity.
    static bool CanImprove(EquipmentType type, Rarity rarity) {
        return std::ranges::any_of(EquipmentTypeExtensions::GetValidItemSlots(type), [rarity](ItemSlotType slot) {
            const auto worn = Player::Current()->GetInventoryItemInSlot(slot);
            return !worn || !worn->item || worn->item->Rarity != rarity || worn->item->ItemLevel < Highest;
        });
    }

    // Kinds already given drop out first. Preferred are those with a best item he doesn't own yet,
    // then those where CanImprove holds; if neither leaves anything, all remaining candidates are
    // open. Seven kinds are enough, as a chest asks for at most three through the shared list: it
    // chooses from 7, then 6, then 5. The order of the candidates matters, because the same random
    // number picks by position.
    EquipmentType ChooseType(Rarity rarity, const std::vector<EquipmentType>& givenTypes) const {
        using enum EquipmentType;
        std::vector<EquipmentType> candidates{HeadArmor, ChestArmor, HandArmor, HandHeld, LegArmor, FeetArmor, Ring}, preferred, others;
        for (const EquipmentType given : givenTypes)
            if (const auto found = std::ranges::find(candidates, given); found != candidates.end()) candidates.erase(found);
        for (const EquipmentType type : candidates)
            (Find(rarity, type, Highest, Highest, _excluded).empty() ? others : preferred).push_back(type);
        std::ranges::copy_if(others, std::back_inserter(preferred), [rarity](EquipmentType type) { return CanImprove(type, rarity); });
        const auto& choice = preferred.empty() ? candidates : preferred;
        return choice[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(choice.size())))];
    }

    // The levels that are worth having beside the weakest thing that he wears there.
    static std::pair<int, int> LevelsWorthHaving(EquipmentType type, Rarity rarity) {
        const auto value = [](const PersistentItem& item) { return std::max(item.item->BaseGearScore(), 1); };
        Player::OwnedItem weakest;
        for (const ItemSlotType slot : EquipmentTypeExtensions::GetValidItemSlots(type)) {
            const auto worn = Player::Current()->GetInventoryItemInSlot(slot);
            // Empty slots are passed over, so with one of two slots filled the worn item sets the
            // measure.
            if (worn && worn->item && (!weakest || value(*worn) < value(*weakest))) weakest = worn;
        }
        const int level = weakest ? weakest->item->ItemLevel : 0;
        const int offset = RarityExtensions::GetRarityOffset(weakest ? weakest->item->Rarity : Rarity::Rare);
        const float better = static_cast<float>(RarityExtensions::GetRarityOffset(rarity) - offset) / 2;
        using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
        const int low = level < 1 ? 1 : std::clamp(RoundToInt(static_cast<float>(level + 1) - better), 1, Highest);
        const int high = RoundToInt(static_cast<float>(std::max(level, 1) + 5) - better);
        // Using low as the lower bound keeps the range from turning upside down, and low itself
        // never exceeds Highest.
        return {low, std::clamp(high, low, Highest)};
    }

    Items FindItemsForItemRarity(Rarity rarity, const std::vector<EquipmentType>& givenTypes) const {
        EquipmentType type = ChooseType(rarity, givenTypes);
        auto [low, high] = LevelsWorthHaving(type, rarity);
        if (rarity == Rarity::Abyssal) type = EquipmentType::HandHeld;
        // A copy, so that the best items let in again below stay excluded in _excluded for later
        // picks.
        std::vector<int> excluded = _excluded;
        if (high == Highest && Find(rarity, type, Highest, Highest, excluded).empty())
            // He has all of the best ones, so he may get one again.
            std::erase_if(excluded, [](int id) {
                const auto item = Services::Instance->ItemRepository()->GetItem(id);
                return item && item->ItemLevel >= Highest;
            });
        // The range grows by one level a turn, first upward to Highest, then downward to
        // MinItemLevel, so the loop ends. From 8 to 12 it tries 8 to 13 before it ever tries level
        // 7.
        while (true) {
            Items found = Find(rarity, type, low, high, excluded);
            if (!found.empty()) return found;
            if (high < Highest) ++high;
            else if (low > Item::MinItemLevel) --low;
            else return Find(rarity, type, low, high, {});  // he owns everything
        }
    }

    LootBagContent& _content;
    std::vector<int> _excluded;
    std::vector<EquipmentType> _givenTypes;
};

}

// Without a backend, its bootstrap data or the events in it, the answer is null, which callers
// treat as no event running.
Engine::Shared<::Backend::EventEntry> PremiumChestPopup::GetAbyssalWeaponEvent() {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    const auto events = backend && backend->CachedBootstrapData() ? backend->CachedBootstrapData()->Events : nullptr;
    return events ? events->GetActiveEvent(::Backend::EventModifierType::AbyssalWeaponDropChance) : nullptr;
}

// The event's value replaces the usual chance and isn't added to it: 0.1 means 0.1, not 0.15.
float PremiumChestPopup::GetAbyssalWeaponChance() {
    const auto event = GetAbyssalWeaponEvent();
    return event ? event->ModifierValue : AbyssalWeaponsChance;
}

LootBagContent PremiumChestPopup::GetLoot(PremiumChestType type) {
    SaveDataDTO& save = *::Core::SaveManager::Instance->SaveDataDTO;
    LootBagContent content;
    ChestLoot loot(content);
    const auto add = [&loot](std::initializer_list<Rarity> rarities) {
        for (const Rarity rarity : rarities) loot.Add(rarity);
    };
    // This has to stand before the first draw and live until the function ends, since the roll and
    // the picks depend on the seed.
    const ::Util::RandomStateScope chest(save.GetPremiumChestSeed(type));
    switch (type) {
        using enum Rarity;
        case PremiumChestType::Common: add({Common}); break;
        case PremiumChestType::Rare: add({Rare, Common, Common}); break;
        case PremiumChestType::Unique: add({Unique, Rare, Rare}); break;
        case PremiumChestType::Mythic:
            // Below the required level the && stops before the roll, so no random number is drawn
            // for it. UpdateUI tests the same level before it mentions the weapon; change both
            // together.
            if (Services::Instance->Player->Level() >= AbyssalWeaponsLevelRequirement &&
                ::Util::HelperMethods::RollChance(GetAbyssalWeaponChance()))
                loot.AddAbyssalWeapon();
            add({Mythic, Legendary, Unique});
            break;
        case PremiumChestType::Bloodstone: content.Bloodstones = BloodstoneAmount; break;
        default: throw Engine::OutOfRangeError("type", static_cast<long long>(type));
    }
    // The count rises after the loot is complete; an unknown type throws above and leaves it
    // alone.
    save.IncreasePremiumChestCount(type);
    return content;
}

}
