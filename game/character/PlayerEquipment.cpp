/*
 * Puts gear, relics and consumables on and off, lets him eat and drink, and works out what worn
 * things add to his stats. Being worn is no list of its own: a piece stays in Inventory or Relics,
 * and its equippedInSlot says where it is. EquipItem uses UnequipItem and itself to make room;
 * both refresh the figure, announce the stats concerned and, where sets are involved, renew the
 * lent skills. The stat methods read the same lists afresh, so a slot must be changed before
 * anything is announced. ConsumeItem runs twice for an item swallowed in the menu: to animate it,
 * then to take effect.
 */
#include "engine/animate/Animator.h"
#include "engine/object/Enum.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/CharacterTables.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/character/statemachine/ConsumeConsumableState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/Item.h"
#include "game/items/ItemSet.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/progression/AchievementsManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/world/areas/BelltowerBuff.h"

#include <algorithm>
#include <array>
#include <utility>

// What the player wears, and what it does for him.
namespace Character {

using ::Core::Signals::Signals;
using OwnedItem = Player::OwnedItem;
using enum ItemSlotType;

// The order counts: IsItemSlotUnlocked compares the place in this list with the number of open
// slots, and free slots are filled from the front.
static constexpr ItemSlotType ConsumableSlots[] = {Consumable1, Consumable2, Consumable3, Consumable4, Consumable5};

static bool IsRelic(const PersistentItem& item) { return item.item && item.item->ItemType == ItemType::Relic; }
static bool IsConsumable(const PersistentItem& item) { return item.item && item.item->ItemType == ItemType::Consumable; }
// No entry of the list may be null. A slot holds at most one piece, so the first match is the
// answer; asked for None, it gives the first piece that isn't worn.
static OwnedItem WornIn(const std::vector<OwnedItem>& items, ItemSlotType slot) {
    const auto worn = std::find_if(items.begin(), items.end(), [slot](const OwnedItem& item) { return item->equippedInSlot == slot; });
    return worn == items.end() ? OwnedItem() : *worn;
}

// --- slots ---

bool Player::IsItemSlotUnlocked(ItemSlotType slot) const {
    // Slots outside the list are open at all times. Inside it, places start at 0: with 2 open
    // slots Consumable2 has place 1 and is open, Consumable3 has place 2 and is locked.
    const auto* const found = std::find(std::begin(ConsumableSlots), std::end(ConsumableSlots), slot);
    return found == std::end(ConsumableSlots) || found - std::begin(ConsumableSlots) < GetUnlockedConsumableSlots();
}

int Player::GetUnlockedConsumableSlots() const {
    using namespace ::Skills::Passives;
    constexpr int WithoutPreparation = 2;
    const Engine::Ref<::Character::Character> self = const_cast<Player*>(this);
    // The cast drops fractions, so a slot opens only with a whole point of bonus: 2 and a bonus of
    // 1.5 give 3.
    return WithoutPreparation + static_cast<int>(PassiveBonus(self, ::Skills::SkillID::WellPrepared));
}

OwnedItem Player::GetInventoryItemInSlot(ItemSlotType slot) const { return WornIn(Inventory, slot); }
OwnedItem Player::GetRelicInSlot(ItemSlotType slot) const { return WornIn(Relics, slot); }

ItemSlotType Player::GetFreeConsumableSlot() const {
    for (const ItemSlotType slot : ConsumableSlots)
        if (IsItemSlotUnlocked(slot) && !GetInventoryItemInSlot(slot)) return slot;
    return None;
}

// --- sounds of things put on and taken off ---

static void PlayWearingSound(const PersistentItem& item, const char* verb, Engine::Asset<Engine::SoundEvent> ItemVisuals::* ownSound) {
    // The member pointer says which of the item's own sounds is meant, for putting on or for
    // taking off. Without visuals even the general sound is left out.
    if (!item.item || !item.item->ItemVisuals) return;
    const Item& definition = *item.item;
    std::string kind;
    if (const auto& own = definition.ItemVisuals.Get()->*ownSound) {
        Engine::Sound::Play(own);
        return;
    }
    // Relics, and consumables that aren't potions, leave the kind empty and stay silent unless
    // they have a sound of their own.
    if (definition.ItemType == ItemType::Consumable)
        kind = ConsumableTypeExtensions::IsPotion(definition.GetConsumableType()) ? "Potion" : "";
    else if (definition.ItemType == ItemType::Equipment)
        kind = definition.GetEquipmentType() == EquipmentType::HandHeld ? Engine::EnumName(definition.GetHandHeldType())
                                                                        : Engine::EnumName(definition.GetEquipmentType());
    if (!kind.empty()) ::Audio::SoundEventReferences::PlaySound(verb + kind);
}

// --- on and off ---

void Player::AnnounceStatsOf(const PersistentItem& item) {
    // The cache goes first: whoever hears that a stat has changed may compute it at once and must
    // not get the old modifications.
    ClearAllCachedCharacterStatModifications();
    for (const CharacterStatModification& bonus : item.GetItemBonuses()) OnCharacterStatChanged(bonus.CharacterStat);
    // A set's item bonuses are announced whatever number of its pieces is worn, because this piece
    // may have crossed a threshold in either direction. Bonuses that lend skills are passed over;
    // RefreshItemSkills deals with them.
    const auto announce = [this](const Engine::Asset<ItemSet>& set) {
        for (const auto& bonus : set->Bonuses())
            if (const auto itemBonus = Engine::SharedCast<ItemSetItemBonus>(bonus)) OnCharacterStatChanged(itemBonus->Bonus.CharacterStat);
    };
    const auto& definition = item.item;
    if (!definition) return;
    const bool isEquipment = definition->ItemType == ItemType::Equipment;
    if (definition->ItemSet) announce(definition->ItemSet);
    // A talisman counts for every set that he has begun.
    if (isEquipment && definition->GetEquipmentType() == EquipmentType::Talisman)
        for (const auto& set : GetEquippedItemSets()) announce(set);
    // Part of the dodge chance is derived from the block chance, so a shield can change it without
    // having a dodge bonus.
    if (isEquipment && definition->GetEquipmentType() == EquipmentType::HandHeld && definition->GetHandHeldType() == HandHeldType::Shield)
        OnCharacterStatChanged(CharacterStat::DodgeChance);
    if (item.GetArmor() != 0) OnCharacterStatChanged(CharacterStat::Armor);
}

// Needs an item with a definition. A talisman counts even without a set of its own, since it adds
// to the others.
static bool ChangesSets(const PersistentItem& item) {
    return item.item->ItemSet || (item.item->ItemType == ItemType::Equipment && item.item->GetEquipmentType() == EquipmentType::Talisman);
}

// Swaps where it can. Ring A on Finger1 goes to Finger2, where B is worn: A comes off, so that
// Finger1 is empty, B is put there by a nested call, then A takes Finger2. A helmet from cell 5
// leaves that cell to the one worn so far. A locked slot, or a piece that he doesn't own, changes
// nothing.
void Player::EquipItem(const OwnedItem& item, ItemSlotType slot, bool playSound) {
    if (!item || !IsItemSlotUnlocked(slot)) return;
    const OwnedItem worn = item;  // the caller's may be an entry of a list that changes below
    const bool isRelic = IsRelic(*worn);
    const auto& owned = isRelic ? Relics : Inventory;
    if (std::find(owned.begin(), owned.end(), worn) == owned.end()) return;
    const OwnedItem occupant = WornIn(owned, slot);
    const ItemSlotType previousSlot = worn->equippedInSlot;
    // The occupant would have to move to a locked slot, and the nested call would refuse that;
    // both pieces would then claim the same slot.
    if (occupant && previousSlot != None && !IsItemSlotUnlocked(previousSlot)) return;

    const int cell = worn->index;
    if (previousSlot != None && previousSlot != slot) UnequipItem(worn, false, false);
    if (occupant && occupant != worn) {
        if (occupant->CanBeEquippedInSlot(previousSlot)) EquipItem(occupant, previousSlot, playSound);
        else {
            UnequipItem(occupant, false, false);
            // Overrides the cell that UnequipItem chose, which is -1 when the bag was full. The
            // new piece gives up this cell just below.
            if (!isRelic && cell >= 0) occupant->index = cell;
        }
    }
    worn->index = -1;
    worn->equippedInSlot = slot;
    // Must follow the two lines above, or the new piece itself would count as lying nowhere. If
    // cell 7 was the only free one, a piece moved between slots held it for a moment and its
    // occupant got -1; the occupant can have it now.
    PlaceItemsWithoutCell();

    if (playSound) PlayWearingSound(*worn, "Equip", &ItemVisuals::overrideEquipSound);
    RefreshItemVisualForItemSlot(slot, false);
    AnnounceStatsOf(*worn);
    if (ChangesSets(*worn)) RefreshItemSkills();
    OnAllCharacterStatsChanged();
    // The rest concerns the current player alone; another one who puts something on sends no
    // signal and discovers no weapon.
    if (!IsCurrent()) return;
    Signals::Get<::Core::Signals::OnPlayerItemEquipped>().Dispatch(worn);
    if (isRelic || (slot != HandHeldLeft && slot != HandHeldRight)) return;
    // A reference into the loaded save, so adding to it is what records the kind. The achievement
    // is judged after that, and only for a kind that is new.
    auto& known = *::Core::SaveManager::Instance->SaveDataDTO->discoveredHandHeldTypes;
    const HandHeldType kind = worn->item->GetHandHeldType();
    if (std::find(known.begin(), known.end(), kind) != known.end()) return;
    known.push_back(kind);
    ::Achievements::AchievementsManager::EvaluateAchievement(::Achievements::Achievement::ACH_EQUIPWEAPON);
}

void Player::UnequipItem(const OwnedItem& item, bool checkFreeSpace, bool playSound) {
    if (!item || item->equippedInSlot == None) return;
    const OwnedItem worn = item;
    const bool isRelic = IsRelic(*worn);
    const auto& owned = isRelic ? Relics : Inventory;
    if (std::find(owned.begin(), owned.end(), worn) == owned.end()) return;
    if (!isRelic && checkFreeSpace && GetFreeInventorySlotsCount() <= 0) {
        using ::UI::ConfirmPopup;
        Services::Instance->UIManager()->ConfirmPopup->QueryInput(
            ::Localization::LocalizationHelper::GetLocalizedString("Player/UnequipInventoryFull"), {}, "",
            ConfirmPopup::CloseLocalizedString().Get(), ::UI::ConfirmButtonStyle::Gray);
        return;
    }
    // This is -1 when the bag is full and the caller wanted no check. EquipItem mends that with
    // the freed cell or PlaceItemsWithoutCell; EmptyLockedSlots makes sure of a free cell before
    // it calls.
    if (!isRelic) worn->index = GetFirstFreeInventoryIndex();
    // The slot is kept for the figure, since the piece no longer knows it. From here on he counts
    // as not wearing it, which the announcements below rely on.
    const ItemSlotType slot = std::exchange(worn->equippedInSlot, None);
    RefreshItemVisualForItemSlot(slot, false);
    // Cleared before the signal, so that listeners don't read stats that still contain this piece.
    ClearAllCachedCharacterStatModifications();
    if (IsCurrent()) Signals::Get<::Core::Signals::OnPlayerItemUnequipped>().Dispatch(worn);
    if (playSound) PlayWearingSound(*worn, "Unequip", &ItemVisuals::overrideUnequipSound);
    AnnounceStatsOf(*worn);
    if (ChangesSets(*worn)) RefreshItemSkills();
}

// --- things to drink ---

void Player::EmptyLockedSlots() {
    if (!IsCurrent()) return;
    for (const ItemSlotType slot : ConsumableSlots) {
        const OwnedItem item = GetInventoryItemInSlot(slot);
        if (!item || IsItemSlotUnlocked(slot)) continue;
        // With a full bag it is dropped only after it was really removed, so it can't be both his
        // and on the ground.
        if (GetFreeInventorySlotsCount() > 0) UnequipItem(item, false, false);
        else if (RemoveItemFromInventory(item)) DropInLootBag(item);
    }
}

void Player::AutoEquipConsumables() {
    for (const ItemSlotType slot : ConsumableSlots)
        if (IsItemSlotUnlocked(slot) && !GetInventoryItemInSlot(slot)) EquipFirstUnequippedConsumableInSlot(slot);
}

void Player::EquipFirstUnequippedConsumableInSlot(ItemSlotType slot) {
    const auto found = std::find_if(Inventory.begin(), Inventory.end(),
        [slot](const OwnedItem& item) { return IsConsumable(*item) && item->equippedInSlot == None && item->CanBeEquippedInSlot(slot); });
    if (found != Inventory.end()) EquipItem(*found, slot, true);
}

bool Player::CanConsume(const PersistentItem& item) {
    return IsConsumable(item) && ConsumableTypeExtensions::IsConsumableOutsideOfBattle(item.item->GetConsumableType());
}

// While he is seen there.
static Engine::Ref<HumanoidPuppetController> FigureInMenu(const Player& player) {
    const auto interface = ::UIManager::Current();
    // The menu figure stands for the current player, so for anyone else, or while it is hidden,
    // there is none.
    const auto figure = interface && Player::Current() == &player ? interface->UiPlayerPuppet : nullptr;
    return figure && figure->Owner().IsActiveInHierarchy() ? figure : nullptr;
}

bool Player::IsConsuming() const {
    const auto machine = StateMachine();
    if (machine && Engine::SharedCast<::Character::StateMachine::ConsumeConsumableState>(machine->CurrentState())) return true;
    const auto figure = FigureInMenu(*this);
    if (!figure) return false;
    // In the menu the movement itself is the evidence: what the front animator plays now is
    // compared with drinking, eating and using.
    const int movement = figure->FrontAnimator()->CurrentState().Hash;
    return std::ranges::any_of(std::array{ConsumableAnimationType::Drink, ConsumableAnimationType::Eat, ConsumableAnimationType::Use},
        [movement](auto type) { return ConsumableAnimationTypeExtensions::GetAnimationStateHash(type, false) == movement; });
}

void Player::ConsumeItem(const OwnedItem& item, bool doAnimation) {
    const bool isFighting = ::Battles::BattleController::IsCharacterPartOfAnyBattle(this);
    // In a battle CanConsume isn't asked, so the caller answers for the item being a consumable
    // with a definition.
    if (!item || !(isFighting || CanConsume(*item))) return;
    const ConsumableType type = item->item->GetConsumableType();
    const bool isSeen = doAnimation && ConsumableTypeExtensions::ShouldUseAnimation(type) &&
        ConsumableTypeExtensions::GetAnimationType(type) != ConsumableAnimationType::None;
    if (const auto figure = FigureInMenu(*this); isSeen && !isFighting && figure) {
        // He holds it in his hand now, and has it in any case: also when the menu is closed before he has swallowed.
        const OwnedItem held = _itemAtHisMouth = TakeOneOf(item);
        return figure->PerformConsumeAnimation(held->item->ItemVisuals, Gender, {this, [this, held] {
                                                                                     // Cleared before the effect, so that a save made
                                                                                     // from now on doesn't hold an item that is used up.
                                                                                     _itemAtHisMouth = nullptr;
                                                                                     // Without animation this second pass goes past both
                                                                                     // branches for visible consuming and takes effect.
                                                                                     ConsumeItem(held, false);
                                                                                 }});
    }
    if (isSeen) return Character::ConsumeItem(item, true);
    const OwnedItem consumed = TakeOneOf(item);
    // One piece leaves the stack before its effect. If it was no special kind, the base class
    // works on the piece that was taken, not on the stack.
    if (!ConsumeSpecialItem(type)) Character::ConsumeItem(consumed, false);
}

// Books, and what helps in dungeons. False for all that works on his body.
bool Player::ConsumeSpecialItem(ConsumableType type) {
    using ::Audio::SoundEventReferences;
    using ::World::Dungeons::DungeonManager;
    const auto saves = ::Core::SaveManager::Instance;
    switch (type) {
        case ConsumableType::SkillBook:
            AddExtraSkillPoints(1);
            SoundEventReferences::PlaySound("UseSkillBook");
            return true;
        case ConsumableType::SkillsReset:
            ResetSkillPoints();
            SoundEventReferences::PlaySound("UseSkillsReset");
            return true;
        case ConsumableType::AfterlifeRecharge:
            if (const auto dungeons = DungeonManager::Instance; dungeons && dungeons->CurrentRunData)
                dungeons->CurrentRunData->AfterlifeChargesUsed = 0;
            SoundEventReferences::PlaySound("UseAfterlifeRecharge");
            return true;
        case ConsumableType::LootBox: {
            // The box is counted in the data saved last, not in the live state, and that data is
            // written again at once. So the count can hold even if the game ends before the next
            // ordinary save.
            const auto lastSaved = saves->LastSavedDataDTO();
            const auto run = lastSaved && lastSaved->dungeonSaveData ? lastSaved->dungeonSaveData->CurrentRunData : nullptr;
            if (run) {
                ++run->LootBoxesUsedBeforeSave;
                saves->TryToResaveLastSavedData();
            }
            const auto interface = Services::Instance->UIManager();
            if (const auto menu = interface->AccessView<::CharacterView>(); menu && menu->IsOpen()) menu->Close();
            if (interface->DungeonLootPopup) interface->DungeonLootPopup->PerformRoll();
            return true;
        }
        default: return false;
    }
}

// --- weapons ---

bool Player::HasAnyWeaponEquipped() const { return GetInventoryItemInSlot(HandHeldLeft) || GetInventoryItemInSlot(HandHeldRight); }
bool Player::HasWeaponsEquippedInBothHands() const { return GetInventoryItemInSlot(HandHeldLeft) && GetInventoryItemInSlot(HandHeldRight); }

OwnedItem Player::GetHandHeld(::HeldInHand hand, bool ignoreEnabledState) const {
    const bool isRight = hand == ::HeldInHand::Right;
    // A hand that is switched off looks empty unless the caller wants to know what is worn there
    // regardless.
    if (!ignoreEnabledState && !(isRight ? IsRightHandHeldEnabled() : IsLeftHandHeldEnabled())) return {};
    return GetInventoryItemInSlot(isRight ? HandHeldRight : HandHeldLeft);
}

void Player::SetHandHeldEnabled(::HeldInHand hand, bool enabled) {
    ClearAllCachedCharacterStatModifications();
    Character::SetHandHeldEnabled(hand, enabled);
    // Asks regardless of the switch: a hand just turned off would seem empty, and the loss of its
    // bonuses would go unannounced.
    if (const OwnedItem held = GetHandHeld(hand, true)) AnnounceStatsOf(*held);
}

std::vector<OwnedItem> Player::GetPersistentItemsForComparisonTo(const OwnedItem& item) const {
    std::vector<OwnedItem> worn;
    if (!item || !item->item || (item->item->ItemType != ItemType::Equipment && !IsRelic(*item))) return worn;
    std::vector<ItemSlotType> slots;
    switch (item->item->GetEquipmentType()) {
        case EquipmentType::Ring: slots = {Finger1, Finger2, Finger3, Finger4}; break;
        case EquipmentType::HandHeld: slots = {HandHeldRight, HandHeldLeft}; break;
        default: slots = {item->GetPrimarySlotType()};
    }
    // Empty slots are left out: two rings worn give two entries, none gives an empty list. For
    // weapons the right hand comes first.
    for (const ItemSlotType slot : slots)
        if (const OwnedItem found = WornIn(IsRelic(*item) ? Relics : Inventory, slot)) worn.push_back(found);
    return worn;
}

// --- what it does for his numbers ---

int Player::GetEquippedItemSetCount(const Engine::Asset<ItemSet>& set) const {
    if (!set) return 0;
    // Ids are gathered, not pieces: two copies of the same ring count once.
    std::vector<int> pieces;
    for (const OwnedItem& item : Inventory)
        if (item->equippedInSlot != None && item->item->ItemSet == set &&
            std::find(pieces.begin(), pieces.end(), item->ItemID) == pieces.end())
            pieces.push_back(item->ItemID);
    // A talisman belongs to every set that he has begun.
    const OwnedItem talisman = GetInventoryItemInSlot(Talisman);
    const int worn = static_cast<int>(pieces.size());
    // A talisman adds to a set but can't begin one, and a talisman that is itself a piece of this
    // set is in the count already.
    if (worn == 0 || !talisman || std::find(pieces.begin(), pieces.end(), talisman->ItemID) != pieces.end()) return worn;
    const auto isTactician = [](const auto& bonus) {
        const auto skill = Engine::SharedCast<ItemSetSkillBonus>(bonus);
        return skill && skill->SkillId == ::Skills::SkillID::Tactician;
    };
    const auto& own = talisman->item->ItemSet;
    // Tactician is looked for in the talisman's own set. With 2 pieces worn a plain talisman makes
    // 3; with Tactician the skill's number is added to the 2 instead of 1.
    if (!own || std::ranges::none_of(own->Bonuses(), isTactician)) return worn + 1;
    return worn +
        ::Skills::SkillRepository::GetInstance()
            ->GetSkill<::Skills::Passives::Items::Tactician>(::Skills::SkillID::Tactician)
            ->_numberOfPiecesToCountAs;
}

std::vector<Engine::Asset<ItemSet>> Player::GetEquippedItemSets() const {
    std::vector<Engine::Asset<ItemSet>> sets;
    for (const OwnedItem& item : Inventory)
        if (const auto& set = item->item->ItemSet;
            item->equippedInSlot != None && set && std::find(sets.begin(), sets.end(), set) == sets.end())
            sets.push_back(set);
    return sets;
}

void Player::GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    Character::GetCharacterStatModifiers(stat, modifications);
    LineageExtensionMethods::AddLineageCharacterStatModifiers(Lineage, stat, modifications);
    AddLevelUpImprovementModifiers(stat, modifications);
    AddEquipmentCharacterStatModifiers(stat, modifications);
    AddPassiveSkillModifiers(stat, modifications);
    if (BelltowerBuff != ::World::BelltowerBuff::None)
        if (const auto blessing = ::World::BelltowerBuffExtensions::GetCharacterStatModification(BelltowerBuff);
            blessing.CharacterStat == stat)
            modifications.push_back(blessing);
    // Stays last, so that it is handed the list with gear, skills and blessing already in it.
    AddDodgeModifierBasedOnBlockChance(stat, modifications);
}

void Player::AddEquipmentCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    std::vector<Engine::Asset<ItemSet>> sets;
    for (const OwnedItem& item : Inventory) {
        const ItemSlotType slot = item->equippedInSlot;
        // A hand that is switched off gives neither armor nor bonuses, though its piece stays
        // worn.
        if (slot == None || (slot == HandHeldLeft && !IsLeftHandHeldEnabled()) || (slot == HandHeldRight && !IsRightHandHeldEnabled()))
            continue;
        const auto& set = item->item->ItemSet;
        if (set && std::find(sets.begin(), sets.end(), set) == sets.end()) sets.push_back(set);
        if (stat == CharacterStat::Armor)
            modifications.emplace_back(stat, ModificationType::Additive, static_cast<float>(item->GetArmor()));
        item->AddItemBonusesForCharacterStat(stat, modifications);
    }
    // Sets wait until the loop is done so that each gives its bonuses once: three different pieces
    // of one set, without a talisman, lead to one call with the count 3, not to three calls.
    for (const auto& set : sets) set->AddItemBonusesForCharacterStat(GetEquippedItemSetCount(set), stat, modifications);
}

}
