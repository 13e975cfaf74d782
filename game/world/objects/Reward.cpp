/*
 * Gives a player what a configured reward names: money, items, health, skill points or a value
 * among the saved variables. GiveReward picks the branch by rewardType. Money goes through
 * GiveCurrency and then GivePickupBonus, items through GetItemsToGive and SlotFor, and yarn values
 * to the SaveManager, floats being worked out by NewYarnFloat first. The giving methods are const,
 * so one reward can be given repeatedly, with filtered items drawn anew.
 */
#include "game/world/objects/Reward.h"

#include "engine/object/Error.h"
#include "engine/object/OrderedMap.h"
#include "engine/object/Pooled.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/PuppetTransform.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ResourceType.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/SeekerOfSets.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/FloatExtensions.h"

REFLECT_ENUM(World::RewardType, None, PrimaryCurrency, Item, YarnBool, YarnFloat, YarnString, PremiumCurrency, BloodStone, Health,
    SkillPoint, Essence)
REFLECT_ENUM(World::YarnFloatRewardType, Set, Add, Remove)
REFLECT(World::Reward)
    FIELD(rewardType)
    FIELD(useItemFilter)
    FIELD(itemId)
    FIELD(itemFilter)
    FIELD(amount)
    FIELD(_yarnVariable)
    FIELD(_yarnBoolValue)
    FIELD(_yarnFloatRewardType)
    FIELD(_yarnFloatValue)
    FIELD(_yarnStringValue)
    FIELD(_customRewardLocalizedString)
    FIELD(_customNotificationType)
END

namespace World {

using ::Character::CharacterStat;

static void Notify(int amount, const std::string& name) {
    ::Services::Instance->NotificationsManager->AddNotification(
        "+" + std::to_string(amount) + " " + name, ::UI::NotificationType::Rewards, false);
}

// Without a custom text the yarn kinds give no message at all.
void Reward::NotifyCustom() const {
    if (!_customRewardLocalizedString.IsEmpty())
        ::Services::Instance->NotificationsManager->AddNotification(_customRewardLocalizedString.Get(), _customNotificationType, false);
}

// Money, items, health and skill points return with messages of their own; the three yarn cases
// break and go on to NotifyCustom. None lands in the default and throws, so a reward needs its
// kind set before it is given.
void Reward::GiveReward(Engine::Ref<::Character::Player> player, bool notify) const {
    const auto saves = ::Services::SaveManager();
    switch (rewardType) {
        case RewardType::PrimaryCurrency:
        case RewardType::PremiumCurrency:
        case RewardType::BloodStone:
        case RewardType::Essence: return GiveCurrency(*player, notify);
        case RewardType::Item: return GiveItems(*player, notify);
        case RewardType::Health:
            player->Heal(amount, false, true);
            if (notify) Notify(amount, ::Character::CharacterStatExtensions::GetLocalizedName(CharacterStat::Health));
            return;
        case RewardType::SkillPoint:
            player->AddExtraSkillPoints(amount);
            if (notify) Notify(amount, ::Localization::LocalizationHelper::GetLocalizedString("Skills/SkillPoints", amount));
            return;
        case RewardType::YarnBool: saves->SetValue(_yarnVariable, _yarnBoolValue); break;
        case RewardType::YarnFloat: saves->SetValue(_yarnVariable, NewYarnFloat()); break;
        case RewardType::YarnString: saves->SetValue(_yarnVariable, _yarnStringValue); break;
        default: throw Engine::OutOfRangeError("rewardType", static_cast<int>(rewardType));
    }
    if (notify) NotifyCustom();
}

// --- money ---

void Reward::GiveCurrency(::Character::Player& player, bool notify) const {
    // The last return stands for Essence without a test, so a new currency needs its own line here
    // besides its case in GiveReward.
    const auto [stat, resource] = [&]() -> std::pair<CharacterStat, ResourceType> {
        if (rewardType == RewardType::PrimaryCurrency) return {CharacterStat::PrimaryCurrency, ResourceType::Gold};
        if (rewardType == RewardType::PremiumCurrency) return {CharacterStat::PremiumCurrency, ResourceType::Shards};
        if (rewardType == RewardType::BloodStone) return {CharacterStat::BloodStone, ResourceType::BloodStone};
        return {CharacterStat::Essence, ResourceType::Essence};
    }();
    player.AddResource(resource, amount, "Chest");
    if (notify) Notify(amount, ::Character::CharacterStatExtensions::GetLocalizedName(stat));
    GivePickupBonus(player);
}

// In dungeons, bought upgrades make gold heal and bloodstones bring gold.
void Reward::GivePickupBonus(::Character::Player& player) const {
    using namespace Dungeons;
    using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
    const bool isGold = rewardType == RewardType::PrimaryCurrency;
    if (!isGold && rewardType != RewardType::BloodStone) return;
    // Compared by address: the bonus is for the dungeon's own player object, not for another one
    // that is given a reward meanwhile.
    if (!DungeonManager::IsInDungeon() || ::Services::Instance->DungeonPlayer.Get() != &player) return;
    const auto upgrade = isGold ? DungeonPermanentUpgrade::GoldPickup : DungeonPermanentUpgrade::BloodstonePickup;
    // For gold the value is a share of MaxHealth, for bloodstones a number of gold pieces: 0.02
    // heals 10 of 500, while 15 brings 15 gold. The amount of the reward plays no part.
    const float bonus =
        DungeonPermanentUpgradeExtensions::GetValue(upgrade, DungeonManager::Instance->GetDungeonPermanentUpgradeLevel(upgrade));
    if (bonus <= 0) return;
    if (isGold) {
        player.Heal(RoundToInt(bonus * static_cast<float>(player.MaxHealth())), false, true);
        return;
    }
    const int gold = RoundToInt(bonus);
    // Added straight to the player rather than through GiveCurrency, so this gold doesn't heal in
    // turn.
    player.AddResource(ResourceType::Gold, gold, "");
    ::Battles::DamageNumbersManager::DoGoldLoot(gold, player.GetTransform(::Character::PuppetTransform::Above)->Position(), true);
}

// --- items ---

std::vector<Engine::Shared<const ::Item>> Reward::GetItemsToGive() const {
    using ItemList = Engine::PooledList<Engine::Shared<const ::Item>>;
    const auto repository = ::Services::Instance->ItemRepository();
    std::vector<Engine::Shared<const ::Item>> items;
    // A plain itemId is repeated amount times, whatever the player owns; an amount of 0 or less
    // gives nothing. The repository must know the id, as GiveItems dereferences the entries.
    if (!useItemFilter) {
        const auto item = repository->GetItem(itemId);
        for (int i = 0; i < amount; ++i) items.push_back(item);
        return items;
    }
    ItemList candidates, owned;
    repository->GetItems(itemFilter, *candidates);
    // What the player has already comes only when nothing else is left.
    std::erase_if(*candidates, [&](const auto& item) {
        // The predicate also sorts: an owned item is copied to the second list before erase_if
        // drops it from the first.
        const bool isOwned = ::Services::Instance->CurrentPlayer->HasItemInInventory(item->ID);
        if (isOwned) owned->push_back(item);
        return isOwned;
    });
    const auto& choice = candidates->empty() ? *owned : *candidates;
    // Nothing fits the filter, owned or not. The draw below needs at least one entry.
    if (choice.empty()) return items;
    const auto seeker =
        ::Skills::SkillRepository::GetInstance()->GetSkill<::Skills::Passives::Magical::SeekerOfSets>(::Skills::SkillID::SeekerOfSets);
    // Drawn with replacement, so an amount of 3 may bring the same item three times. With
    // UseItemId set the pick is kept; otherwise what SeekerOfSets answers for it is given instead.
    for (int i = 0; i < amount; ++i) {
        const auto& pick = choice[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(choice.size())))];
        items.push_back(itemFilter.UseItemId ? pick : seeker->Evaluate(pick));
    }
    return items;
}

// In a dungeon he wears what he finds as soon as a place is free.
static ItemSlotType SlotFor(const ::Item& item, const ::Character::Player& player) {
    // None means that no slot is chosen: for players other than a DungeonPlayer, for things that
    // aren't equipment, and when no valid slot is both unlocked and empty. Otherwise the first
    // such slot wins.
    if (!dynamic_cast<const ::Character::DungeonPlayer*>(&player) || item.ItemType != ItemType::Equipment) return ItemSlotType::None;
    for (const ItemSlotType slot : EquipmentTypeExtensions::GetValidItemSlots(item.GetEquipmentType()))
        if (player.IsItemSlotUnlocked(slot) && !player.GetInventoryItemInSlot(slot)) return slot;
    return ItemSlotType::None;
}

Reward Reward::OfItem(int itemId, int amount) {
    Reward reward(RewardType::Item, amount);
    reward.itemId = itemId;
    return reward;
}

void Reward::GiveItems(::Character::Player& player, bool notify) const {
    Engine::OrderedMap<int, int> counts;
    for (const auto& item : GetItemsToGive()) {
        // The slot is asked for just before adding, so that a second find meets the inventory as
        // the first left it.
        player.AddItemToInventory(item, SlotFor(*item, player), false);
        // Counted by the id of what was really given, so three alike make one message with +3.
        ++counts[item->ID];
    }
    if (!notify) return;
    for (const auto& [id, count] : counts) Notify(count, ::Services::Instance->ItemRepository()->GetItem(id)->GetName());
}

// --- what talks remember ---

float Reward::NewYarnFloat() const {
    float stored = 0;
    // Set is told apart first and doesn't read the save. With Add, 2 onto a stored 5 gives 7.
    const bool isStored = _yarnFloatRewardType != YarnFloatRewardType::Set && ::Services::SaveManager()->TryGetValue(_yarnVariable, stored);
    switch (_yarnFloatRewardType) {
        case YarnFloatRewardType::Set: return _yarnFloatValue;
        case YarnFloatRewardType::Add: return stored + _yarnFloatValue;
        case YarnFloatRewardType::Remove: return isStored ? stored - _yarnFloatValue : _yarnFloatValue;
    }
    // Reached with a value outside the enum; the three named ones have returned by now.
    throw Engine::OutOfRangeError("_yarnFloatRewardType", static_cast<int>(_yarnFloatRewardType));
}

}
