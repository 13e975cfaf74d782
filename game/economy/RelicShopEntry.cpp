/*
 * Fills one relic's place in the shop and switches it between its plain and its selected look.
 * Setup stores the data and the handlers, writes the labels and requests the icon, which ShowIcon
 * puts in place when it arrives. SetSelected then decides between the buy button and the extra
 * text, relying on the _outerContent that Setup prepared.
 */
#include "game/economy/RelicShopEntry.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

REFLECT(UI::RelicShopEntry, Engine::Component)
    FIELD(_icon)
    FIELD(_highlight)
    FIELD(_newIcon)
    FIELD(_costLabel)
    FIELD(_innerContentLabel)
    FIELD(_outerContentRoot)
    FIELD(_outerContentLabel)
    FIELD(_inspectButton)
    FIELD(_buyButton)
    FIELD(_movementSpeedLocalizedString)
    OPERATION(Purchase)
    OPERATION(Select)
    OPERATION(Inspect)
END

namespace UI {

void RelicShopEntry::Setup(const IAP::RelicShopEntryData& data, OnPressed onPurchase, OnPressed onSelect, OnPressed onInspect) {
    _data = data;
    const auto item = Services::Instance->ItemRepository()->GetItem(data.ItemId);
    // An id that the repository doesn't know hides the entry and leaves the handlers and labels as
    // they were.
    if (!item) return Owner().SetActive(false);
    _onPurchase = std::move(onPurchase);
    _onSelect = std::move(onSelect);
    _onInspect = std::move(onInspect);
    _costLabel->SetText(std::to_string(data.Cost) + "<size=150%><sprite=\"Shards\" index=0>");
    _innerContentLabel->SetText(item->GetName());
    // Capes and wings get a line about speed. The bonus is a fraction shown as a whole percentage:
    // 0.08 becomes 8.
    if (item->GetEquipmentType() == EquipmentType::Cape || item->GetEquipmentType() == EquipmentType::Wings)
        _outerContent = _movementSpeedLocalizedString.Get(
            ::Util::ExtensionMethods::FloatExtensions::RoundToInt(PersistentItem(item).GetExtraMovementSpeed() * 100));
    _outerContentLabel->SetText(_outerContent);
    // Has to come after _outerContent is filled, since it shows that text's root just when there
    // is something in it.
    SetSelected(false);
    _inspectButton->SetActive(true);
    const auto& seen = *::Core::SaveManager::Instance->SaveDataDTO->seenRelicShopItems;
    _newIcon->SetActive(std::ranges::find(seen, data.ItemId) == seen.end());

    // Hidden until the new picture is there, so an earlier relic's icon doesn't show under this
    // name.
    _icon->Owner().SetActive(false);
    const auto& icon = item->ItemVisuals->GetIconForGender(::Character::Player::Current()->Gender);
    _iconRequest.Request(icon.asset.RuntimeKey(), {this, &RelicShopEntry::ShowIcon});
}

void RelicShopEntry::ShowIcon(Engine::Asset<Engine::Sprite> picture) {
    _icon->SetPicture(picture);
    // An empty picture keeps the icon hidden.
    _icon->Owner().SetActive(static_cast<bool>(picture));
}

void RelicShopEntry::OnDisabled() {
    // Lets go of the icon request when the entry is switched off, whether or not the picture has
    // come.
    _iconRequest.Release();
    Component::OnDisabled();
}

void RelicShopEntry::SetSelected(bool isSelected) {
    _buyButton->Owner().SetActive(isSelected);
    _buyButton->AwaitReader();
    _highlight->SetActive(isSelected);
    _outerContentRoot->SetActive(!isSelected && !_outerContent.empty());
}

}
