/*
 * Checks a price against the current player's resources, asks him about it and takes it. Ask takes
 * nothing itself: on a yes it runs onYes, and that handler has to call Pay and look at its result,
 * because Pay checks the balance again.
 */
#include "game/economy/Purchase.h"

#include "game/character/Player.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapShopView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"

namespace UI {

using ::Character::Player;

// The exact amount is enough: 100 shards pay a price of 100.
bool Purchase::CanPay() const { return Player::Current()->GetResource(Currency) >= Price; }

bool Purchase::Pay() const {
    if (!CanPay()) return false;
    Player::Current()->RemoveResource(Currency, Price, What, Where);
    // At the end of the frame, with what the seller hands over: tomorrow he may not have it any more.
    if (const auto saves = ::Core::SaveManager::Instance) saves->AutoSaveSoon();
    return true;
}

void Purchase::Ask(const std::string& question, const std::string& yes, Engine::Callback<void()> onYes, ConfirmButtonStyle style) const {
    if (!CanPay()) {
        if (Currency == ResourceType::Shards) IapShopView::OfferShards();
        return;
    }
    const auto popup = ::UIManager::Current()->ConfirmPopup;
    const ConfirmPopup::OnAnswer answer{popup, [onYes = std::move(onYes)](bool isSure) {
                                            if (isSure) onYes();
                                        }};
    // Without a caption the popup's short form is used, and the style isn't passed on.
    if (yes.empty()) popup->QueryInput(question, answer);
    else popup->QueryInput(question, answer, yes, ConfirmPopup::CancelLocalizedString().Get(), style);
}

}
