/*
 * Keeps the player's areas, experience and currencies, and tells the rest of the game when they
 * change. EnterArea and ExitArea maintain CurrentAreas, let UpdateAreaFlags derive the flags from
 * it, and compare them with the earlier ones to switch the lantern and zoom the camera. Experience
 * and the currencies live as whole stats; the level is computed from experience on demand, so
 * SetXP is where a change of level is noticed. AddResource, GetResource and RemoveResource find
 * the stat of a currency through one table.
 */
#include "engine/object/Error.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CameraController.h"
#include "game/progression/AchievementsManager.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/IntExtensions.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/AreaID.h"
#include "game/world/scripting/Cutscene.h"

#include <algorithm>

namespace Character {

using ::Util::Analytics;
using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;
using ::World::AreaID;

// --- areas ---

// What holds where he stands now.
void Player::UpdateAreaFlags() {
    // True if at least one area he stands in satisfies the rule. Areas may overlap, so one safe
    // area is enough even when another he is in is not.
    const auto any = [this](bool (::World::Area::*rule)() const) {
        const auto& areas = ::World::Area::Areas();
        return std::any_of(areas.begin(), areas.end(), [&](const auto& area) {
            return ((*area).*rule)() && std::find(CurrentAreas.begin(), CurrentAreas.end(), area->Id()) != CurrentAreas.end();
        });
    };
    IsInSafeArea = any(&::World::Area::IsSafeArea);
    IsInCave = any(&::World::Area::IsCave);
    IsInNoFogClearArea = any(&::World::Area::DoNotClearFog);
    IsInNoMapArea = any(&::World::Area::DoNotShowMap);
}

// One sees further where nobody lies in wait.
static void ZoomToArea() {
    using namespace ::CameraStuff;
    const auto camera = CameraController::Instance;
    const float size = camera ? camera->GetCameraPreset(CameraPresetID::Main).OrthographicSize() : 0;
    // Without a camera or a usable preset size the zoom is left as it is.
    if (size > 0) camera->DOOrthographicSize(size, 1);
}

void Player::EnterArea(Engine::Ref<::World::Area> area) {
    const AreaID id = area->Id();
    // Entering an area he is already in does nothing, so each id stands in CurrentAreas once and a
    // single exit removes it.
    if (std::find(CurrentAreas.begin(), CurrentAreas.end(), id) != CurrentAreas.end()) return;
    const bool isNew = std::find(DiscoveredAreas.begin(), DiscoveredAreas.end(), id) == DiscoveredAreas.end();
    // Silences only the notification. The area still counts as discovered, so it won't be
    // announced on a later visit either.
    const bool isQuiet = ::Services::IsStarting || ::Battles::BattleController::IsAnyBattleActive();
    CurrentAreas.push_back(id);
    if (isNew) DiscoveredAreas.push_back(id);

    // The old flags must be read before the update. Only a change acts: going from one cave into
    // an overlapping one leaves the lantern as it is.
    const bool wasSafe = IsInSafeArea, wasInCave = IsInCave;
    UpdateAreaFlags();
    if (!wasInCave && IsInCave) ShowCaveLantern(true);
    if ((!wasSafe && IsInSafeArea) || ::Services::IsStarting) ZoomToArea();
    const auto services = ::Services::Instance;
    if (!isQuiet && isNew && area->Notify() && services && services->NotificationsManager)
        services->NotificationsManager->AddNotification(
            area->Name(), area->IsSafeArea() ? ::UI::NotificationType::DiscoveredSafeArea : ::UI::NotificationType::DiscoveredArea);
    if (Current() == this) ::Core::Signals::Signals::Get<::Core::Signals::OnPlayerAreaChanged>().Dispatch();
    // MaridShrine is the one area whose entry doesn't save.
    if (const auto saves = ::Core::SaveManager::Instance; saves && id != AreaID::MaridShrine) saves->AutoSave();
}

void Player::ExitArea(Engine::Ref<::World::Area> area) {
    // Nothing was erased, so he wasn't in it and no flag can have changed.
    if (std::erase(CurrentAreas, area->Id()) == 0) return;
    const bool wasSafe = IsInSafeArea, wasInCave = IsInCave;
    UpdateAreaFlags();
    if (wasInCave && !IsInCave) ShowCaveLantern(false);
    if (wasSafe && !IsInSafeArea) ZoomToArea();
    if (Current() == this) ::Core::Signals::Signals::Get<::Core::Signals::OnPlayerAreaChanged>().Dispatch();
}

// For when an area's own rules change while he stands still. The flags are updated in any case;
// during a dialogue or cutscene the camera is left alone, and the skipped zoom isn't made up for
// by a later call unless the status changes again.
void Player::ReevaluateSafeAreaStatus() {
    const bool wasSafe = IsInSafeArea;
    UpdateAreaFlags();
    const bool isTalking = GameDialogueRunner::IsAnyDialogueRunning();
    if (wasSafe != IsInSafeArea && !isTalking && !::World::Cutscenes::Cutscene::AnyCutsceneRunning()) ZoomToArea();
}

// --- experience ---

int Player::XP() const { return CharacterStats().GetWholeValue(CharacterStat::Experience); }
int Player::Level() const { return Experience::GetLevelFromTotalExperience(XP(), false); }

// Clamps the total, then compares the levels before and after. A fall in level refreshes the stats
// but neither heals nor announces.
void Player::SetXP(int total) {
    const int before = Level();
    SetWholeStat(CharacterStat::Experience, std::clamp(total, 0, Experience::MaxTotalExperience));
    const int level = Level();
    if (level == before) return;
    // Cleared before MaxHealth is read, so that he isn't healed to a maximum cached for the old
    // level.
    ClearAllCachedCharacterStatModifications();
    if (level > before) SetHealth(MaxHealth());
    OnCharacterStatChanged(CharacterStat::MaxHealth);
    if (level > before) AnnounceLevel(level);
}

void Player::AnnounceLevel(int level) {
    using enum ::Achievements::Achievement;
    Analytics::OnPlayerLevelUp(level);
    // Compared with >=, so a jump over a threshold still counts: going from 9 to 11 evaluates the
    // first achievement, and reaching 27 evaluates the first two.
    for (const auto& [needed, achievement] : {std::pair(10, ACH_LEVEL10), std::pair(25, ACH_LEVEL25), std::pair(50, ACH_LEVEL50)})
        if (level >= needed) ::Achievements::AchievementsManager::EvaluateAchievement(achievement);
}

// --- his purse ---

struct Currency {
    ResourceType Resource;
    CharacterStat Stat;
    const char* Name;

    // The table is static, so the pointer stays valid. Types outside it, XP and Item among them,
    // give null.
    static const Currency* Of(ResourceType resource) {
        static constexpr Currency Currencies[] = {{ResourceType::Gold, CharacterStat::PrimaryCurrency, "Gold"},
            {ResourceType::Shards, CharacterStat::PremiumCurrency, "Shards"},
            {ResourceType::BloodStone, CharacterStat::BloodStone, "Bloodstones"},
            {ResourceType::Essence, CharacterStat::Essence, "Essence"}};
        for (const Currency& currency : Currencies)
            if (currency.Resource == resource) return &currency;
        return nullptr;
    }
};

int Player::PrimaryCurrency() const { return CharacterStats().GetWholeValue(CharacterStat::PrimaryCurrency); }
int Player::PremiumCurrency() const { return CharacterStats().GetWholeValue(CharacterStat::PremiumCurrency); }
int Player::Bloodstones() const { return CharacterStats().GetWholeValue(CharacterStat::BloodStone); }
int Player::Essence() const { return CharacterStats().GetWholeValue(CharacterStat::Essence); }
void Player::SetPrimaryCurrency(int amount) { SetWholeStat(CharacterStat::PrimaryCurrency, amount); }
void Player::SetPremiumCurrency(int amount) { SetWholeStat(CharacterStat::PremiumCurrency, amount); }
void Player::SetBloodstones(int amount) { SetWholeStat(CharacterStat::BloodStone, amount); }
void Player::SetEssence(int amount) { SetWholeStat(CharacterStat::Essence, amount); }

// XP goes through SetXP so that levels are noticed. Other types outside the table, except Item,
// are ignored.
void Player::AddResource(ResourceType type, int amount, const std::string& source) {
    if (type == ResourceType::XP) return SetXP(AddWithinLimits(XP(), amount));
    if (type == ResourceType::Item) {
        // For an item the amount isn't added to a stat but handed on as the first argument, with
        // no slot to equip it in.
        AddItemToInventory(amount, ItemSlotType::None);
        return;
    }
    const Currency* currency = Currency::Of(type);
    if (!currency) return;
    SetWholeStat(currency->Stat, AddWithinLimits(GetResource(type), amount));
    // An empty source keeps the gain out of the analytics; the currency is added all the same.
    if (!source.empty()) Analytics::OnEarnVirtualCurrency(currency->Name, amount, source);
}

int Player::GetResource(ResourceType type) const {
    if (type == ResourceType::XP) return XP();
    const Currency* currency = Currency::Of(type);
    // Unlike adding and removing, which ignore an unknown type, asking for one throws, since no
    // number would be a true answer.
    if (!currency) throw Engine::OutOfRangeError("resourceType", static_cast<long long>(type));
    return CharacterStats().GetWholeValue(currency->Stat);
}

// Works for the four currencies only; XP isn't in the table, so it can't be taken away here.
void Player::RemoveResource(ResourceType type, int amount, const std::string& source, const std::string& category) {
    const Currency* currency = Currency::Of(type);
    if (!currency) return;
    SetWholeStat(currency->Stat, AddWithinLimits(GetResource(type), -amount));
    // The amount is reported as given, not negated, and even when the source is empty.
    Analytics::OnSpendVirtualCurrency(currency->Name, amount, source, category);
}

}
