#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"
#include "game/core/ContentKinds.h"
#include "game/items/ItemFilter.h"

#include <optional>
#include <string>
#include <vector>

class Item;
namespace Character {
class Player;
}
namespace UI {
enum class NotificationType;
}

namespace World {

enum class RewardType {
    None = 0,
    PrimaryCurrency,
    Item,
    YarnBool,
    YarnFloat,
    YarnString,
    PremiumCurrency,
    BloodStone,
    Health,
    SkillPoint,
    Essence
};
enum class YarnFloatRewardType { Set = 0, Add, Remove };

// What a chest, a talk or the store gives: money, items, health, skill points, or a value that talks remember.
class Reward {
public:
    Reward() = default;
    Reward(RewardType rewardType, int amount) : rewardType(rewardType), amount(amount) {}

    static Reward OfItem(int itemId, int amount = 1);
    World::RewardType Type() const { return rewardType; }
    int Amount() const { return amount; }
    int ItemId() const { return itemId; }
    // Of a reward that always is the same item.
    std::optional<int> FixedItemId() const {
        return rewardType == World::RewardType::Item && !useItemFilter ? std::optional(itemId) : std::nullopt;
    }

    // The player reads about it only with `notify`.
    void GiveReward(Engine::Ref<::Character::Player> player, bool notify = true) const;
    // Those of a reward of items; each call draws anew.
    std::vector<Engine::Shared<const ::Item>> GetItemsToGive() const;

private:
    void GiveCurrency(::Character::Player& player, bool notify) const;
    void GivePickupBonus(::Character::Player& player) const;
    void GiveItems(::Character::Player& player, bool notify) const;
    float NewYarnFloat() const;
    void NotifyCustom() const;

    RewardType rewardType = RewardType::None;
    bool useItemFilter = false;
    Content::ItemId itemId;
    ItemFilter itemFilter;
    int amount = 0;
    Engine::VariableName _yarnVariable;
    bool _yarnBoolValue = false;
    YarnFloatRewardType _yarnFloatRewardType = YarnFloatRewardType::Set;
    float _yarnFloatValue = 0;
    std::string _yarnStringValue;
    Engine::LocalizedString _customRewardLocalizedString;
    ::UI::NotificationType _customNotificationType{};

    REFLECTED
};

}
