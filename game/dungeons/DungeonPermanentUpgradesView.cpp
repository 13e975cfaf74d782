/*
 * Shows the permanent upgrades, sells their levels for essence and takes them back for shards. An
 * entry keeps no level of its own: it reads the level from DungeonManager and draws itself anew
 * when essence or a level changes. Buying and resetting both pass MayChange, then ask the player,
 * and change something only in the callback of the answer, after looking at the level again. The
 * view around the entries shows the essence, refreshes each entry when it opens and hands the
 * choice made by key or pad to TryUpgrade.
 */
#include "game/dungeons/DungeonPermanentUpgradesView.h"

#include "engine/input/InputActions.h"
#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/economy/CurrencyExchangePopup.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"

REFLECT(UI::Dungeon::DungeonPermanentUpgradesEntry, Engine::Component)
    FIELD(_dungeonPermanentUpgrade)
    FIELD(_canvasGroup)
    FIELD(_label)
    FIELD(_upgradeAmountLabel)
    FIELD(_upgradeCostLabel)
    FIELD(_maxUpgradeCostLabel)
    FIELD(_noAmountMarker)
    FIELD(_upgradeButton)
    FIELD(_resetButton)
    FIELD(_upgradeSound)
    FIELD(_resetSound)
    FIELD(_upgradeConfirmationLocalizedString)
    FIELD(_resetConfirmationLocalizedString)
    FIELD(_hasOngoingRunLocalizedString)
    OPERATION(TryUpgrade)
    OPERATION(TryReset)
END
REFLECT(UI::Dungeon::DungeonPermanentUpgradesView, UI::Views::View)
    FIELD(_currenciesLabel)
    FIELD(_upgradesEntries)
    FIELD(_scrollRect)
    OPERATION(OpenShardsToEssenceExchange)
END

namespace UI::Dungeon {

using ::Character::CharacterStat;
using ::Character::Player;
using ::ControllerSupport::GameInput;
using ::Core::Signals::Signals;
using ::World::Dungeons::DungeonManager;
using ::World::Dungeons::DungeonPermanentUpgrade;
namespace Upgrades = ::World::Dungeons::DungeonPermanentUpgradeExtensions;

// Without a manager each upgrade counts as not bought.
static int LevelOf(DungeonPermanentUpgrade upgrade) {
    const auto manager = DungeonManager::Instance;
    return manager ? manager->GetDungeonPermanentUpgradeLevel(upgrade) : 0;
}
static Engine::Ref<ConfirmPopup> Questions() { return ::Services::Instance->UIManager()->ConfirmPopup; }

// --- an upgrade ---

void DungeonPermanentUpgradesEntry::OnEnabled() {
    Component::OnEnabled();
    _label->SetText("<color=white>" + Upgrades::GetLocalizedName(_dungeonPermanentUpgrade) + "</color>\n<size=80%><i>" +
        Upgrades::GetLocalizedDescription(_dungeonPermanentUpgrade));
    // Kept so that OnDisabled takes the listener off the same player it was put on, whoever is
    // current by then.
    _player = Player::Current();
    _player->AddListenerOnCharacterStatChanged(
        CharacterStat::Essence, Engine::Bind<&DungeonPermanentUpgradesEntry::OnEssenceChanged>(this));
    // The signal does not belong to the player, so it is removed separately and without the test
    // for a player.
    Signals::Get<::Core::Signals::OnDungeonPermanentUpgradeLevelChanged>().AddListener(
        Engine::Bind<&DungeonPermanentUpgradesEntry::OnLevelChanged>(this));
}
void DungeonPermanentUpgradesEntry::OnDisabled() {
    if (_player)
        _player->RemoveListenerOnCharacterStatChanged(
            CharacterStat::Essence, Engine::Bind<&DungeonPermanentUpgradesEntry::OnEssenceChanged>(this));
    Signals::Get<::Core::Signals::OnDungeonPermanentUpgradeLevelChanged>().RemoveListener(
        Engine::Bind<&DungeonPermanentUpgradesEntry::OnLevelChanged>(this));
    Component::OnDisabled();
}

// Reads everything afresh and builds on nothing from an earlier call, so it may run at any time
// and as often as needed.
void DungeonPermanentUpgradesEntry::UpdateState() {
    static const std::string Arrow =
        "</color> <color=#AAAAAA><font=\"Merriweather-Light SDF\" "
        "material=\"Merriweather-Light Atlas Material Outline\">></font></color> ";
    const int level = LevelOf(_dungeonPermanentUpgrade), max = Upgrades::GetMaxLevel(_dungeonPermanentUpgrade);
    const auto now = Upgrades::GetAmountText(_dungeonPermanentUpgrade, level);
    // At the highest level there is no next amount. Damage at level 2 shows "+10%", the arrow and
    // "+15%"; at level 5 just "+25%".
    const auto next = level < max ? Upgrades::GetAmountText(_dungeonPermanentUpgrade, level + 1) : std::nullopt;
    if (now || next) _upgradeAmountLabel->SetText("<color=white>" + now.value_or("N/A") + (next ? Arrow + *next : ""));
    _upgradeAmountLabel->Owner().SetActive(now || next);
    // An upgrade without an amount has no text to show that it is owned, so the marker does this
    // from level 1 on.
    _noAmountMarker->SetActive(level > 0 && !now && !next);

    // GetUpgradeCost does not look at the maximum and would still name a price there, hence the
    // test.
    const int cost = level < max ? Upgrades::GetUpgradeCost(_dungeonPermanentUpgrade, level) : 0;
    _upgradeCostLabel->SetText("<sprite=\"Essence\" index=0><size=75%><voffset=0.15e><space=0.2e>" + std::to_string(cost));
    _upgradeCostLabel->Owner().SetActive(level < max);
    _maxUpgradeCostLabel->Owner().SetActive(level >= max);
    // Depends on the essence in hand, which is why the entry listens to that stat.
    _upgradeButton->SetInteractable(level < max && Player::Current()->Essence() >= cost);
    // Does not depend on the shards in hand; a lack of them is dealt with in Reset, which then
    // offers the shop.
    _resetButton->SetInteractable(level > 0);

    const bool isLocked = Upgrades::IsLocked(_dungeonPermanentUpgrade);
    _canvasGroup->SetInteractable(!isLocked);
    _canvasGroup->SetAlpha(isLocked ? 0.5f : 1);
    // A hidden entry switches off its own object. The view calls UpdateState on hidden entries too
    // when it opens, and that brings one back once it is unlocked.
    Owner().SetActive(!isLocked || !Upgrades::IsHiddenWhileLocked(_dungeonPermanentUpgrade));
}

// A locked upgrade is refused without a word, a run under way with a message. The lock is tested
// here as well as drawn, since the pad calls TryUpgrade without going through the button.
bool DungeonPermanentUpgradesEntry::MayChange() const {
    if (Upgrades::IsLocked(_dungeonPermanentUpgrade)) return false;
    if (!DungeonManager::HasOngoingDungeonRun()) return true;
    Questions()->Tell(_hasOngoingRunLocalizedString.Get());
    return false;
}

void DungeonPermanentUpgradesEntry::TryUpgrade() {
    if (!MayChange()) return;
    const int level = LevelOf(_dungeonPermanentUpgrade);
    if (level >= Upgrades::GetMaxLevel(_dungeonPermanentUpgrade)) return;
    // Price and level are fixed when the question is asked, and the callback works with copies of
    // both.
    const Purchase upgrade{ResourceType::Essence, Upgrades::GetUpgradeCost(_dungeonPermanentUpgrade, level),
        Engine::EnumName(_dungeonPermanentUpgrade), "Dungeon Permanent Upgrades"};
    upgrade.Ask(_upgradeConfirmationLocalizedString.Get(upgrade.Price, Upgrades::GetLocalizedName(_dungeonPermanentUpgrade)), "",
        {this, [this, level, upgrade] {
             // The level may have changed while the question was open, and then neither the price
             // nor level + 1 fits any more. This is tested before Pay, so that an outdated
             // question costs nothing; a failed payment leaves the level as it is.
             if (LevelOf(_dungeonPermanentUpgrade) != level || !upgrade.Pay()) return;
             DungeonManager::Instance->SetDungeonPermanentUpgradeLevel(_dungeonPermanentUpgrade, level + 1);
             UpdateState();
             Engine::Sound::Play(_upgradeSound);
         }});
}

// Adds up what the levels owned cost at today's prices, from the last one down to the step from 0
// to 1. Reroll at level 3 gives 800 + 500 + 100 = 1400, and level 0 gives 0.
static int PaidFor(DungeonPermanentUpgrade upgrade) {
    int essence = 0;
    for (int level = LevelOf(upgrade) - 1; level >= 0; --level) essence += Upgrades::GetUpgradeCost(upgrade, level);
    return essence;
}

void DungeonPermanentUpgradesEntry::TryReset() {
    if (!MayChange() || LevelOf(_dungeonPermanentUpgrade) <= 0) return;
    // These sums are for the text of the question; Reset works them out again.
    const int essence = PaidFor(_dungeonPermanentUpgrade);
    Questions()->QueryInput(_resetConfirmationLocalizedString.Get(Upgrades::GetResetCost(_dungeonPermanentUpgrade, essence), essence),
        {this,
            [this](bool yes) {
                if (yes) Reset();
            }},
        ConfirmPopup::ConfirmLocalizedString().Get(), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red);
}

void DungeonPermanentUpgradesEntry::Reset() {
    // Worked out anew, as the level may have changed since the question. If nothing is owned by
    // now, nothing is charged.
    const int essence = PaidFor(_dungeonPermanentUpgrade);
    if (essence <= 0) return;
    const Purchase reset{ResourceType::Shards, Upgrades::GetResetCost(_dungeonPermanentUpgrade, essence),
        std::string(Engine::EnumName(_dungeonPermanentUpgrade)) + " Reset", "Dungeon Permanent Upgrades"};
    // Shards go first. If they can't be paid, the shop offer opens and both the essence and the
    // level stay untouched.
    if (!reset.Pay()) return IapShopView::OfferShards();
    // Reroll at level 3 returns 1400 essence for 140 shards. The sum was taken above, because
    // PaidFor would give 0 once the level is reset.
    Player::Current()->AddResource(ResourceType::Essence, essence, "");
    DungeonManager::Instance->SetDungeonPermanentUpgradeLevel(_dungeonPermanentUpgrade, 0);
    Engine::Sound::Play(_resetSound);
}

// --- all of them ---

void DungeonPermanentUpgradesView::OnEnabled() {
    View::OnEnabled();
    _player = Player::Current();
    _player->AddListenerOnCharacterStatChanged(CharacterStat::Essence, Engine::Bind<&DungeonPermanentUpgradesView::OnEssenceChanged>(this));
    // The actions of this view are switched on just while it is open; OnDisabled switches them off
    // again.
    if (const auto map = GameInput::FindMap("Dungeon Permanent Upgrades")) map->Enable();
    UpdateCurrencies();
    // Catches what changed while the view was closed, such as a lock that the entries get no
    // signal for.
    for (const auto& entry : _upgradesEntries) entry->UpdateState();
}

void DungeonPermanentUpgradesView::OnDisabled() {
    if (const auto map = GameInput::FindMap("Dungeon Permanent Upgrades")) map->Disable();
    if (_player)
        _player->RemoveListenerOnCharacterStatChanged(
            CharacterStat::Essence, Engine::Bind<&DungeonPermanentUpgradesView::OnEssenceChanged>(this));
    _cursor.Leave();
    View::OnDisabled();
}

void DungeonPermanentUpgradesView::UpdateCurrencies() {
    _currenciesLabel->SetText(
        "<size=200%><voffset=-0.1em><sprite=\"Essence\" index=0></voffset></size>" + std::to_string(Player::Current()->Essence()));
}

// Does nothing if the UI has no exchange popup.
void DungeonPermanentUpgradesView::OpenShardsToEssenceExchange() {
    if (const auto exchange = ::Services::Instance->UIManager()->CurrencyExchangePopup)
        exchange->Open(ResourceType::Shards, ResourceType::Essence);
}

// --- keys and pads ---

void DungeonPermanentUpgradesView::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    // Leaves at once, so that a frame with a cancel can't also buy something.
    if (GameInput::WasCancelled()) return CloseViaViewManager();
    // TryUpgrade makes its own checks for lock, run and highest level, so a choice made here needs
    // none.
    if (const auto entry = _cursor.Navigate(_upgradesEntries, _scrollRect)) entry->TryUpgrade();
}

}
