/*
 * Builds a sheet of item cards while the component is enabled: first a page with the whole
 * repository, then a page of shop wares for each of three days. Show clears the sheet and rebuilds
 * it from the start, AddPage copies the page template, and AddCard fills a copy of the card
 * template. Show also listens for a change of locale, so the texts are fetched again in the new
 * language.
 */
#include "game/items/ItemGallery.h"

#include "engine/draw/Sprite.h"
#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/items/ShopInventory.h"

REFLECT(ItemGallery, Engine::Component)
    FIELD(_repository)
    FIELD(_shop)
    FIELD(_sheet)
    FIELD(_page)
    FIELD(_card)
    OPERATION(NextLanguage)
END

using Engine::Localization;

void ItemGallery::OnEnabled() {
    Component::OnEnabled();
    // OnDisabled removes the same binding of Show to this object. The two must stay a pair, or a
    // disabled gallery would go on rebuilding its sheet.
    Localization::SelectedLocaleChanged.Add(Engine::Bind<&ItemGallery::Show>(this));
    Show();
}

void ItemGallery::OnDisabled() {
    Localization::SelectedLocaleChanged.Remove(Engine::Bind<&ItemGallery::Show>(this));
    Component::OnDisabled();
}

// Steps through the locales in their listed order and wraps around: of three, the third is
// followed by the first. It does not redraw anything itself; that is left to the listener added in
// OnEnabled.
void ItemGallery::NextLanguage() {
    const auto& languages = Localization::Locales();
    const auto selected = std::find(languages.begin(), languages.end(), Localization::SelectedLocale());
    Localization::Select((selected + 1 == languages.end() ? languages.front() : selected[1]).Code);
}

void ItemGallery::Show() {
    // The old pages have to go first, since AddPage only adds to the sheet and each change of
    // language would otherwise leave another set behind.
    _sheet->DestroyChildren();
    std::vector<Engine::Shared<PersistentItem>> all;
    // Definitions are wrapped as owned items because AddCard reads the bonuses and the price from
    // a PersistentItem, just as it does for the shop's wares.
    for (const auto& item : _repository->Items()) all.push_back(Engine::MakeShared<PersistentItem>(Engine::Shared<const Item>(item)));
    AddPage("Lodestar", all);
    for (int i = 0; i < 3; ++i) {
        // Counts from today, so i = 0 is today and i = 2 the day after tomorrow. The date in the
        // heading is written in the style of the selected locale.
        const Engine::DateTime day = Engine::DateTime::Today().AddDays(i);
        AddPage(_shop->ShopNameLocalizedString().Get() + ", " + Localization::SelectedLocale().GetCulture().ShortDate(day),
            _shop->WaresOf(day, *_repository));
    }
}

void ItemGallery::AddPage(const std::string& heading, const std::vector<Engine::Shared<PersistentItem>>& items) {
    const auto page = Engine::Instantiate(*_page, _sheet);
    page->ChildByName("Heading")->Get<Engine::UiText>()->SetText(heading);
    for (const auto& owned : items) AddCard(*owned, page->ChildByName("Cards"));
    page->SetActive(true);
}

// Goes from the narrowest kind to the broadest: a hand-held type wins over the equipment type, and
// the item type is used only when both are None.
static std::string KindOf(const Item& item) {
    if (item.GetHandHeldType() != HandHeldType::None) return HandHeldTypeExtensions::GetLocalizedName(item.GetHandHeldType());
    if (item.GetEquipmentType() != EquipmentType::None) return EquipmentTypeExtensions::GetLocalizedName(item.GetEquipmentType());
    return ItemTypeExtensions::GetLocalizedName(item.ItemType);
}

void ItemGallery::AddCard(const PersistentItem& owned, Engine::Ref<Engine::Object> cards) {
    const Item& item = *owned.item;
    const Engine::Color color = RarityExtensions::GetRarityColor(item.Rarity);
    std::string bonuses;
    // The line break goes in front of each bonus but the first, so the text neither starts nor
    // ends with an empty line.
    for (const auto& bonus : owned.GetItemBonuses())
        bonuses += (bonuses.empty() ? "" : "\n") + bonus.GetValueString(false) + " " +
            ::Character::CharacterStatExtensions::GetLocalizedName(bonus.CharacterStat);

    const auto card = Engine::Instantiate(*_card, cards);
    card->SetName(item.Name);
    // Finds a text by the name of its child object, so the names used here must match those in the
    // card template.
    const auto write = [&](const char* place, const std::string& text) { card->ChildByName(place)->Get<Engine::UiText>()->SetText(text); };
    write("Name", item.GetName());
    write("Kind", RarityExtensions::GetLocalizedName(item.Rarity) + " · " + KindOf(item) + " · " + std::to_string(item.ItemLevel));
    write("Story", item.GetLocalizedDescription());
    write("Bonuses", bonuses);
    write("Price", ResourceTypeExtensions::GetSpriteAsset(ResourceType::Gold) + " " + std::to_string(owned.GetPrice()));
    card->ChildByName("Name")->Get<Engine::UiText>()->SetColor(color);
    card->ChildByName("Slot/Face")->Get<Engine::Image>()->SetColor(color);
    // An item without visuals keeps the template's picture. One with visuals but no fitting icon
    // gets the placeholder from GetIconForGender.
    if (item.ItemVisuals) {
        const std::string& icon = item.ItemVisuals->GetIconForGender(::Character::Gender::Male).asset.RuntimeKey();
        card->ChildByName("Slot/Icon")->Get<Engine::Image>()->SetPicture(Engine::LoadAsset<Engine::Sprite>(icon));
    }
    card->SetActive(true);
}
