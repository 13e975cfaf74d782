// How other players see him.
#include "engine/object/Application.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"

#include <algorithm>

namespace Character {

// Builds a new list that points to the same items, so the items themselves are shared with the
// player. Nulls and items not equipped are left out, and with nothing worn the list is empty, not
// null.
static SaveList<Engine::Shared<PersistentItem>> Worn(const std::vector<Engine::Shared<PersistentItem>>& items) {
    const auto worn = NewSaveList<Engine::Shared<PersistentItem>>();
    std::copy_if(items.begin(), items.end(), std::back_inserter(*worn),
        [](const auto& item) { return item && item->equippedInSlot != ItemSlotType::None; });
    return worn;
}

// Adds up the inventory items equipped in the slots listed here; relics are not looked at. With 40
// on Body, 12 on Finger1 and 5 on Hair, the score is 52, because Hair is not listed.
int Player::GetPlayerGearScore() const {
    using enum ItemSlotType;
    // Back is left out too, although the figure shows it.
    static constexpr ItemSlotType Slots[] = {
        Body, Legs, Feet, Hands, HandHeldLeft, HandHeldRight, Finger1, Finger2, Finger3, Finger4, Head, Talisman};
    int score = 0;
    for (const auto& item : Inventory)
        if (item && std::find(std::begin(Slots), std::end(Slots), item->equippedInSlot) != std::end(Slots))
            score += item->GetItemGearScore();
    return score;
}

::Backend::OnlineCharacterDTO Player::GetOnlineCharacterDTO() const {
    // Needs a save manager that already holds a save.
    const auto saves = ::Core::SaveManager::Instance;
    const SaveDataDTO& save = *saves->SaveDataDTO;
    ::Backend::OnlineCharacterDTO character;
    character.Version = Engine::Application::Version();
    character.Lineage = Lineage;
    character.guid = save.guid;
    character.createdBy = save.createdBy;
    character.appsFlyerID = save.appsFlyerID;
    character.CharacterArchetype = CharacterArchetype();
    character.CharacterCreatedAt = CharacterCreatedAt;
    // Until LoadLook has dressed the figure, the saved look stands in. Afterwards the figure's is
    // taken as a deep copy and without the worn items, which travel in Equipment and Relics.
    character.CharacterAppearanceData = _hasLook ? GetCharacterAppearanceData(false, true, false) : save.characterAppearanceData;
    character.LevelUpImprovements = NewSaveMap<CharacterLevelUpImprovement, int>();
    // Copied entry by entry into a map of the record's own, so later level-ups don't alter it.
    for (const auto& [improvement, count] : LevelUpImprovements) (*character.LevelUpImprovements)[improvement] = count;
    character.Skills = Engine::MakeShared<SkillLevels>(Skills);
    character.Equipment = Worn(Inventory);
    character.Relics = Worn(Relics);
    character.HideHelmet = HideHelmet();
    character.BelltowerBuff = BelltowerBuff;
    character.GearScore = GetPlayerGearScore();
    character.Experience = XP();
    character.Level = Level();
    character.Gold = PrimaryCurrency();
    character.Shards = PremiumCurrency();
    character.Bloodstones = Bloodstones();
    character.Essence = Essence();
    character.TotalEssenceFromDungeon = save.playerTotalEssenceGottenFromDungeon;
    character.TotalEssenceFromPaidIAP = save.playerTotalEssenceGottenFromPaidIAP;
    character.TotalEssenceFromFreeIAP = save.playerTotalEssenceGottenFromFreeIAP;
    character.TotalEssenceFromExchange = save.playerTotalEssenceGottenFromCurrencyExchange;
    character.TotalShardsSpentOnEssenceExchange = save.playerTotalShardsSpentOnEssenceExchange;
    // Without dungeon data these fields keep the record's defaults.
    if (const auto dungeons = save.dungeonSaveData) {
        character.TotalDungeonEntries = dungeons->TimesEntered;
        character.TotalDungeonKills = dungeons->TotalKills;
        character.DeepestDungeonDepth = dungeons->DungeonRecord.CurrentDepth;
        character.PermanentUpgrades = dungeons->PermanentUpgrades;
        character.TotalSetChestsOpened = dungeons->TotalSetChestsOpened;
    }
    // Covers both missing dungeon data and dungeon data without upgrades: the record carries an
    // empty map, never null.
    if (!character.PermanentUpgrades) character.PermanentUpgrades = NewSaveMap<::World::Dungeons::DungeonPermanentUpgrade, int>();
    // The type is checked first, so a missing value or one of another type leaves ForgeUnlocked at
    // its default.
    if (saves->IsValueOfType<bool>("$bloodstoneCraftingUnlocked"))
        saves->TryGetValue("$bloodstoneCraftingUnlocked", character.ForgeUnlocked);
    character.Playtime = save.playTime;
    return character;
}

}
