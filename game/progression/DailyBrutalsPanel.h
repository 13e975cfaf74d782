#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"
#include "game/progression/BrutalPortrait.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

namespace Engine {
class CanvasGroup;
class InputAction;
class LocalizedText;
class UiText;
}
namespace World {
class DailyBrutalTiers;
struct DailyBrutalData;
enum class PremiumChestType;
}

namespace UI::Brutals {

class DailyBrutalsPanelCard;

// One day of the week, oldest first.
struct DailyBrutalsPanelStreakDay {
    Engine::Ref<Engine::Object> NotKilledRoot, KilledRoot;
    Engine::Ref<DailyBrutalsPanelCard> Card;
};

// The Brutal of the day: who he is and where he roams, how strong the player wants him, the seven days of the week's hunt, and the pay for
// the last kill. The texts of the page may name what it knows: "Tier {Tier}".
class DailyBrutalsPanel : public Engine::Component {
public:
    int RequiredLevel() const;
    int Streak() const;
    int Tier() const;
    int DailyRewardXp() const;
    int DailyRewardGold() const;
    int DailyRewardShards() const;

    // 1 is the oldest day. A day that hasn't come yet shows nothing.
    void InspectBrutal(int day);
    void ClaimReward();
    void ToggleTiersDropdown();
    bool IsDropdownOpen() const;
    void ChangeTier(int tier);
    const Engine::Asset<Engine::Sprite>& GetSpriteForTier(int tier) const { return _tierIcons.at(static_cast<std::size_t>(tier) - 1); }
    void SelectFirstCard();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void OnTodayChanged(::World::DailyBrutalData today);
    void RefreshStreak();
    void RefreshTiersDropdown();
    void RefreshRewards();
    void RefreshClaim();
    void Inspect(const ::World::DailyBrutalTiers& tiers, int tier, const std::string& hint, bool isToday);
    void OpenDropdown(bool isOpen);

    void NavigateCards();
    void NavigateTiers();
    void HighlightTier(int index);

    std::vector<Engine::Asset<Engine::Sprite>> _tierIcons;
    Engine::Ref<Engine::Object> _featureLockedRoot, _noBrutalInspectPanel, _brutalInspectPanel;
    Engine::Ref<Engine::Image> _portrait;
    Engine::Ref<Engine::UiText> _name, _description;
    Engine::Ref<Engine::Object> _tierDropdownRoot, _tiersDropdownPanel;
    Engine::Ref<Engine::Image> _tierIcon;
    Engine::Ref<Engine::LocalizedText> _tierName;
    Engine::Ref<Engine::Object> _downArrow, _upArrow;
    std::vector<Engine::Ref<Engine::CanvasGroup>> _tierDropdownCanvasGroups;  // one a tier
    Engine::Ref<Engine::LocalizedText> _streakCounter;
    std::vector<DailyBrutalsPanelStreakDay> _streakDays;
    Engine::Ref<Engine::Object> _rewardsPanel;
    Engine::Ref<Engine::UiText> _rewardsText;
    Engine::LocalizedString _dailyBrutalRewardsLocalizedString, _weeklyBrutalRewardsLocalizedString;
    Engine::Ref<Engine::Object> _dailyChest, _uniqueChest, _mythicChest;
    Engine::Ref<Engine::UiText> _xpBonus;
    Engine::Ref<Engine::LocalizedText> _dailyRewardHeader, _dailyRewardBody;

    BrutalPortrait _currentHandle;
    Engine::Shared<Engine::InputAction> _openTiersAction;
    PadCursor _cursor{4};  // four days above, three below
    int _selectedTierIndex = 0;

    REFLECTED
};

}
