/*
 * Shows the Brutal of the day, the streak of kills and their pay, and lets the player choose a
 * tier and claim a chest. The facts are read from BrutalManager and the current save at each
 * refresh, so whoever changes them has to refresh the parts that show them. Enabling fills the
 * page and listens for new daily data; disabling empties it again. In each frame the pad serves
 * one thing only: the waiting reward first, then the open list of tiers, then the cards.
 */
#include "game/progression/DailyBrutalsPanel.h"

#include "engine/draw/Sprite.h"
#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/UiText.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/WorldSignals.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/progression/DailyBrutalsPanelCard.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/FloatExtensions.h"
#include "game/util/InputExtensions.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"

#include <algorithm>

REFLECT(UI::Brutals::DailyBrutalsPanelStreakDay)
    FIELD(NotKilledRoot)
    FIELD(KilledRoot)
    FIELD(Card)
END
REFLECT(UI::Brutals::DailyBrutalsPanel, Engine::Component)
    FIELD(_tierIcons)
    FIELD(_featureLockedRoot)
    FIELD(_noBrutalInspectPanel)
    FIELD(_brutalInspectPanel)
    FIELD(_portrait)
    FIELD(_name)
    FIELD(_description)
    FIELD(_tierDropdownRoot)
    FIELD(_tiersDropdownPanel)
    FIELD(_tierIcon)
    FIELD(_tierName)
    FIELD(_downArrow)
    FIELD(_upArrow)
    FIELD(_tierDropdownCanvasGroups)
    FIELD(_streakCounter)
    FIELD(_streakDays)
    FIELD(_rewardsPanel)
    FIELD(_rewardsText)
    FIELD(_dailyBrutalRewardsLocalizedString)
    FIELD(_weeklyBrutalRewardsLocalizedString)
    FIELD(_dailyChest)
    FIELD(_uniqueChest)
    FIELD(_mythicChest)
    FIELD(_xpBonus)
    FIELD(_dailyRewardHeader)
    FIELD(_dailyRewardBody)
    PROPERTY(RequiredLevel)
    PROPERTY(Streak)
    PROPERTY(Tier)
    PROPERTY(DailyRewardXp)
    PROPERTY(DailyRewardGold)
    PROPERTY(DailyRewardShards)
    OPERATION(InspectBrutal)
    OPERATION(ClaimReward)
    OPERATION(ToggleTiersDropdown)
    OPERATION(ChangeTier)
END

namespace UI::Brutals {

using ::ControllerSupport::GameInput;
using ::Core::Signals::OnDailyBrutalDataChanged, ::Core::Signals::Signals;
using ::Util::ExtensionMethods::InputExtensions;
using ::World::BrutalManager;
using ::World::PremiumChestType;

// Null without a save manager or a save, so the callers test it before they read from it.
static SaveDataDTO* Save() {
    const auto saves = ::Core::SaveManager::Instance;
    return saves ? saves->SaveDataDTO.Get() : nullptr;
}
static Engine::Ref<PremiumChestPopup> Chests() {
    const auto interface = ::UIManager::Current();
    return interface ? interface->PremiumChestPopup : nullptr;
}

// Only the newest day of the streak is looked at; an older unclaimed one does not bring up the
// reward.
static bool HasReward(const Engine::Ref<BrutalManager>& hunts) {
    return hunts && !hunts->DailyBrutalStreak.empty() && !hunts->DailyBrutalStreak.back().Claimed;
}

// --- what its texts name ---

// Those of today's Brutal; once he fell, or before one came, those that he paid or would.
static BrutalManager::Rewards ShownRewards() {
    const auto hunts = BrutalManager::Instance;
    if (!hunts || !Save()) return {};
    const auto& streak = hunts->DailyBrutalStreak;
    const int count = static_cast<int>(streak.size());
    // The last argument is the number of kills before this one. With three kills and today's
    // Brutal alive it is 3; once he has fallen the streak holds four and the next line passes 4 -
    // 1 = 3, so the texts keep their numbers.
    if (const auto& today = hunts->DailyBrutalData(); today.IsValid()) return hunts->GetDailyBrutalRewards(today.Date, today.Tier, count);
    if (count > 0) return hunts->GetDailyBrutalRewards(streak.back().Date, streak.back().Tier, count - 1);
    return hunts->GetDailyBrutalRewards(Engine::DateTime::Today(), Save()->lastChosenDailyBrutalTier, 0);
}

int DailyBrutalsPanel::RequiredLevel() const { return BrutalManager::Instance ? BrutalManager::Instance->DailyBrutalsRequiredLevel() : 0; }
int DailyBrutalsPanel::Streak() const { return BrutalManager::Instance ? BrutalManager::Instance->GetTotalDailyBrutalStreakDayCount() : 0; }
// Tiers count from 1, so without a save the first one is named.
int DailyBrutalsPanel::Tier() const { return Save() ? Save()->lastChosenDailyBrutalTier : 1; }
int DailyBrutalsPanel::DailyRewardXp() const { return ShownRewards().Experience; }
int DailyBrutalsPanel::DailyRewardGold() const { return ShownRewards().Gold; }
int DailyBrutalsPanel::DailyRewardShards() const { return ShownRewards().Shards; }

// --- opening ---

void DailyBrutalsPanel::OnCreated() {
    Component::OnCreated();
    _openTiersAction = GameInput::FindAction("Brutals/Open Tiers");
}

void DailyBrutalsPanel::OnEnabled() {
    Component::OnEnabled();
    OpenDropdown(false);
    RefreshStreak();
    RefreshTiersDropdown();
    RefreshRewards();
    RefreshClaim();
    // Days count from 1, so 0 matches neither a kill nor today's Brutal and brings up the empty
    // panel.
    InspectBrutal(0);
    const auto hunts = BrutalManager::Instance;
    _featureLockedRoot->SetActive(!hunts || !hunts->IsDailyBrutalFeatureUnlocked());
    if (hunts) hunts->SetHasUnseenDailyBrutalUpdates(false);
    // Listening starts before the state is updated below, so that a change announced by that
    // update already reaches this page.
    Signals::Get<OnDailyBrutalDataChanged>().AddListener(Engine::Bind<&DailyBrutalsPanel::OnTodayChanged>(this));
    if (!hunts || hunts->DailyBrutalData().IsValid()) return;
    // Nobody may have answered when the day began.
    const auto& streak = hunts->DailyBrutalStreak;
    // After a kill made today it is normal that no Brutal is left, and nothing is asked. Only an
    // empty streak or a last kill from an earlier day means that one is still due.
    if (streak.empty() || streak.back().Date.Date() < Engine::DateTime::Today()) hunts->UpdateDailyBrutalState();
}

// The day's Brutal may come while the page is open.
void DailyBrutalsPanel::OnTodayChanged(::World::DailyBrutalData) {
    RefreshStreak();
    RefreshRewards();
    // A reward still waiting keeps its panel as it is; RefreshClaim would play the chest's
    // appearance once more.
    if (HasReward(BrutalManager::Instance)) return;
    // With a new week the last one's pay is gone.
    _rewardsPanel->SetActive(false);
    if (const auto chests = Chests()) chests->StopLoops();
}

void DailyBrutalsPanel::OnDisabled() {
    Signals::Get<OnDailyBrutalDataChanged>().RemoveListener(Engine::Bind<&DailyBrutalsPanel::OnTodayChanged>(this));
    for (const auto& day : _streakDays) day.Card->Setup(nullptr, {}, false);
    OpenDropdown(false);
    // Day 0 also takes the branch that releases the portrait.
    InspectBrutal(0);
    if (const auto chests = Chests()) chests->StopLoops();
    _cursor.Leave();
    Component::OnDisabled();
}

// --- the week ---

void DailyBrutalsPanel::RefreshStreak() {
    _streakCounter->Refresh();
    const auto hunts = BrutalManager::Instance;
    if (!hunts) return;
    const auto& streak = hunts->DailyBrutalStreak;
    const auto& today = hunts->DailyBrutalData();
    // With two kills, slots 0 and 1 show the fallen, slot 2 shows today's Brutal if there is one,
    // and the remaining slots are emptied.
    for (std::size_t i = 0; i < _streakDays.size(); ++i) {
        const DailyBrutalsPanelStreakDay& day = _streakDays[i];
        const bool isKilled = i < streak.size();
        day.NotKilledRoot->SetActive(!isKilled);
        day.KilledRoot->SetActive(isKilled);
        if (isKilled) day.Card->Setup(&hunts->GetDailyBrutalTiers(streak[i].DailyBrutalId), GetSpriteForTier(streak[i].Tier), true);
        else if (i == streak.size() && today.IsValid())
            day.Card->Setup(&hunts->GetDailyBrutalTiers(today.DailyBrutalId), GetSpriteForTier(today.Tier), false);
        else day.Card->Setup(nullptr, {}, false);
    }
}

void DailyBrutalsPanel::RefreshRewards() {
    const auto hunts = BrutalManager::Instance;
    const float bonus = hunts ? hunts->XpBonusPerStreakDay() * static_cast<float>(hunts->DailyBrutalStreak.size()) : 0;
    // The bonus is a fraction: 0.05 for each day and three kills give 0.15, shown as +15%.
    // Rounding keeps a float slightly below 15 from being shown as 14.
    _xpBonus->SetText("+" + std::to_string(::Util::ExtensionMethods::FloatExtensions::RoundToInt(bonus * 100)) + "%");
    _dailyRewardHeader->Refresh();
    _dailyRewardBody->Refresh();
}

// --- one of them ---

void DailyBrutalsPanel::InspectBrutal(int day) {
    const auto hunts = BrutalManager::Instance;
    const int count = hunts ? static_cast<int>(hunts->DailyBrutalStreak.size()) : 0;
    if (hunts && day == count + 1 && hunts->DailyBrutalData().IsValid()) {
        const auto& today = hunts->DailyBrutalData();
        Inspect(hunts->GetDailyBrutalTiers(today.DailyBrutalId), today.Tier, today.Route.LocalizedHint.Get(), true);
    } else if (day >= 1 && day <= count) {
        const auto& kill = hunts->DailyBrutalStreak[static_cast<std::size_t>(day) - 1];
        Inspect(hunts->GetDailyBrutalTiers(kill.DailyBrutalId), kill.Tier, "", false);
    } else {
        _currentHandle.Release(_portrait);
        _noBrutalInspectPanel->SetActive(true);
        _brutalInspectPanel->SetActive(false);
    }
}

// Only today's Brutal brings a hint and the choice of a tier, as the tier of a kill is settled.
// The tier must be one that these tiers have, since the Brutal found for it is used unchecked.
void DailyBrutalsPanel::Inspect(const ::World::DailyBrutalTiers& tiers, int tier, const std::string& hint, bool isToday) {
    _noBrutalInspectPanel->SetActive(false);
    _name->SetText(tiers.GetBrutalForTier(tier)->ShownName());
    _description->SetText(tiers.LocalizedDescription.Get() + (hint.empty() ? "" : "\n\n" + hint));
    _tierDropdownRoot->SetActive(isToday);
    _brutalInspectPanel->SetActive(true);
    _currentHandle.Show(_portrait, tiers.AddressablePortrait);
}

// --- how strong he is to be ---

bool DailyBrutalsPanel::IsDropdownOpen() const { return _tiersDropdownPanel->IsActive(); }

void DailyBrutalsPanel::OpenDropdown(bool isOpen) {
    // Closing resets the selected index to -1, from which NavigateTiers knows that it has to start
    // at the chosen tier next time.
    if (!isOpen) HighlightTier(-1);
    _tiersDropdownPanel->SetActive(isOpen);
    _downArrow->SetActive(!isOpen);
    _upArrow->SetActive(isOpen);
}
void DailyBrutalsPanel::ToggleTiersDropdown() { OpenDropdown(!IsDropdownOpen()); }

void DailyBrutalsPanel::RefreshTiersDropdown() {
    _tierName->Refresh();
    _tierIcon->SetPicture(GetSpriteForTier(Tier()));
    for (std::size_t i = 0; i < _tierDropdownCanvasGroups.size(); ++i) {
        // Entry 0 stands for tier 1. The chosen tier is shown in full and cannot be pressed; the
        // others are dimmed but can be.
        const bool isChosen = static_cast<int>(i) + 1 == Tier();
        _tierDropdownCanvasGroups[i]->SetAlpha(isChosen ? 1 : 0.75f);
        _tierDropdownCanvasGroups[i]->SetInteractable(!isChosen);
    }
}

void DailyBrutalsPanel::ChangeTier(int tier) {
    // The list closes even when the same tier is chosen again; nothing else happens then.
    OpenDropdown(false);
    if (!Save() || tier == Save()->lastChosenDailyBrutalTier) return;
    // The new tier has to be in the save before the refreshes, since Tier() reads it from there.
    Save()->lastChosenDailyBrutalTier = tier;
    const auto hunts = BrutalManager::Instance;
    hunts->UpdateDailyBrutalState();
    RefreshTiersDropdown();
    RefreshStreak();
    RefreshRewards();
    // One past the kills is today's slot, so the Brutal just changed is the one inspected.
    InspectBrutal(static_cast<int>(hunts->DailyBrutalStreak.size()) + 1);
}

// --- the pay ---

void DailyBrutalsPanel::RefreshClaim() {
    const auto hunts = BrutalManager::Instance;
    const bool hasReward = HasReward(hunts);
    _rewardsPanel->SetActive(hasReward);
    if (!hasReward) return;
    // HasReward has made sure that the streak is not empty, so size() - 1 cannot wrap around.
    const PremiumChestType chest = hunts->GetChestForStreakDay(hunts->DailyBrutalStreak.size() - 1);
    // The chest depends on the position in the streak; whatever is not Common gets the weekly
    // text.
    const bool isDaily = chest == PremiumChestType::Common;
    _rewardsText->SetText((isDaily ? _dailyBrutalRewardsLocalizedString : _weeklyBrutalRewardsLocalizedString).Get());
    _dailyChest->SetActive(isDaily);
    _uniqueChest->SetActive(chest == PremiumChestType::Unique);
    _mythicChest->SetActive(chest == PremiumChestType::Mythic);
    if (const auto chests = Chests()) chests->PlayAppearance(chest);
}

void DailyBrutalsPanel::ClaimReward() {
    const auto hunts = BrutalManager::Instance;
    // A second press finds the last day claimed once it is marked so, and pays nothing.
    if (!HasReward(hunts)) return;
    const std::size_t last = hunts->DailyBrutalStreak.size() - 1;
    // The kind of chest is kept for the opening shown after the pay. Saving follows the pay, so
    // that the saved state includes it.
    const PremiumChestType chest = hunts->GetChestForStreakDay(last);
    const auto bag = hunts->PayStreakDay(last);
    ::UIManager::Current()->LootBagPopup->OpenLootBag(bag);
    ::Core::SaveManager::Instance->AutoSave();
    if (const auto chests = Chests()) {
        chests->PlayOpening(chest);
        chests->StopLoops();
    }
    // With the last day claimed this hides the panel, and the pad goes back to the cards.
    RefreshClaim();
}

// --- a pad ---

void DailyBrutalsPanel::SelectFirstCard() {
    _cursor.Leave();
    // The first slot holds the oldest kill of the streak, or today's Brutal while there is no
    // kill.
    InspectBrutal(1);
}

void DailyBrutalsPanel::HighlightTier(int index) {
    _selectedTierIndex = index;
    // An index of -1 matches no entry, so it takes the highlight off the whole list.
    for (std::size_t i = 0; i < _tierDropdownCanvasGroups.size(); ++i)
        Highlight::ShowAtOnce(&_tierDropdownCanvasGroups[i]->Owner(), static_cast<int>(i) == index, 1.1f);
}

void DailyBrutalsPanel::NavigateTiers() {
    // A finger opened the list.
    if (_selectedTierIndex < 0) HighlightTier(Tier() - 1);
    // Upwards he gets stronger.
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction) && std::abs(direction.Y) > 0.5f)
        HighlightTier(
            std::clamp(_selectedTierIndex + (direction.Y > 0 ? 1 : -1), 0, static_cast<int>(_tierDropdownCanvasGroups.size()) - 1));
    // The index counts from 0 and tiers from 1, so index 3 chooses tier 4. ChangeTier also closes
    // the list.
    if (GameInput::WasSubmitted()) ChangeTier(_selectedTierIndex + 1);
}

void DailyBrutalsPanel::NavigateCards() {
    // The cards are listed in the order of the slots, so the cursor's index plus 1 is the day to
    // inspect. A frame that moves the cursor ends there and does not open the list.
    std::vector<Engine::Ref<DailyBrutalsPanelCard>> cards;
    for (const auto& day : _streakDays) cards.push_back(day.Card);
    if (_cursor.Navigate(cards)) return InspectBrutal(_cursor.Index() + 1);
    const auto hunts = BrutalManager::Instance;
    // Today's card stands right behind the kills: with two of them its index is 2. On any other
    // card the action does nothing.
    const bool isToday = hunts && hunts->DailyBrutalData().IsValid() && _cursor.Index() == std::ssize(hunts->DailyBrutalStreak);
    if (isToday && _tierDropdownRoot->IsActiveInHierarchy() && InputExtensions::Triggered(_openTiersAction)) {
        OpenDropdown(true);
        HighlightTier(Tier() - 1);
    }
}

void DailyBrutalsPanel::OnFrame() {
    Component::OnFrame();
    if (!GameInput::Hears(*this)) return;
    // This is asked before the check for a pad, so cancelling closes the list on other devices
    // too.
    if (IsDropdownOpen() && GameInput::WasCancelled()) {
        // BrutalsView watches the same action and closes the page when no list is open. Were the
        // press not consumed, a view that has its turn after this panel would find the list closed
        // and shut the page with the same press.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return OpenDropdown(false);
    }
    if (!GameInput::IsUsingGamepad()) return _cursor.Leave();
    // While a reward waits, submitting claims it and neither tiers nor cards can be reached with
    // the pad.
    if (_rewardsPanel->IsActive()) {
        if (GameInput::WasSubmitted()) ClaimReward();
    } else if (IsDropdownOpen()) NavigateTiers();
    else NavigateCards();
}

}
