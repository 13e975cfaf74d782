/*
 * Shows what shards buy and carries out the exchange. Open picks the pair, fills the texts and
 * only then activates the popup; while it is enabled, changes of the player's currencies refresh
 * the texts. A choice by TryExchange passes through a confirmation before payment, and Receive
 * credits the gain only if the payment went through. GetExchangeRate is the one source of rates
 * for the check in Open, the labels and the trade, so these three can't disagree.
 */
#include "game/economy/CurrencyExchangePopup.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/util/InputExtensions.h"
#include "game/util/IntExtensions.h"
#include "game/util/StringExtensions.h"

REFLECT(UI::CurrencyExchangePopup, ControllerSupport::PriorityComponent)
    FIELD(_currenciesLabel)
    FIELD(_entries)
    FIELD(_fromLabels)
    FIELD(_toLabels)
    OPERATION(Close)
    OPERATION(TryExchange)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Player;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;
using ControllerSupport::GameInput;

// Enabling and disabling both walk this one list, which keeps adding and removing listeners in
// step.
static constexpr CharacterStat Currencies[] = {
    CharacterStat::PrimaryCurrency, CharacterStat::PremiumCurrency, CharacterStat::BloodStone, CharacterStat::Essence};

CurrencyExchangePopup::CurrencyExchangePopup() : _from(ResourceType::Shards), _to(ResourceType::Essence) {}

// A cost of 0 means no offer, and callers test for it. The last row is cheaper than its size
// suggests: 100 bloodstones cost 750 shards, while ten times row 1 would cost 1000.
CurrencyExchangePopup::ExchangeRate CurrencyExchangePopup::GetExchangeRate(ResourceType from, ResourceType to, int row) {
    static constexpr ExchangeRate ForEssence[] = {{10, 10}, {100, 100}, {375, 500}}, ForBloodstones[] = {{10, 1}, {100, 10}, {750, 100}};
    if (from != ResourceType::Shards || row < 0 || row >= 3) return {};
    if (to == ResourceType::Essence) return ForEssence[row];
    return to == ResourceType::BloodStone ? ForBloodstones[row] : ExchangeRate{};
}

// --- opening and closing ---

void CurrencyExchangePopup::Open(ResourceType from, ResourceType to) {
    // Row 0 exists for both offered pairs, so its cost alone tells whether the pair can be
    // exchanged; otherwise the popup keeps its old pair and state.
    if (GetExchangeRate(from, to, 0).Cost == 0) return;
    _from = from;
    _to = to;
    Refresh({});
    Owner().SetActive(true);
}

void CurrencyExchangePopup::Close() { Owner().SetActive(false); }

void CurrencyExchangePopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    ListenToCurrencies(true);
}

void CurrencyExchangePopup::OnDisabled() {
    ListenToCurrencies(false);
    _cursor.Leave();
    PriorityComponent::OnDisabled();
}

void CurrencyExchangePopup::ListenToCurrencies(bool isOn) {
    const auto player = Player::Current();
    if (!player) return;
    for (const CharacterStat stat : Currencies) {
        // Both branches bind the same method to this object, as removal has to name the listener
        // that was added.
        if (isOn) player->AddListenerOnCharacterStatChanged(stat, Engine::Bind<&CurrencyExchangePopup::Refresh>(this));
        else player->RemoveListenerOnCharacterStatChanged(stat, Engine::Bind<&CurrencyExchangePopup::Refresh>(this));
    }
}

// --- what it shows ---

void CurrencyExchangePopup::Refresh(CharacterStat) {
    UpdateCurrencies();
    UpdateLabels();
}

void CurrencyExchangePopup::UpdateCurrencies() {
    const auto amount = [](ResourceType type) {
        return "<size=150%><voffset=-0.1em>" + ResourceTypeExtensions::GetSpriteAsset(type) + "</voffset></size>" +
            std::to_string(Player::Current()->GetResource(type));
    };
    _currenciesLabel->SetText(amount(_from) + "<space=1em>" + amount(_to));
}

void CurrencyExchangePopup::UpdateLabels() {
    for (std::size_t row = 0; row < _fromLabels.size(); ++row) {
        const auto [cost, gain] = GetExchangeRate(_from, _to, static_cast<int>(row));
        // A balance equal to the cost is enough: with 100 shards the row for 100 stays white and
        // the one for 375 turns red.
        const bool isTooDear = Player::Current()->GetResource(_from) < cost;
        _fromLabels[row]->SetText(std::string("<#") + (isTooDear ? "ff0000" : "ffffff") + ">" + std::to_string(cost) + "</color>" +
            ResourceTypeExtensions::GetSpriteAsset(_from));
        _toLabels[row]->SetText(
            ::Util::ExtensionMethods::StringExtensions::AddHighlight(std::to_string(gain)) + ResourceTypeExtensions::GetSpriteAsset(_to));
    }
}

// --- changing ---

void CurrencyExchangePopup::TryExchange(int row) {
    const auto [cost, gain] = GetExchangeRate(_from, _to, row);
    // Catches rows outside 0 to 2 as well as a pair without rates, before an exchange for nothing
    // could be asked.
    if (cost == 0) return;
    if (const Purchase exchange{_from, cost, "Currency Exchange"}; exchange.CanPay())
        return exchange.Ask(LocalizationHelper::GetLocalizedString("CurrencyExchange/ExchangeConfirmation", cost,
                                ResourceTypeExtensions::GetSpriteAsset(_from), gain, ResourceTypeExtensions::GetSpriteAsset(_to)),
            LocalizationHelper::GetLocalizedString("Exchange"),
            {this,
                [this, exchange, gain] {
                    // The result of Pay decides, since the balance may have changed while the
                    // question stood open. Price and gain are copies from the time of asking, so
                    // the amounts are those he agreed to.
                    if (exchange.Pay()) Receive(exchange.Price, gain);
                }},
            ConfirmButtonStyle::Gray);
    const auto popup = ::UIManager::Current()->ConfirmPopup;
    if (_from != ResourceType::Shards) return popup->Tell(LocalizationHelper::GetLocalizedString("CurrencyExchange/CanNotAfford"));
    popup->QueryInput(LocalizationHelper::GetLocalizedString("PremiumChest/NotEnoughShards"),
        {this,
            // On the page that he saw last.
            [](bool yes) {
                if (yes) ::UIManager::Current()->OpenView<IapShopView>();
            }},
        LocalizationHelper::GetLocalizedString("OpenShop"), ConfirmPopup::CloseLocalizedString().Get(), ConfirmButtonStyle::Gray);
}

// Runs after the price was paid, so it only adds the gain. The totals in the save count essence
// exchanges alone; bloodstones leave them as they are.
void CurrencyExchangePopup::Receive(int cost, int gain) {
    Player::Current()->AddResource(_to, gain, "Currency Exchange");
    if (_to == ResourceType::Essence) {
        using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;
        SaveDataDTO& save = *::Core::SaveManager::Instance->SaveDataDTO;
        save.playerTotalEssenceGottenFromCurrencyExchange = AddWithinLimits(save.playerTotalEssenceGottenFromCurrencyExchange, gain);
        save.playerTotalShardsSpentOnEssenceExchange = AddWithinLimits(save.playerTotalShardsSpentOnEssenceExchange, cost);
    }
    UpdateLabels();
}

// --- keys and gamepads ---

void CurrencyExchangePopup::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        // Returning here keeps the cursor from moving or choosing in the same frame.
        return Close();
    }
    // The cursor's index is passed on as the row, so _entries has to keep the order of the rates.
    if (_cursor.Navigate(_entries)) TryExchange(_cursor.Index());
}

}
