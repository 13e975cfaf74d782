/*
 * Draws one card of the shop from the entry that Setup is given, and shows the time left for daily
 * packs. Setup decides which parts are visible; after that only the clock is updated here each
 * frame, so a purchase shows on the card once Setup runs again.
 */
#include "game/economy/IapShopEntry.h"

#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"

#include <algorithm>

REFLECT(UI::IapShopEntry, Engine::Component)
    FIELD(_card)
    FIELD(_background)
    FIELD(_costLabel)
    FIELD(_innerContentLabel)
    FIELD(_outerContentRoot)
    FIELD(_outerContentLabel)
    FIELD(_timerRoot)
    FIELD(_timerLabel)
    FIELD(_inspectButton)
    FIELD(_freeLocalizedString)
    OPERATION(Purchase)
    OPERATION(Inspect)
END

namespace UI {

void IapShopEntry::Setup(Engine::Shared<const IAP::IapShopEntryData> data, OnPressed onPurchase, OnPressed onInspect) {
    _data = std::move(data);
    _onPurchaseCallback = std::move(onPurchase);
    _onInspectCallback = std::move(onInspect);
    _background->SetPicture(_data->Background);
    // A paid entry that the store doesn't offer hides the whole card, and the rest needs no
    // filling.
    if (!ShowPrice()) return Owner().SetActive(false);
    ShowContents();
    _timerRoot->SetActive(_data->IsDaily);
    const bool hasItems =
        std::ranges::any_of(_data->Rewards, [](const auto& reward) { return reward.Type() == ::World::RewardType::Item; });
    _inspectButton->SetActive(hasItems || _data->HideContentsTextInMagnifyingPopup);
    // A daily pack claimed today stays hidden; for other entries earlier purchases make no
    // difference here.
    Owner().SetActive(!_data->IsDaily || !_data->WasBoughtToday());
}

bool IapShopEntry::ShowPrice() {
    if (_data->IsFree) {
        _costLabel->SetText("<#6ba89f>" + _freeLocalizedString.Get() + "</color>");
        return true;
    }
    const auto product = IAP::IapManager::Instance->GetProductForSKU(_data->Id);
    if (!product || !product->IsAvailable) return false;
    _costLabel->SetText(product->Price);
    return true;
}

void IapShopEntry::ShowContents() {
    static constexpr int MostLinesInside = 3;
    const std::string name = "<#b59b50>" + (_data->LocalizedName.IsEmpty() ? "" : _data->LocalizedName.Get()) + "</color>";
    const std::string contents = _data->GetLocalizedContentString();
    // Counts line breaks, not lines: three lines hold two breaks and stay inside, four lines hold
    // three and count as long.
    const bool isLong = std::ranges::count(contents, '\n') >= MostLinesInside;
    const bool isOutside = !_data->HideContentsTextInMagnifyingPopup && (isLong || _data->ForceContentToOuterLabel);
    _outerContentRoot->SetActive(isOutside);
    if (isOutside) _outerContentLabel->SetText(contents);
    if (isOutside || _data->HideContentsTextInMagnifyingPopup) _innerContentLabel->SetText(name);
    else _innerContentLabel->SetText(_data->LocalizedName.IsEmpty() ? contents : name + "\n" + contents);
}

void IapShopEntry::OnFrame() {
    // Frames can come before Setup has given the entry.
    if (!_data) return;
    // Counts down to the next midnight: at 22:30 an hour and a half is left. Other entries get
    // zero, on a timer that Setup hid.
    const auto left = _data->IsDaily ? Engine::DateTime::Today().AddDays(1) - Engine::DateTime::Now() : Engine::TimeSpan();
    _timerLabel->SetText(Engine::FormatClock(left));
}

}
