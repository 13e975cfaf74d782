/*
 * Carries a character to and from JSON and makes a received one fit to be drawn. FromJson parses
 * and then calls SetupRuntimeData, which repairs the item lists, looks up the items' definitions
 * and finally dresses the appearance. That order matters, because dressing reads the type and
 * visuals from each definition. The appearance's list of visuals doubles as the mark that dressing
 * is done: once it has entries, later calls leave the clothes alone.
 */
#include "game/backend/OnlineCharacterDTO.h"

#include "engine/object/Reflect.h"
#include "engine/store/Json.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/Lineage.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/world/areas/BelltowerBuff.h"

#include <algorithm>

// These names are the keys in the JSON, so renaming a member changes what other games and the
// server must send. A member not listed here doesn't travel.
REFLECT(Backend::OnlineCharacterDTO)
    FIELD(Version)
    FIELD(Name)
    FIELD(Lineage)
    FIELD(guid)
    FIELD(createdBy)
    FIELD(appsFlyerID)
    FIELD(CharacterArchetype)
    FIELD(CharacterCreatedAt)
    FIELD(CharacterAppearanceData)
    FIELD(LevelUpImprovements)
    FIELD(Skills)
    FIELD(Equipment)
    FIELD(Relics)
    FIELD(HideHelmet)
    FIELD(BelltowerBuff)
    FIELD(GearScore)
    FIELD(Level)
    FIELD(Experience)
    FIELD(Gold)
    FIELD(Shards)
    FIELD(Bloodstones)
    FIELD(Essence)
    FIELD(TotalEssenceFromDungeon)
    FIELD(TotalEssenceFromPaidIAP)
    FIELD(TotalEssenceFromFreeIAP)
    FIELD(TotalEssenceFromExchange)
    FIELD(TotalShardsSpentOnEssenceExchange)
    FIELD(TotalDungeonEntries)
    FIELD(TotalDungeonKills)
    FIELD(DeepestDungeonDepth)
    FIELD(PermanentUpgrades)
    FIELD(TotalSetChestsOpened)
    FIELD(ForgeUnlocked)
    FIELD(Playtime)
END

namespace Backend {

using ::Character::Gender;

OnlineCharacterDTO OnlineCharacterDTO::FromJson(const std::string& json) {
    OnlineCharacterDTO character;
    Engine::ReadJson(json, character);
    character.SetupRuntimeData();
    return character;
}

std::string OnlineCharacterDTO::ToJson() const { return Engine::WriteJson(*this); }

void OnlineCharacterDTO::SetupRuntimeData() {
    // The JSON may lack either list. The steps below dereference both without asking again.
    if (!Relics) Relics = NewSaveList<Engine::Shared<PersistentItem>>();
    if (!Equipment) Equipment = NewSaveList<Engine::Shared<PersistentItem>>();
    const auto services = ::Services::Instance;
    // The loop copies the two handles, not the lists behind them, so erasing here changes the
    // character's own lists.
    for (const auto& items : {Equipment, Relics}) {
        // Comes before the check for services, so null entries are gone even without a repository;
        // wear() dereferences each item.
        std::erase(*items, nullptr);
        if (!services || !services->ItemRepository()) continue;
        for (const auto& item : *items) item->LoadItemFromItemID(*services->ItemRepository());
    }
    LoadEquipmentVisualsIntoCharacterAppearanceData();
}

static void Hide(const std::vector<GenderedRigPart>& parts, Gender gender, std::vector<::Character::RigPart>& hidden) {
    for (const GenderedRigPart& part : parts) {
        // A part marked Both counts for everyone. One marked Female is skipped for a male body.
        if (part.gender != Gender::Both && part.gender != gender) continue;
        // Keeps each part once, so dressing the same appearance again adds nothing.
        if (std::find(hidden.begin(), hidden.end(), part.rigPart) == hidden.end()) hidden.push_back(part.rigPart);
    }
}

// Nobody fights unseen: what others say of their bodies stays within what people are.
static void CleanBody(::Character::CharacterAppearanceData& look) {
    constexpr float Shortest = 145, Tallest = 200;
    // Clamping alone would let not-a-number through. A height of 210 becomes 200, 120 becomes 145,
    // and infinity or not-a-number becomes 145.
    look._height = std::isfinite(look._height) ? std::clamp(look._height, Shortest, Tallest) : Shortest;
    // Both, or a number outside the enum, becomes Male, so Hide always compares with one definite
    // gender.
    if (look._gender != Gender::Female) look._gender = Gender::Male;
    for (Engine::Color* color : {&look._skinColor, &look._hairColor, &look._beardColor, &look._irisColor, &look._tattooColor}) color->A = 1;
}

void OnlineCharacterDTO::LoadEquipmentVisualsIntoCharacterAppearanceData() {
    auto& look = CharacterAppearanceData;
    CleanBody(look);
    // The body is cleaned before this return, thus on each call. An empty list doesn't count as
    // done: a call made before the definitions could be found can be made good by a later one.
    if (look._equipmentItemVisuals && !look._equipmentItemVisuals->empty()) return;
    // Others may hold the lists of a copied appearance.
    using Visuals = Engine::Asset<ItemVisuals>;
    look._equipmentItemVisuals = Engine::MakeShared<std::vector<Visuals>>();
    const auto copy = [](const auto& list) {
        // A missing list becomes an empty one, because Hide is handed the dereferenced list.
        return list ? Engine::MakeShared<std::vector<::Character::RigPart>>(*list)
                    : Engine::MakeShared<std::vector<::Character::RigPart>>();
    };
    look._disabledFrontRigParts = copy(look._disabledFrontRigParts);
    look._disabledBackRigParts = copy(look._disabledBackRigParts);

    // A relic lies over what is worn in the same slot.
    Engine::OrderedMap<ItemSlotType, Visuals> worn;
    const auto wear = [&worn](const SaveList<Engine::Shared<PersistentItem>>& items, ItemType type) {
        // Passes over items whose definition wasn't found, which lack visuals, or which sit in no
        // slot.
        for (const auto& item : *items)
            if (item->item && item->item->ItemType == type && item->item->ItemVisuals && item->equippedInSlot != ItemSlotType::None)
                worn[item->equippedInSlot] = item->item->ItemVisuals;
    };
    // The order decides: the relic's entry overwrites that of the equipment in the same slot. The
    // covered item then hides no rig parts either.
    wear(Equipment, ItemType::Equipment);
    wear(Relics, ItemType::Relic);
    for (const auto& [slot, visuals] : worn) {
        // Held items have fields of their own. A character with nothing but weapons leaves the
        // list empty and is dressed again at the next call, with the same result.
        if (slot == ItemSlotType::HandHeldLeft) look._leftHandHeldItemVisuals = visuals;
        else if (slot == ItemSlotType::HandHeldRight) look._rightHandHeldItemVisuals = visuals;
        else look._equipmentItemVisuals->push_back(visuals);
        Hide(visuals->frontRigPartsToHide, look._gender, *look._disabledFrontRigParts);
        Hide(visuals->backRigPartsToHide, look._gender, *look._disabledBackRigParts);
    }
}

}
