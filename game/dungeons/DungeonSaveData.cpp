/*
 * Lists the fields of the dungeon save for reflection and puts a loaded one in order. Missing
 * containers are created first, then numbers are brought into bounds, down to those of the run
 * inside it. LoadSaveData calls both steps before it uses anything else from the save.
 */
#include "game/dungeons/DungeonSaveData.h"

#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/items/PersistentItem.h"

#include <algorithm>

REFLECT(DungeonSaveData)
    FIELD(DungeonModifiers)
    FIELD(PermanentUpgrades)
    FIELD(OpenedGuaranteedSetChests)
    FIELD(TimesEntered)
    FIELD(TotalKills)
    FIELD(TotalSetChestsOpened)
    FIELD(LastRunKills)
    FIELD(LastRunDepth)
    FIELD(LastRunClearedDepth)
    FIELD(ValidDepthsClearedSinceLastSetChestDropped)
    FIELD(DungeonRecord)
    FIELD(CurrentRunData)
    FIELD(Inventory)
    FIELD(Storage)
    FIELD(Relics)
    FIELD(DiscoveredTransmogRelics)
    FIELD(LevelUpImprovements)
    FIELD(Skills)
    FIELD(ExtraSkillPoints)
    FIELD(PrimaryCurrency)
    FIELD(PremiumCurrency)
    FIELD(Bloodstones)
    FIELD(Essence)
    FIELD(TotalXp)
    FIELD(Level)
    FIELD(BelltowerBuff)
    FIELD(HideHelmet)
    FIELD(Health)
    FIELD(Focus)
    FIELD(CharacterAppearanceData)
END

void DungeonSaveData::EnsureNoNullContainers() {
    // Only null pointers get a new, empty container. decltype merely asks for the type and follows
    // no pointer.
    const auto ensure = [](auto&... containers) {
        ((containers = containers ? containers : std::make_shared<std::remove_reference_t<decltype(*containers)>>()), ...);
    };
    ensure(DungeonModifiers, PermanentUpgrades, OpenedGuaranteedSetChests, Inventory, Storage, Relics, DiscoveredTransmogRelics,
        LevelUpImprovements, Skills);
}

// Needs DungeonModifiers to exist. Where the highest level is 3, a saved 7 becomes 3 and a -1
// becomes 0; unknown modifiers keep their entry, at level 0.
void DungeonSaveData::LimitNumbers() {
    constexpr int most = 1'000'000'000;
    for (int* number : {&TimesEntered, &TotalKills, &TotalSetChestsOpened, &ValidDepthsClearedSinceLastSetChestDropped})
        *number = std::clamp(*number, 0, most);
    // Files may also name dangers that this version doesn't know.
    for (auto& [modifier, level] : *DungeonModifiers)
        level =
            Engine::IsEnumMember(modifier) ? std::clamp(level, 0, ::World::Dungeons::DungeonModifierExtensions::GetMaxLevel(modifier)) : 0;
    // Null is normal here: between runs there is none.
    if (CurrentRunData) CurrentRunData->LimitNumbers();
}
