/*
 * Writes one item card and reports what the player chooses on it. InspectItem stores the item and
 * the callback, puts both sides of the comparison together and lets each Show method fill its
 * part; the context then decides which buttons appear. A press goes through Report, which tells
 * the callback and closes the popup. Cards can be filled again for another item, so each part
 * first clears or overwrites what the last one left. OnFrame moves through the row of buttons or
 * the group that is open, but only while the popup has the input.
 */
#include "game/ui/menus/CompareItemPopupEntry.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/FormatComparisonValue.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSet.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ButtonToButtonCollection.h"
#include "game/ui/menus/BloodLevel.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryItem.h"
#include "game/ui/menus/InventoryView.h"
#include "game/ui/menus/LabelValueText.h"
#include "game/util/ColorExtensions.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/InputExtensions.h"
#include "game/util/StringExtensions.h"
#include "game/util/UiExtensions.h"

REFLECT_ENUM(UI::CompareItemPopupEntryAction, None, Equip, EquipRight, EquipLeft, EquipFinger1, EquipFinger2, EquipFinger3, EquipFinger4,
    Unequip, Drink, Buy, Sell, Drop, Take, Destroy, MoveToInventory, MoveToStorage, Select, SplitStack, Use, Eat)
REFLECT(UI::CardButton)
    FIELD(Action)
    FIELD(Button)
END
REFLECT(UI::CompareItemPopupEntry, Engine::Component)
    FIELD(_paper)
    FIELD(_background)
    FIELD(_maxBloodLevelGlow)
    FIELD(_maxBloodLevelGlowAbyssal)
    FIELD(_icon)
    FIELD(_bloodLevel)
    FIELD(_name)
    FIELD(_rarityAndType)
    FIELD(_description)
    FIELD(_newIndicator)
    FIELD(_damage)
    FIELD(_critDamageText)
    FIELD(_damageTypeText)
    FIELD(_affinityText)
    FIELD(_handHeldMechanicTypeText)
    FIELD(_armor)
    FIELD(_blockChanceText)
    FIELD(_dodgeChanceText)
    FIELD(_movementSpeedText)
    FIELD(_battleConsumableText)
    FIELD(_setItems)
    FIELD(_statEntryPrototype)
    FIELD(_setBonusPrototype)
    FIELD(_statsScrollRect)
    FIELD(_scrollSpeed)
    FIELD(_value)
    FIELD(_level)
    FIELD(_buttons)
    FIELD(_buttonAreaLabel)
    OPERATION(Report)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::FormatComparisonValue;
using ::Character::Player;
using ::Localization::LocalizationHelper;
using ::Util::Formulas;
using ::Util::ExtensionMethods::StringExtensions::AddColorTag;
using ControllerSupport::GameInput;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using Range = std::pair<int, int>;

// Colours for AddColorTag, as hex digits without a hash sign: a green for what is worn or active,
// a grey for what is missing.
static constexpr const char *Worn = "3bca45", *Missing = "828282";
// How far the paper goes from white towards the rarity colour. A channel of 0.5 in that colour
// becomes 1 + 0.3 * (0.5 - 1) = 0.85.
static constexpr float PaperTint = 0.3f;

// Both sides of every number on the card. Without another item there is nothing to compare.
struct CompareItemPopupEntry::Comparison {
    // Item and Character are the side the card is about. Other is empty when nothing is compared,
    // and OtherCharacter is read only where Other is set.
    OwnedItem Item, Other;
    Engine::Ref<::Character::Character> Character, OtherCharacter;
};

// --- lines ---

// A line without a text takes no room.
static void Write(const Engine::Ref<Engine::UiText>& line, const std::string& text = {}) {
    // The text defaults to empty, so Write(line) alone clears and hides a line.
    line->SetText(text);
    line->Owner().SetActive(!text.empty());
}

// "Damage: 12 - 15 (+3)"
template <class Number>
static void WriteNumber(
    const Engine::Ref<Engine::UiText>& line, const char* entry, const std::string& value, Number difference, bool isPercentage = false) {
    // The threshold keeps tiny float differences from showing up as a change. Callers pass 0 when
    // there is nothing to compare, which leaves out the brackets as well.
    const bool differs = std::abs(static_cast<float>(difference)) > 0.001f;
    Write(line,
        LocalizationHelper::GetLocalizedString(
            entry, value + (differs ? " (" + FormatComparisonValue(difference, isPercentage) + ")" : "")));
}

// Both tests are needed: a relic can be of the hand-held kind too, but it gets no weapon lines.
static bool IsHandHeld(const Item& item) {
    return item.ItemType == ItemType::Equipment && item.GetEquipmentType() == EquipmentType::HandHeld;
}
static std::string KindOf(const Item& item) {
    // Anything but equipment is named after its item type, with None shown as Misc. Equipment goes
    // by its hand-held type if it has one, such as Shield, and otherwise by its equipment type,
    // such as Ring.
    if (item.ItemType != ItemType::Equipment)
        return ItemTypeExtensions::GetLocalizedName(item.ItemType == ItemType::None ? ItemType::Misc : item.ItemType);
    return item.GetHandHeldType() != HandHeldType::None ? HandHeldTypeExtensions::GetLocalizedName(item.GetHandHeldType())
                                                        : EquipmentTypeExtensions::GetLocalizedName(item.GetEquipmentType());
}

// --- the whole card ---

void CompareItemPopupEntry::InspectItem(const OwnedItem& item, Engine::Ref<::Character::Character> character, CompareEntryContext context,
    OnAction callback, const OwnedItem& compareTo, Engine::Ref<::Character::Character> compareToCharacter) {
    // Stored before anything is shown, since ShowHead, ShowSet and ShowButtons read _item instead
    // of getting it passed. The character must exist, for ShowHead asks for its gender.
    _item = item;
    _callback = std::move(callback);
    const Comparison between{item, compareTo, character, compareToCharacter};
    const Item& definition = *item->item;
    ShowHead(character);
    ShowWeapon(between);
    ShowArmor(between);
    // For a character that isn't a Player the cast gives nothing, and ShowSet then treats every
    // piece as not worn.
    ShowSet(Engine::RefCast<Player>(character));
    ShowBonuses(between);
    const bool isForBattle = definition.ItemType == ItemType::Consumable &&
        !ConsumableTypeExtensions::IsConsumableOutsideOfBattle(definition.GetConsumableType());
    Write(_battleConsumableText, isForBattle ? LocalizationHelper::GetLocalizedString("ItemCard/OnlyInBattle") : "");
    const bool isRelic = definition.ItemType == ItemType::Relic;
    // Only goods of the shop's owner show what they cost. Everywhere else, the player's own side
    // of the shop included, the card shows what selling would bring.
    const int price = context == CompareEntryContext::ShopOwner ? item->GetShopBuyPrice() : item->GetSellPrice();
    Write(_value, isRelic ? "" : ResourceTypeExtensions::GetSpriteAsset(ResourceType::Gold) + " " + std::to_string(price));
    Write(_level, isRelic ? "" : LocalizationHelper::GetLocalizedString("ItemCard/Level", definition.ItemLevel));
    // Set anew for each item, or a card used again would open where the last one was scrolled to.
    _statsScrollRect->SetVerticalPosition(1);
    ShowButtons(context);
}

void CompareItemPopupEntry::ShowHead(Engine::Ref<::Character::Character> character) {
    const Item& item = *_item->item;
    const Engine::Color color = RarityExtensions::GetRarityColor(item.Rarity);
    _background->SetColor(color);
    _paper->SetColor(Engine::Color::Lerp({1, 1, 1, 1}, color, PaperTint));
    // Below the highest upgrade level both glows are off. From there on exactly one is on, the
    // rarity Abyssal having its own.
    const bool isComplete = _item->ItemUpgradeLevel() >= ::PersistentItem::MaxUpgradeLevel;
    _maxBloodLevelGlow->SetActive(isComplete && item.Rarity != Rarity::Abyssal);
    _maxBloodLevelGlowAbyssal->SetActive(isComplete && item.Rarity == Rarity::Abyssal);
    _icon->SetItem(_item, character->Gender, {}, false, {});
    _bloodLevel->Show(_item->ItemUpgradeLevel());
    _name->SetText(AddColorTag(item.GetName(), color));
    // Three wordings in order of preference: the set's own text with the kind put in, the bare
    // kind for an item without rarity, and otherwise rarity and kind together.
    const bool isOfSet = item.ItemSet && !item.ItemSet->ItemTypeLocalizedString().IsEmpty();
    const std::string kind = isOfSet ? item.ItemSet->ItemTypeLocalizedString().Get(KindOf(item))
        : item.Rarity == Rarity::None
        ? KindOf(item)
        : LocalizationHelper::GetLocalizedString("ItemCard/RarityAndType", RarityExtensions::GetLocalizedName(item.Rarity), KindOf(item));
    _rarityAndType->SetText(AddColorTag(kind, color));
    Write(_description, item.GetLocalizedDescription());
    const auto player = Player::Current();
    const auto& known = Services::Instance->Player->DiscoveredSetItems;
    // New is only a set piece that he hasn't discovered and has neither with him nor in storage.
    // The tests stop at the first that fails, so inventory and storage are searched only for an
    // undiscovered set piece.
    _newIndicator->SetActive(item.Rarity == Rarity::Set && std::find(known.begin(), known.end(), item.ID) == known.end() &&
        !player->HasItemInInventory(item.ID) && !player->HasItemInStorage(item.ID));
}

// --- its numbers ---

static float MiddleOf(Range range) { return static_cast<float>(range.first + range.second) * 0.5f; }
// The damage depends on who holds the weapon as well as on the weapon, which is why each side of a
// comparison brings its own character.
static Range DamageOf(const Engine::Ref<::Character::Character>& character, const PersistentItem& weapon) {
    return Formulas::GetCharacterAttackDamageRangeWithHandHeld(character, &weapon, 0, 0, 1, DamageType::None);
}
static Range CriticalDamageOf(const Engine::Ref<::Character::Character>& character, const PersistentItem& weapon) {
    const float factor = Formulas::GetCritDamageModifier(character, {});
    const Range range = DamageOf(character, weapon);
    // Each end of the range is multiplied and rounded by itself. With a factor of 1.5, 12 to 16
    // becomes 18 to 24.
    return {RoundToInt(factor * static_cast<float>(range.first)), RoundToInt(factor * static_cast<float>(range.second))};
}

void CompareItemPopupEntry::ShowWeapon(const Comparison& between) {
    const Item& item = *between.Item->item;
    // All five lines are emptied before the early return below, or a ring shown after a sword
    // would keep the sword's damage.
    for (const auto& line : {_damage, _critDamageText, _damageTypeText, _affinityText, _handHeldMechanicTypeText}) Write(line);
    if (!IsHandHeld(item)) return;
    const auto writeRange = [&](const Engine::Ref<Engine::UiText>& line, const char* entry,
                                Range (*rangeOf)(const Engine::Ref<::Character::Character>&, const ::PersistentItem&)) {
        const Range range = rangeOf(between.Character, *between.Item);
        // Two ranges are compared by their middles. 12 to 16 against 9 to 13 is 14 against 11, so
        // the card says +3. The difference is rounded only at the end, since a middle can fall on
        // a half.
        const int difference = between.Other ? RoundToInt(MiddleOf(range) - MiddleOf(rangeOf(between.OtherCharacter, *between.Other))) : 0;
        WriteNumber(line, entry, ::Util::HelperMethods::GetRangeString(range), difference);
    };
    writeRange(_damage, "ItemCard/Damage", DamageOf);
    writeRange(_critDamageText, "ItemCard/CriticalDamage", CriticalDamageOf);

    const DamageType damageType = between.Item->GetDamageType();
    Write(_damageTypeText,
        DamageTypeExtensions::GetSpriteAsset(damageType) + " " +
            ::Character::CharacterStatExtensions::GetLocalizedName(DamageTypeExtensions::GetDamageStat(damageType)));
    // The affinity has a line only on Abyssal items that have one; on others the line stays hidden
    // from the clearing above.
    if (item.Rarity == Rarity::Abyssal && item.Affinity != DamageType::None)
        Write(_affinityText,
            DamageTypeExtensions::GetSpriteAsset(item.Affinity) + " " +
                LocalizationHelper::GetLocalizedString("ItemCard/Affinity", DamageTypeExtensions::GetLocalizedName(item.Affinity)));
    const HandHeldMechanicType mechanic = HandHeldTypeExtensions::GetMechanicType(item.GetHandHeldType());
    if (mechanic == HandHeldMechanicType::None) return;
    // The other weapon goes into the description only if it works by the same mechanic. Otherwise
    // an empty item is passed, and the mechanic is described without a comparison.
    const bool isSame =
        between.Other && between.Other->item && HandHeldTypeExtensions::GetMechanicType(between.Other->item->GetHandHeldType()) == mechanic;
    Write(_handHeldMechanicTypeText,
        HandHeldMechanicTypeExtensions::GetSpriteAsset(mechanic) + " <b>" + HandHeldMechanicTypeExtensions::GetLocalizedName(mechanic) +
            "</b>\n<font=\"Merriweather-LightItalic SDF\">" +
            HandHeldTypeExtensions::GetItemDescription(mechanic, between.Character, between.Item, isSame ? between.Other : OwnedItem()) +
            "</font>");
}

void CompareItemPopupEntry::ShowArmor(const Comparison& between) {
    const Item& item = *between.Item->item;
    const EquipmentType kind = item.GetEquipmentType();
    // Emptied up front, since each of the cases below writes only its own lines and an item may
    // match none of them.
    for (const auto& line : {_armor, _blockChanceText, _dodgeChanceText, _movementSpeedText}) Write(line);
    // Gives 0 when nothing is compared, which WriteNumber shows as no difference. The result takes
    // the common type of both branches, so a value with a fraction keeps it in spite of the
    // integer 0.
    const auto compare = [&](auto valueOf) { return between.Other ? valueOf(*between.Item) - valueOf(*between.Other) : 0; };
    // Hand-held items, rings and talismans get no armor line at all, rather than one that says 0.
    if (item.ItemType == ItemType::Equipment && kind != EquipmentType::HandHeld && kind != EquipmentType::Ring &&
        kind != EquipmentType::Talisman)
        WriteNumber(_armor, "ItemCard/Armor", std::to_string(between.Item->GetArmor()),
            compare([](const ::PersistentItem& one) { return one.GetArmor(); }));
    if (item.ItemType == ItemType::Equipment && item.GetHandHeldType() == HandHeldType::Shield) {
        // Rounded to whole percent before the two shields are compared, so that the difference
        // fits the numbers on the cards. 0.253 against 0.2 is shown as 25% and +5, not +5.3.
        const auto blockOf = [](const ::PersistentItem& one) { return RoundToInt(100 * one.GetShieldBlockChance()); };
        const auto dodgeOf = [&](const ::PersistentItem& one) {
            // The formula gets the block chance as a rounded percentage, 25 and not 0.25, so the
            // dodge line follows from the block line above it.
            return Formulas::GetDodgeModifierBasedOnBlockChance(static_cast<float>(blockOf(one)));
        };
        WriteNumber(
            _blockChanceText, "ItemCard/Block", std::to_string(blockOf(*between.Item)) + "%", static_cast<float>(compare(blockOf)), true);
        // One decimal, with the decimal sign of the language the player has selected.
        const std::string dodge = Engine::FormatNumber(dodgeOf(*between.Item), "0.0", Engine::Localization::SelectedLocale().GetCulture());
        WriteNumber(_dodgeChanceText, "ItemCard/Dodge", dodge + "%", compare(dodgeOf), true);
    }
    // Here a relic is wanted, unlike above: only capes and wings among the relics have the speed
    // line. An extra speed of 0.08 is written as 8%.
    if (item.ItemType == ItemType::Relic && (kind == EquipmentType::Cape || kind == EquipmentType::Wings)) {
        const auto speedOf = [](const ::PersistentItem& one) { return RoundToInt(100 * one.GetExtraMovementSpeed()); };
        WriteNumber(
            _movementSpeedText, "ItemCard/Speed", std::to_string(speedOf(*between.Item)) + "%", static_cast<float>(compare(speedOf)), true);
    }
}

void CompareItemPopupEntry::ShowBonuses(const Comparison& between) {
    const auto& bonuses = between.Item->GetItemBonuses();
    // The prototype itself stays hidden and only its copies are shown, so each copy has to be
    // switched on in the loop below.
    _statEntryPrototype->Owner().SetActive(false);
    // Rows are added but not removed. After an item with five bonuses, one with three reuses the
    // first three rows and hides the other two.
    while (_statEntries.size() < bonuses.size())
        _statEntries.push_back(
            Engine::Instantiate(_statEntryPrototype->Owner(), _statEntryPrototype->Owner().Parent())->Get<LabelValueText>());
    for (std::size_t i = 0; i < _statEntries.size(); ++i) {
        _statEntries[i]->Owner().SetActive(i < bonuses.size());
        if (i >= bonuses.size()) continue;
        const auto& bonus = bonuses[i];
        std::string value = bonus.GetValueString(true);
        if (between.Other) {
            ::Character::CharacterStatModification same;
            // A match must agree in the stat and in the way it is modified, for two kinds of
            // modification to one stat can't be subtracted. The first match counts. If there is
            // none, the bonus is compared with an empty modification. A bonus that only the other
            // item has gets no row.
            for (const auto& other : between.Other->GetItemBonuses())
                if (other.CharacterStat == bonus.CharacterStat && other.ModificationType == bonus.ModificationType) {
                    same = other;
                    break;
                }
            value = bonus.GetComparisonValueString(same, true);
        }
        _statEntries[i]->Setup(::Character::CharacterStatExtensions::GetLocalizedName(bonus.CharacterStat), value);
    }
}

// --- its set ---

void CompareItemPopupEntry::ShowSet(Engine::Ref<Player> player) {
    Write(_setItems);
    // Everything about the last item's set goes off first, because an item without a set leaves
    // right after.
    for (const auto& row : _setBonuses) row->SetActive(false);
    _setBonusPrototype->SetActive(false);
    const auto& set = _item->item->ItemSet;
    if (!set) return;
    const auto& bonuses = set->Bonuses();
    // A single gift of one piece needs no list.
    if (bonuses.size() == 1 && bonuses[0]->Requirement == 1 && Engine::SharedCast<ItemSetSkillBonus>(bonuses[0]))
        return ShowSetBonus(0, *bonuses[0], bonuses[0]->GetLocalizedDescription(), true);

    std::vector<Engine::Shared<const Item>> pieces;
    ItemFilter ofSet;
    ofSet.UseItemSet = ofSet.BypassExclusiveItemTags = true;
    ofSet.ItemSet = set;
    Services::Instance->ItemRepository()->GetItems(ofSet, pieces);
    const OwnedItem talisman = player ? player->GetInventoryItemInSlot(ItemSlotType::Talisman) : OwnedItem();
    if (talisman && _item->item->GetEquipmentType() != EquipmentType::Talisman &&
        std::find(pieces.begin(), pieces.end(), talisman->item) == pieces.end())
        pieces.push_back(talisman->item);
    std::string list = "<b>" + set->GetName() + "</b>";
    for (const auto& piece : pieces) {
        // Without a player nothing counts as worn, so the whole list is grey.
        const bool isWorn = player && player->HasEquippedItem(piece->ID);
        list += "\n<sprite=\"" + std::string(isWorn ? "SetEquipped" : "SetUnequipped") + "\" index=0> " +
            AddColorTag(piece->GetName() + " (" + KindOf(*piece) + ")", isWorn ? Worn : Missing);
    }
    Write(_setItems, list);

    const int count = player ? player->GetEquippedItemSetCount(set) : 0;
    for (std::size_t i = 0; i < bonuses.size(); ++i) {
        const ItemSetBonus& bonus = *bonuses[i];
        // Reaching the number is enough, and each bonus is judged by itself. With three pieces
        // worn, a bonus for two is active and one for four stays grey.
        const bool isActive = count >= bonus.Requirement;
        // Hides the list of the same name above; within this loop it is the heading of the bonus,
        // with the number of pieces it needs.
        const std::string pieces =
            "<b>" + RarityExtensions::GetLocalizedName(Rarity::Set) + " (" + std::to_string(bonus.Requirement) + ")</b>";
        ShowSetBonus(i, bonus,
            AddColorTag(pieces, isActive ? Worn : Missing) + "\n<font=\"Merriweather-LightItalic SDF\">" +
                AddColorTag(bonus.GetLocalizedDescription(), isActive ? "ffffff" : Missing) + "</font>",
            isActive);
    }
}

void CompareItemPopupEntry::ShowSetBonus(std::size_t row, const ItemSetBonus& bonus, const std::string& text, bool isActive) {
    // Adds one row at most, so rows have to be asked for in order, starting at 0. A jump past the
    // end would index beyond the vector.
    if (row >= _setBonuses.size()) _setBonuses.push_back(Engine::Instantiate(*_setBonusPrototype, _setBonusPrototype->Parent()));
    const auto picture = _setBonuses[row]->FindBelow<Engine::Image>(true);
    picture->SetPicture(bonus.GetIcon());
    // An inactive bonus is darkened and made half transparent by the same factor. Both colours are
    // set each time, because the row may have shown the other state before.
    picture->SetColor(isActive ? Engine::Color{1, 1, 1, 1} : Engine::Color{0.51f, 0.51f, 0.51f, 0.51f});
    _setBonuses[row]->FindBelow<Engine::UiText>(true)->SetText(text);
    // Switched on last: ShowSet has turned off the old rows, and a new one is copied from a
    // prototype that is off.
    _setBonuses[row]->SetActive(true);
}

// --- what can be done ---

static std::vector<CompareItemPopupEntryAction> ActionsFor(CompareEntryContext context, const PersistentItem& item) {
    using enum CompareItemPopupEntryAction;
    using Context = CompareEntryContext;
    const Item& definition = *item.item;
    const bool isEquipment = definition.ItemType == ItemType::Equipment;
    // The order in here doesn't matter. ShowButtons only looks up whether an action is in the
    // list, and the order on the card is that of _buttons.
    std::vector<CompareItemPopupEntryAction> actions;
    switch (context) {
        case Context::InventoryEquipped:
        case Context::InventoryNotEquipped: {
            const bool isConsumable = definition.ItemType == ItemType::Consumable;
            // What he wears can only be taken off, and what he doesn't wear can be put on if it is
            // equipment or a consumable that has a slot.
            if (context == Context::InventoryEquipped) actions.push_back(Unequip);
            else if (isEquipment || (isConsumable && ConsumableTypeExtensions::IsEquippable(definition.GetConsumableType())))
                actions.push_back(Equip);
            if (Player::CanConsume(item)) {
                const auto movement = ConsumableTypeExtensions::GetAnimationType(definition.GetConsumableType());
                // Exactly one of the three words is offered for the same act, chosen by the way
                // the thing is consumed.
                actions.push_back(movement == ConsumableAnimationType::Drink ? Drink
                        : movement == ConsumableAnimationType::Eat           ? Eat
                                                                             : Use);
            }
            if (InventoryView::MayPartWith(item)) actions.push_back(Drop);
            return actions;
        }
        case Context::ShopPlayer: return {Sell};
        case Context::ShopOwner: return {Buy};
        case Context::LootBag: return {Take};
        case Context::StorageInventory: return {MoveToStorage};
        case Context::StorageStorage:
            actions.push_back(MoveToInventory);
            // A stack of one can't be divided.
            if (item.StackCount >= 2) actions.push_back(SplitStack);
            return actions;
        case Context::BloodstoneCraftingItemSelection:
            if (isEquipment) actions.push_back(Select);
            return actions;
        case Context::RelicsEquipped: return {Unequip};
        case Context::RelicsNotEquipped:
            actions.push_back(Equip);
            // A relic for the hands can be put into the right one on request, so it has two
            // buttons where others have one.
            if (definition.GetEquipmentType() == EquipmentType::HandHeld) actions.push_back(EquipRight);
            return actions;
        case Context::DungeonRollLoot:
        case Context::DungeonRollLootEquipOnly:
            // The two contexts differ only in Take. When only equipping is allowed, a thing that
            // isn't equipment ends up without any button.
            if (isEquipment) actions.push_back(Equip);
            if (context == Context::DungeonRollLoot) actions.push_back(Take);
            return actions;
        // Cards that are only for reading. They are listed one by one instead of under a default,
        // so that a compiler can warn when a new context is added to the enum and forgotten here.
        case Context::None:
        case Context::GenericInspect:
        case Context::GenericInspectCenter:
        case Context::ComparisonEquipped:
        case Context::LootBagTaken: return actions;
    }
    // Reached only by a value that isn't an enumerator, since each of them returns above.
    throw Engine::OutOfRangeError("context", static_cast<long long>(context));
}

void CompareItemPopupEntry::ShowButtons(CompareEntryContext context) {
    // Has to come before _activeButtons is cleared: the open group is found through that list, and
    // afterwards it would stay open unnoticed.
    CloseSubMenu();
    const auto actions = ActionsFor(context, *_item);
    const bool isChoice = context == CompareEntryContext::DungeonRollLoot || context == CompareEntryContext::DungeonRollLootEquipOnly;
    _activeButtons.clear();
    for (const CardButton& button : _buttons) {
        const bool isShown = std::find(actions.begin(), actions.end(), button.Action) != actions.end();
        button.Button->SetActive(isShown);
        if (isShown) _activeButtons.push_back(button.Button);
        // What he doesn't choose is gone, and so is what he uses up.
        const bool isForGood = isChoice || button.Action == CompareItemPopupEntryAction::Use;
        // The others get 0 on purpose. A button is used again in other contexts, and a wait set
        // for a dungeon choice would otherwise remain on it.
        button.Button->Get<Engine::Button>()->AwaitReader(isForGood ? Engine::Button::ReadingTime : 0);
    }
    Write(_buttonAreaLabel,
        context == CompareEntryContext::ComparisonEquipped ? LocalizationHelper::GetLocalizedString("ItemCard/Equipped")
            : context == CompareEntryContext::LootBagTaken ? LocalizationHelper::GetLocalizedString("ItemCard/Taken")
                                                           : "");
    // The row may now consist of other buttons, so the cursor lets go of the one it was on.
    _rowCursor.Leave();
}

// Takes the action as a plain number and casts it back to the enum. A press the tutorial rules out
// returns early: the callback hears nothing and the popup stays open.
void CompareItemPopupEntry::Report(int action) {
    using enum CompareItemPopupEntryAction;
    using Tutorials::TutorialBase;
    // The tutorial arms one hand after the other.
    if (static_cast<CompareItemPopupEntryAction>(action) == EquipRight && TutorialBase::IsShowingAny({Tutorials::TutorialID::EquipStep3}))
        return;
    if (static_cast<CompareItemPopupEntryAction>(action) == EquipLeft && TutorialBase::IsShowingAny({Tutorials::TutorialID::EquipStep2}))
        return;
    // The screen may still ask the popup which slot the player looked at.
    const auto popup = Services::Instance->UIManager()->CompareItemPopup;
    if (_callback) _callback(static_cast<CompareItemPopupEntryAction>(action), _item);
    // After the callback, since GetCurrentComparisonSlot answers None as soon as the popup is
    // hidden. An item equipped after closing would lose the finger or hand he picked.
    if (popup) popup->Close();
}

// --- buttons that offer further ones ---

Engine::Ref<ButtonToButtonCollection> CompareItemPopupEntry::GetOpenSubMenu() const {
    // Looks only among the buttons that are shown, and not each of them has a group. The first
    // open one counts.
    for (const auto& button : _activeButtons)
        if (const auto group = button->Get<ButtonToButtonCollection>(); group && group->IsOpen()) return group;
    return nullptr;
}

std::vector<Engine::Ref<Engine::Object>> CompareItemPopupEntry::GetSubMenuButtons() const {
    std::vector<Engine::Ref<Engine::Object>> buttons;
    // The group sits on a button itself, and the search can return that one too. It is left out,
    // because it opens the group and isn't a choice in it. With no group open the list is empty,
    // which OnFrame takes as a sign to stay in the row.
    if (const auto group = GetOpenSubMenu())
        for (const auto& button : group->Owner().FindAllBelow<Engine::Button>())
            if (&button->Owner() != &group->Owner()) buttons.push_back(&button->Owner());
    return buttons;
}

void CompareItemPopupEntry::CloseSubMenu() {
    const auto group = GetOpenSubMenu();
    if (!group) return;
    // The cursor stands on a button of the group, so it lets go before the group closes.
    _subMenuCursor.Leave();
    group->Close();
}

// --- keys and gamepads ---

void CompareItemPopupEntry::OnFrame() {
    const auto popup = Services::Instance->UIManager()->CompareItemPopup;
    // A card has no claim to the input of its own and follows the popup, so it stays still while
    // something else is on top.
    if (!popup || !popup->HasInput()) return;
    // One press closes the group, the next one the popup. The popup's own OnFrame may run after
    // this one, when the group is closed already, and would then take the same press for itself;
    // that is why it is consumed here.
    if (IsInSubMenu() && GameInput::WasCancelled()) {
        ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->UICancelAction());
        CloseSubMenu();
    }
    // The stick has to leave a dead zone of 0.1, so that a slight drift doesn't move the text. The
    // step grows with the tilt and the time passed: half tilt, a speed of 1000 and 0.02 seconds
    // give 0.5 * 1000 * 0.02 = 10. Unscaled time keeps it going while the game's own time is
    // slowed or stopped.
    if (const float scroll = GameInput::Instance->ScrollInput().Y; GameInput::IsUsingGamepad() && !IsInSubMenu() && std::abs(scroll) > 0.1f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(
            _statsScrollRect, {0, scroll * _scrollSpeed * Engine::Time::UnscaledDelta()});
    // Along the row, and down the group that opens from it.
    const auto subMenu = GetSubMenuButtons();
    // The list is read after the cancel above, so in the frame in which the group closes the row
    // already has the cursor again.
    const auto button = subMenu.empty() ? _rowCursor.Navigate(_activeButtons) : _subMenuCursor.Navigate(subMenu);
    if (button) ::Util::ExtensionMethods::InteractableExtensionMethods::Click(button->Get<Engine::Button>());
}

// A hidden card must not keep a group open or a button selected, or both would still be there when
// it is shown again.
void CompareItemPopupEntry::OnDisabled() {
    CloseSubMenu();
    _rowCursor.Leave();
    Component::OnDisabled();
}

}
