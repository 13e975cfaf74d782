// What waits at a depth. All of it is drawn anew from the run's seed whenever somebody asks, each kind of choice from a seed of its own:
// who goes on with a run meets the same rooms, and nobody's question changes another answer.
#include "engine/object/Error.h"
#include "engine/sound/SoundEvent.h"
#include "game/core/HelperMethods.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonBiome.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonEnemyPool.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonManagerData.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/dungeons/DungeonSeeds.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/util/FloatExtensions.h"
#include "game/world/objects/Reward.h"

#include <algorithm>
#include <set>

namespace World::Dungeons {

using ::Util::HelperMethods;
using ::Util::RandomStateScope;
using namespace DungeonDepthDataExtensions;
using namespace DungeonSeeds;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// None of an empty list.
template <class T>
static const T* DrawFrom(const std::vector<T>& list) {
    // The upper bound is exclusive, so a list of 3 gives index 0, 1 or 2. The draw comes from the
    // shared random stream, which is why callers open a RandomStateScope first. The pointer leads
    // into the list itself and lives no longer than that.
    return list.empty() ? nullptr : &list[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(list.size())))];
}

// Stands in with default settings while no data asset is set, so the methods below can read it
// without a null check.
const DungeonManagerData& DungeonManager::Data() const {
    static const DungeonManagerData none;
    return _dungeonData ? *_dungeonData : none;
}

// Null when there is no save manager yet, or one without save data; callers must test it.
static const DungeonSaveData* SavedDungeons() {
    const auto saves = ::Core::SaveManager::Instance;
    return saves && saves->SaveDataDTO ? saves->SaveDataDTO->dungeonSaveData.Get() : nullptr;
}

// --- the room ---

DungeonRoomType DungeonManager::GetRoomTypeForDungeonDepth(int depth) const {
    const DungeonManagerData& data = Data();
    // A modulo of 0 switches the rule off, and the test also keeps the remainder from dividing by
    // zero. With modulo 10 and match 5, depths 5, 15 and 25 fit.
    const auto matches = [depth](int modulo, int match) { return modulo != 0 && depth % modulo == match; };
    // Boss is asked before Safe, so a depth that fits both patterns becomes a boss room. Neither
    // answer needs a random draw.
    if (matches(data.BossRoomModulo, data.BossRoomModuloMatch)) return DungeonRoomType::Boss;
    if (matches(data.SafeRoomModulo, data.SafeRoomModuloMatch)) return DungeonRoomType::Safe;
    const RandomStateScope scope(GetSeedForDepth(depth, RoomType));
    // Above the minimum depth nothing is rolled at all, and such a room is always Normal here.
    const bool isTreasure = depth >= data.MinDepthForTreasureRoom && HelperMethods::RollChance(data.TreasureRoomSpawnChance);
    return isTreasure ? DungeonRoomType::Treasure : DungeonRoomType::Normal;
}

// Draws a biome from the depth's row first, then one of its scenes for the room type, both from
// the Scene seed. An empty string comes back when the row, its biomes or the fitting scenes are
// lacking.
std::string DungeonManager::RandomizeDungeonSceneForDungeonDepth(int depth) const {
    const auto* row = GetDataForDepth(Data().DungeonDepthBiomeData, depth);
    if (!row) return {};
    const RandomStateScope scope(GetSeedForDepth(depth, Scene));
    const auto* biome = DrawFrom(row->DungeonBiomes);
    const std::string* scene = biome ? DrawFrom((*biome)->ScenesOf(GetRoomTypeForDungeonDepth(depth))) : nullptr;
    return scene ? *scene : std::string();
}

// The way back from a scene to its biome, without any draw. If several biomes of the row hold the
// scene, the first in the row wins; without a match the asset is empty.
Engine::Asset<DungeonBiome> DungeonManager::GetDungeonBiomeForDungeonDepth(int depth, const std::string& scene) const {
    if (const auto* row = GetDataForDepth(Data().DungeonDepthBiomeData, depth))
        for (const auto& biome : row->DungeonBiomes)
            if (biome->HasScene(scene)) return biome;
    return {};
}

Engine::Asset<Engine::SoundEvent> DungeonManager::GetMusicForDepth(int depth) const {
    // Depth 0 and below have no music, whatever the table says.
    const auto* row = depth > 0 ? GetDataForDepth(Data().DungeonDepthBiomeData, depth) : nullptr;
    if (!row) return {};
    const RandomStateScope scope(GetSeedForDepth(depth, Music));
    // This biome is drawn from the Music seed, apart from the draw that picks the scene. The room
    // type then chooses which of the biome's music is played.
    const auto* biome = DrawFrom(row->DungeonBiomes);
    return biome ? (*biome)->MusicOf(GetRoomTypeForDungeonDepth(depth)) : Engine::Asset<Engine::SoundEvent>();
}

// --- who lives there ---

Engine::Asset<DungeonEnemyPool> DungeonManager::GetEnemyPoolForDungeonDepth(int depth) const {
    const auto* row = GetDataForDepth(Data().DungeonDepthEnemyData, depth);
    if (!row) return {};
    // The pool has its own seed offset, so it doesn't hang on what was drawn for the scene or the
    // music of the same depth.
    const RandomStateScope scope(GetSeedForDepth(depth, EnemyPool));
    const auto* pool = DrawFrom(row->EnemyPools);
    return pool ? *pool : Engine::Asset<DungeonEnemyPool>();
}

// Who leaves the game in the middle of fights meets stronger enemies, and finds less.
int DungeonManager::QuitPenalty() const { return CurrentRunData ? std::max(CurrentRunData->TimesQuitDuringBattle, 1) : 1; }

using Scaling = DungeonDepthScalingData;
// Interpolates linearly between two fields of the depth's row; the member pointers let health and
// damage share the sum. From 1 to 3 with an interpolation value of 0.25 it gives 1 + 2 * 0.25 =
// 1.5. Without a row the scale is 1, which leaves only the quit penalty at work.
static float Scale(const DungeonManagerData& data, int depth, float Scaling::* min, float Scaling::* max) {
    const Scaling* row = GetDataForDepth(data.DungeonDepthScalingData, depth);
    return row ? row->*min + (row->*max - row->*min) * row->GetInterpolationValue(depth) : 1;
}

float DungeonManager::GetHealthScaleForDungeonDepth(int depth, int /*enemyIndex*/) const {
    // The penalty multiplies the whole scale: 1.5 becomes 4.5 after three quits. The first quit
    // costs nothing, since the penalty is 1 for both 0 and 1.
    return Scale(Data(), depth, &Scaling::MinHealthScale, &Scaling::MaxHealthScale) * static_cast<float>(QuitPenalty());
}
float DungeonManager::GetDamageScaleForDungeonDepth(int depth, int /*enemyIndex*/) const {
    return Scale(Data(), depth, &Scaling::MinDamageScale, &Scaling::MaxDamageScale) * static_cast<float>(QuitPenalty());
}

// Shared by the four kinds of drop below, which differ in their table and seed offset. No row for
// the depth means no drop, and then the enemy type isn't checked either.
int DungeonManager::GetEnemyDrop(
    const std::vector<DungeonDepthEnemyResourceDropData>& rows, int depth, DungeonEnemyType enemyType, int seedOffset) const {
    const auto* row = GetDataForDepth(rows, depth);
    if (!row) return 0;
    // The order must follow the values of DungeonEnemyType: Normal 0, Elite 1, Boss 2. A new type
    // needs an entry here, or it ends in the error below.
    const ResourceDropData* const drops[] = {&row->_normalEnemyDropData, &row->_eliteEnemyDropData, &row->_bossEnemyDropData};
    // Cast to unsigned, a negative value becomes huge, so the one comparison below catches both
    // ends.
    const auto index = static_cast<std::size_t>(enemyType);
    if (index >= std::size(drops)) throw Engine::OutOfRangeError("enemyType", static_cast<long long>(enemyType));
    const RandomStateScope scope(GetSeedForDepth(depth, seedOffset));
    const int amount = drops[index]->GetValue(row->GetInterpolationValue(depth));
    // Quitting divides what it multiplies for health and damage: 10 after three quits is 3.33,
    // rounded to 3. The penalty is at least 1, so this can't divide by zero.
    return RoundToInt(static_cast<float>(amount) / static_cast<float>(QuitPenalty()));
}

int DungeonManager::GetEnemyXpDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const {
    // The enemy's index shifts the seed offset, so the enemies of one room are rolled for
    // separately, while asking twice about the same one repeats his roll.
    return GetEnemyDrop(Data().DungeonDepthXpDropData, depth, enemyType, XpDrop + enemyIndex);
}
int DungeonManager::GetEnemyGoldDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const {
    return GetEnemyDrop(Data().DungeonDepthGoldDropData, depth, enemyType, GoldDrop + enemyIndex);
}
int DungeonManager::GetEnemyShardDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const {
    return GetEnemyDrop(Data().DungeonDepthShardsDropData, depth, enemyType, ShardDrop + enemyIndex);
}
int DungeonManager::GetEnemyBloodstoneDropForDungeonDepth(int depth, DungeonEnemyType enemyType, int enemyIndex) const {
    return GetEnemyDrop(Data().DungeonDepthBloodstoneDropData, depth, enemyType, BloodstoneDrop + enemyIndex);
}

// --- what he finds ---

std::pair<::World::RewardType, int> DungeonManager::GetChestRewardForDungeonDepth(
    int depth, ChestType chestType, int currentTotalChests, int currentChestsOfType, int chestIndex) const {
    const std::pair nothing(::World::RewardType::None, 0);
    const auto* row = GetDataForDepth(Data().DungeonDepthChestData, depth);
    // The counts are of chests that are already there, so with MaxChests at 2 the third is
    // refused. The limit for the room comes first, then the one for the chest's own type.
    if (!row || currentTotalChests >= row->MaxChests) return nothing;
    const auto kind = std::find_if(row->_chestData.begin(), row->_chestData.end(),
        [chestType](const ChestTypeChestData& each) { return each.ChestType == chestType; });
    // A type that the row doesn't list never appears at this depth.
    if (kind == row->_chestData.end() || currentChestsOfType >= kind->MaxChests) return nothing;
    const RandomStateScope scope(GetSeedForDepth(depth, Chests + chestIndex));
    int amount = kind->ChestData.GetValue(row->GetInterpolationValue(depth));
    // An amount of 0 or less turns into no reward, so that no chest is offered with nothing in it.
    // This comes before the upgrade, which only scales an amount that exists.
    if (amount <= 0) return nothing;
    // Only blood pots gain from this upgrade: 20 with an upgrade value of 0.25 becomes 20 * 1.25 =
    // 25.
    if (chestType == ChestType::DungeonBloodpot)
        amount = RoundToInt(static_cast<float>(amount) * (1 + GetUpgradeValue(DungeonPermanentUpgrade::BloodPotHeal)));
    return {ChestTypeExtensions::GetPrimaryRewardType(chestType), amount};
}

// Tells only whether a set chest is possible here, without rolling for one. The guaranteed depths
// aren't considered.
bool DungeonManager::IsSetChestValidDungeonClearRewardTypeForDungeonDepth(int depth) const {
    const auto* row = GetDataForDepth(Data().DungeonDepthClearRewardData, depth);
    return row && row->MaxSetChance > 0 && GetRoomTypeForDungeonDepth(depth) != DungeonRoomType::Safe;
}

DungeonClearRewardType DungeonManager::GetDungeonClearRewardTypeForDungeonDepth(int depth) const {
    constexpr int GuaranteedSetChestInterval = 100;
    const auto holds = [depth](const std::vector<int>& depths) { return std::find(depths.begin(), depths.end(), depth) != depths.end(); };
    const DungeonSaveData* saved = SavedDungeons();
    // Asked before the safe room test, so a guaranteed depth keeps its set chest even in a safe
    // room. Once the save lists the depth as opened, it is treated like any other; without a save
    // it counts as unopened.
    if (holds(Data().GuaranteedSetChestDepths) && !(saved && holds(*saved->OpenedGuaranteedSetChests))) return DungeonClearRewardType::Set;
    const auto* row = GetDataForDepth(Data().DungeonDepthClearRewardData, depth);
    if (!row || GetRoomTypeForDungeonDepth(depth) == DungeonRoomType::Safe) return DungeonClearRewardType::None;
    // After a long run of bad luck the set chest is certain: the count must exceed 100, so 101 is
    // the first that does. Rows whose highest chance is 0 stay without one.
    if (saved && saved->ValidDepthsClearedSinceLastSetChestDropped > GuaranteedSetChestInterval && row->MaxSetChance > 0)
        return DungeonClearRewardType::Set;
    const RandomStateScope scope(GetSeedForDepth(depth, ClearReward));
    const float chance =
        RangeTypeExtensions::GetValue(row->RangeType, row->MinSetChance, row->MaxSetChance, row->GetInterpolationValue(depth));
    // The upgrade multiplies the chance instead of adding to it: 0.1 with an upgrade value of 0.5
    // becomes 0.15, not 0.6.
    const bool isSet = HelperMethods::RollChance(chance * (1 + GetUpgradeValue(DungeonPermanentUpgrade::SetDropRate)));
    return isSet ? DungeonClearRewardType::Set : DungeonClearRewardType::Normal;
}

ItemFilter DungeonManager::GetItemFilterForDungeonRollLoot(int depth, int rollIndex) const {
    ItemFilter filter;
    const auto* row = GetDataForDepth(Data().DungeonDepthRollLootData, depth);
    // Without a row the filter goes back as constructed, with none of the conditions below
    // switched on here.
    if (!row) return filter;
    // The roll's index is part of the seed, so a further roll at the same depth gets a filter of
    // its own.
    const RandomStateScope scope(GetSeedForDepth(depth, RollLoot + rollIndex));
    const float t = row->GetInterpolationValue(depth);
    filter.UseItemType = filter.UseGearScore = true;
    filter.ItemType = ItemType::Equipment;
    // Not tested, but the highest ones may be offered again.
    filter.MinItemLevel = ::Item::MinItemLevel;
    filter.MaxItemLevel = ::Item::MaxItemLevel;
    // Both ends of the gear score range move with depth, each between its own two bounds but with
    // the same t.
    filter.MinGearScore = RangeTypeExtensions::GetValue(row->RangeType, row->MinGearScoreMin, row->MinGearScoreMax, t);
    filter.MaxGearScore = RangeTypeExtensions::GetValue(row->RangeType, row->MaxGearScoreMin, row->MaxGearScoreMax, t);
    return filter;
}

ItemFilter DungeonManager::GetItemFilterForSetChestSetItem(int depth, int rollIndex) const {
    const auto* row = GetDataForDepth(Data().DungeonDepthSetRollLootData, depth);
    const RandomStateScope scope(GetSeedForDepth(depth, SetItem + rollIndex));
    // Designers list whole filters here, and one is drawn. A missing row or an empty list gives a
    // default filter, which callers can't tell from a drawn one.
    const ItemFilter* filter = row ? DrawFrom(row->SetItemFilters) : nullptr;
    return filter ? *filter : ItemFilter();
}

ItemFilter DungeonManager::GetItemFilterForSetChestTalisman(int depth, int rollIndex) const {
    const auto* row = GetDataForDepth(Data().DungeonDepthSetRollLootData, depth);
    const RandomStateScope scope(GetSeedForDepth(depth, Talisman + rollIndex));
    // Works as for set items, but with the Talisman offset, so the two draws for one chest don't
    // follow each other.
    const ItemFilter* filter = row ? DrawFrom(row->TalismanItemFilters) : nullptr;
    return filter ? *filter : ItemFilter();
}

int DungeonManager::GetEssenceReward(int depth) const {
    const auto* row = GetDataForDepth(Data().DungeonDepthEssenceRewardData, depth);
    if (!row) return 0;
    // Seeded by the run alone, not by the depth; without a run the seed is 0.
    const RandomStateScope scope(CurrentRunData ? CurrentRunData->Seed : 0);
    return RangeTypeExtensions::GetValue(row->RangeType, row->MinEssence, row->MaxEssence, row->GetInterpolationValue(depth));
}

// --- weapons to choose from ---

static constexpr std::size_t OfferedItems = 3;

std::vector<Engine::Shared<PersistentItem>> DungeonManager::GetStartingWeapons() const {
    std::vector<Engine::Shared<PersistentItem>> weapons;
    const auto& pool = Data().StartingWeaponsPool;
    const auto repository = ::Services::Instance->ItemRepository();
    const auto has = [&](int id) { return std::ranges::any_of(weapons, [id](const auto& weapon) { return weapon->ItemID == id; }); };
    // Ids from the pool that the repository really knows, each counted once. The draws below still
    // come from the pool itself, so an id listed twice there is twice as likely to be hit.
    std::set<int> different;
    for (const int id : pool)
        if (repository->GetItem(id)) different.insert(id);
    // All or nothing: with fewer than three different weapons the loop below could never end, so
    // the list stays empty.
    if (different.size() < OfferedItems) return weapons;
    const RandomStateScope scope(CurrentRunData ? CurrentRunData->Seed : 0);
    // Draws again whenever the id is unknown or already taken, until three different ones are
    // found.
    while (weapons.size() < OfferedItems)
        if (const int id = *DrawFrom(pool); different.contains(id) && !has(id))
            weapons.push_back(Engine::MakeShared<PersistentItem>(repository->GetItem(id)));
    return weapons;
}

std::vector<Engine::Shared<PersistentItem>> DungeonManager::GetWeaponChestItems(int depth) const {
    std::vector<Engine::Shared<PersistentItem>> weapons;
    const auto* row = GetDataForDepth(Data().DungeonDepthWeaponChestData, depth);
    if (!row) return weapons;
    std::vector<Engine::Shared<const ::Item>> found;
    ::Services::Instance->ItemRepository()->GetItems(row->ItemFilter, found);
    // An empty list must stop here, since DrawFrom would return null and the loop below reads
    // through it.
    if (found.empty()) throw Engine::InvalidOperationError("No items found");
    const auto has = [&](int id) { return std::ranges::any_of(weapons, [id](const auto& weapon) { return weapon->ItemID == id; }); };
    const RandomStateScope scope(GetSeedForDepth(depth, WeaponChest));
    // Repeats are refused only when more than three items were found. With three or fewer they are
    // allowed, so that the loop ends: two items found still fill three places, one of them at
    // least twice.
    while (weapons.size() < OfferedItems)
        if (const auto& item = *DrawFrom(found); found.size() <= OfferedItems || !has(item->ID))
            weapons.push_back(Engine::MakeShared<PersistentItem>(item));
    return weapons;
}

}
