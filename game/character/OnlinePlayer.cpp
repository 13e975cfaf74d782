/*
 * Turns the record of another player into a character in this game, and empties him again for the
 * next one. Unknown lineages, archetypes and buffs become None, experience is held within its
 * range, and growth and worn items are cut down to what that experience allows. The order matters:
 * experience comes first because the level follows from it, then growth, then items, and only then
 * the stats that depend on them all. The figure is dressed last.
 */
#include "game/character/OnlinePlayer.h"

#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Lineage.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/util/StringExtensions.h"
#include "game/world/areas/BelltowerBuff.h"

#include <algorithm>

REFLECT(Character::OnlinePlayer, Character::Player)
END

namespace Character {

// A stranger may have written anything into his record.
template <class E>
static E KnownOrNone(E value) {
    // Works only for enumerations that have a None of their own; for others, such as Gender, it
    // would not compile.
    return Engine::IsEnumMember(value) ? value : E::None;
}

// Whoever claims more than his level gives keeps the first of it, in the same order in all games.
void OnlinePlayer::ForgetWhatIsUnearned() {
    // Spends what was earned entry by entry, in the map's order: with 5 earned, counts of 3, 4 and
    // 1 become 3, 2 and 0. Entries cut to 0 stay in the map.
    const auto keep = [](auto& owned, int earned) {
        for (auto& [what, count] : owned) {
            count = std::min(count, earned);
            earned -= count;
        }
    };
    // Each level pays for one improvement. Experience must already be set, or the level of whoever
    // was here before would decide.
    keep(LevelUpImprovements, Level());
    keep(Skills, GetTotalSkillPoints());
}

void OnlinePlayer::TakeBelongings(const ::Backend::OnlineCharacterDTO& character) {
    Inventory.clear();
    Relics.clear();
    // The order guards the reads: first the handle, then the item behind it, then the slot.
    const auto isWorn = [](const OwnedItem& item) { return item && item->item && item->equippedInSlot != ItemSlotType::None; };
    // The slot must be unlocked, suit the item and still be empty. As the inventory fills during
    // the loop, the first of two items that claim the same slot wins and the second is left out.
    if (character.Equipment)
        for (const OwnedItem& item : *character.Equipment)
            if (isWorn(item) && IsItemSlotUnlocked(item->equippedInSlot) && item->CanBeEquippedInSlot(item->equippedInSlot) &&
                !GetInventoryItemInSlot(item->equippedInSlot))
                Inventory.push_back(item);
    for (const OwnedItem& item : Inventory) item->StackCount = 1;  // a belt holds single bottles, however many somebody claims
    if (character.Relics) std::ranges::copy_if(*character.Relics, std::back_inserter(Relics), isWorn);
}

// The record is taken by value, so it lives on in the coroutine while the figure loads.
Engine::Task<> OnlinePlayer::LoadFromOnlineCharacterDTO(::Backend::OnlineCharacterDTO character) {
    character.SetupRuntimeData();
    _characterArchetype = KnownOrNone(character.CharacterArchetype);
    // What others call themselves is shown as they typed it.
    SetName(::Util::ExtensionMethods::StringExtensions::NoParse(character.Name));
    Lineage = KnownOrNone(character.Lineage);
    BelltowerBuff = KnownOrNone(character.BelltowerBuff);
    RestoreGrowth(character.LevelUpImprovements, character.Skills, 0);
    // A negative claim becomes 0 and one that is too high becomes the maximum, so the level worked
    // out next stays within bounds.
    SetWholeStat(CharacterStat::Experience, std::clamp(character.Experience, 0, Experience::MaxTotalExperience));
    ForgetWhatIsUnearned();
    TakeBelongings(character);
    RefreshItemSkills();

    ResetBuildUps();
    ClearAllSelfOwnedStatusEffects(false, false);
    // The object may have been someone else before. His effects and cached numbers have to go
    // before MaxHealth() is read below, or they would count towards the new one's health.
    ClearAllCachedCharacterStatModifications();
    SetWholeStat(CharacterStat::Health, MaxHealth());
    SetWholeStat(CharacterStat::Focus, 0);
    // Passive skills of the previous character are removed before those of the new one are looked
    // for, so that none linger.
    CleanUpPassiveSkillInstances();
    CheckPassiveSkillInstances();
    OnAllCharacterStatsChanged();
    Gender = character.CharacterAppearanceData._gender;
    const auto puppet = Engine::RefCast<::Character::HumanoidPuppetController>(PuppetController());
    // Without a humanoid puppet his numbers are complete all the same; only the looks are skipped.
    if (!puppet) co_return;
    // Set before the look is loaded, so that the choice already holds when the figure is dressed.
    puppet->HideHelmet = character.HideHelmet;
    co_await puppet->LoadCharacterAppearanceData(character.CharacterAppearanceData);
}

// The puppet comes last because its reset is waited for; by then effects, items and skills are
// gone, and so are the numbers cached from them.
Engine::Task<> OnlinePlayer::ResetOnlinePlayer() {
    ResetBuildUps();
    ClearAllSelfOwnedStatusEffects(false, false);
    CleanUpPassiveSkillInstances();
    Inventory.clear();
    Skills.Clear();
    ItemSkills.Clear();
    LevelUpImprovements.clear();
    ClearAllCachedCharacterStatModifications();
    if (const auto puppet = PuppetController()) co_await puppet->ResetPuppet();
}

}
