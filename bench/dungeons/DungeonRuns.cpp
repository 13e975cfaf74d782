#include "bench/dungeons/DungeonRuns.h"

#include "bench/dungeons/PlainFight.h"
#include "engine/object/Enum.h"
#include "engine/object/Loop.h"
#include "engine/object/Object.h"
#include "engine/object/Random.h"
#include "engine/scene/Template.h"
#include "game/battles/statuseffects/DungeonStatusEffect.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/HelperMethods.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonEnemyPool.h"
#include "game/dungeons/DungeonLootOffer.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/dungeons/DungeonSeeds.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/util/FloatExtensions.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NpcOverrideData.h"
#include "game/world/objects/ChestType.h"
#include "game/world/objects/Reward.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

using namespace World::Dungeons;
using Character::CharacterStat, Character::DungeonPlayer;
using Util::RandomStateScope;
using Util::ExtensionMethods::FloatExtensions::RoundToInt;
using World::ChestType;
using OwnedItem = Engine::Shared<PersistentItem>;

// How long things take, measured in the running game while it played by itself: a fall and the ways through a room, a fight's beginning and
// end, and a round with both sides' blows. A player of flesh looks at his cards as well, and thinks before he strikes.
static constexpr double SecondsPerRoom = 46, SecondsToChoose = 8, SecondsPerFight = 5, SecondsPerRound = 4.8, SecondsToDecide = 1.5;
static constexpr int HealthPotion = 34, LastDepth = 200;

static DungeonManager& Dungeons() { return *DungeonManager::Instance; }
static DungeonSaveData& Saved() { return *Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData; }
static int Upgrade(DungeonPermanentUpgrade upgrade) { return Dungeons().GetDungeonPermanentUpgradeLevel(upgrade); }

DungeonRuns::DungeonRuns(Options options)
    : _options(std::move(options)),
      _room(Engine::Object::Create("Room")->Add<Dungeon>()),
      _diver(Engine::Object::Create("Diver")->Add<DungeonPlayer>()) {
    auto& save = *Core::SaveManager::Instance->SaveDataDTO;
    if (!save.dungeonSaveData) save.dungeonSaveData = Engine::MakeShared<DungeonSaveData>();
    for (const auto& [upgrade, level] : _options.Upgrades) Dungeons().SetDungeonPermanentUpgradeLevel(upgrade, level);
    for (const auto& [modifier, level] : _options.Modifiers) (*Saved().DungeonModifiers)[modifier] = level;
    const auto world = Services::Instance->Player;
    for (const int id : _options.Sets)
        if (const auto item = Services::Instance->ItemRepository()->GetItem(id))
            world->AddItemToInventory(item, item->GetPrimarySlotType(), true);
    Engine::Loop::RunFrame();
    Services::Instance->DungeonPlayer = _diver;
    Services::Instance->CurrentPlayer = _diver;
    Dungeons().CurrentDungeon = _room;
}

DungeonRuns::~DungeonRuns() {
    Dungeons().CurrentDungeon = nullptr;
    Dungeons().CurrentRunData = nullptr;
    if (const auto services = Services::Instance) services->CurrentPlayer = services->Player;
}

// --- a run ---

void DungeonRuns::Play() {
    for (int i = 0; i < _options.Runs; ++i) PlayRun(_options.FirstSeed + i);
}

void DungeonRuns::PlayRun(int seed) {
    const RandomStateScope luck(seed);
    const auto run = Dungeons().CurrentRunData = Engine::MakeShared<DungeonRunData>();
    run->Seed = seed;
    run->CurrentDepth = 1;
    Saved().OpenedGuaranteedSetChests->clear();
    Saved().ValidDepthsClearedSinceLastSetChestDropped = 0;

    _diver->ResetDungeonPlayer();
    if (Dungeons().HasAnyPermanentUpgradesThatRequireDungeonStatusEffect())
        _diver->AddStatusEffect(Engine::MakeShared<Battles::StatusEffects::DungeonStatusEffect>(_diver, _diver));
    _diver->LoadFromPlayer(Services::Instance->Player);
    _health = _diver->MaxHealth();
    _potions = 0;
    _seconds = 0;
    if (!_diver->GetHandHeld(HeldInHand::Right)) Wear(Dungeons().GetStartingWeapons().front());

    while (PlayRoom() && run->CurrentDepth < LastDepth) {
        ++run->CurrentDepth;
        run->DungeonLootRolls = run->DungeonSetChestRolls = 0;
    }
    Depth& last = _depths[static_cast<std::size_t>(run->CurrentDepth) - 1];
    ++last.Ended;
    last.MinutesAtEnd += _seconds / 60;
    _totalEssence += (1 + Dungeons().GetRewardBonusFromModifiers()) *
        static_cast<double>(_diver->Essence() + Dungeons().GetEssenceReward(run->CurrentDepth));
}

bool DungeonRuns::PlayRoom() {
    const int depth = Dungeons().CurrentDungeonDepth();
    const DungeonRoomType kind = Dungeons().GetRoomTypeForDungeonDepth(depth);
    _room->DungeonRoomType = kind;
    _seconds += SecondsPerRoom + SecondsToChoose;
    if (_depths.size() < static_cast<std::size_t>(depth)) _depths.emplace_back();
    Depth& here = _depths[static_cast<std::size_t>(depth) - 1];
    ++here.Reached;
    here.Level += _diver->Level();
    here.GearScore += _diver->GetPlayerGearScore();
    here.Gold += _diver->PrimaryCurrency();
    here.Essence += _diver->Essence() + Dungeons().GetEssenceReward(depth);
    here.Potions += _potions;
    here.Minutes += _seconds / 60;

    Trade(kind);
    if (kind == DungeonRoomType::Safe) {
        Rest();
        return true;
    }
    const auto pool = Dungeons().GetEnemyPoolForDungeonDepth(depth);
    DungeonEnemyUses uses;
    auto draws = RandomStateScope::GetStateFromSeed(Dungeons().GetSeedForDepth(depth, DungeonSeeds::Places));
    for (int index = 0; index < _room->MaxEnemies(); ++index) {
        const DungeonEnemyReference* reference = nullptr;
        {
            const RandomStateScope scope(draws);
            reference = pool->GetEnemyPrefab(kind, uses);
            draws = Engine::Random::State();
        }
        if (!reference) break;
        const auto enemy = Enemy(reference->EnemyPrefab);
        const auto numbers = Dungeon::GetEnemyNumbers(pool->TypeOf(*reference), index);
        enemy->ApplyDungeonNpcOverrides(numbers);
        enemy->ClearAllCachedCharacterStatModifications();
        if (!Survives(enemy)) return false;
        FindGold(*numbers.GoldDrop);
        _diver->SetEssence(_diver->Essence() + RoundToInt(enemy->GetCharacterStat(CharacterStat::Essence)));
        Learn(*numbers.ExperienceDrop);
    }
    OpenChests(kind);
    OpenReward();
    return true;
}

// --- fights ---

// He stands for all of his kind.
Engine::Ref<Character::Enemy> DungeonRuns::Enemy(const Engine::Asset<Engine::Template>& kind) {
    auto& enemy = _enemies[kind->Key()];
    if (!enemy) {
        enemy = Engine::Instantiate(kind, Engine::Vector3(0, -1000, 0))->Get<Character::Enemy>();
        Engine::Loop::RunFrame();
    }
    return enemy;
}

bool DungeonRuns::Survives(const Engine::Ref<Character::Enemy>& enemy) {
    PlainFight::DrinkWhenWeak(_diver, _health, _potions);
    const PlainFight fight = PlainFight::Between(_diver, enemy, _health, _potions);
    Depth& here = _depths[static_cast<std::size_t>(Dungeons().CurrentDungeonDepth()) - 1];
    ++here.Fights;
    here.Turns += fight.Turns;
    here.Cost += fight.Cost;
    _seconds += SecondsPerFight + (SecondsPerRound + SecondsToDecide) * fight.Turns;
    return fight.IsWon;
}

void DungeonRuns::Heal(float share) {
    _health = std::min(_health + RoundToInt(share * static_cast<float>(_diver->MaxHealth())), _diver->MaxHealth());
}

// --- what he finds ---

void DungeonRuns::FindGold(int amount) {
    if (amount <= 0) return;
    const float more = 1 + _diver->GetCharacterStat(CharacterStat::GoldBonus);
    _diver->SetPrimaryCurrency(_diver->PrimaryCurrency() + RoundToInt(more * static_cast<float>(amount)));
    Heal(Dungeons().GetUpgradeValue(DungeonPermanentUpgrade::GoldPickup));
}

void DungeonRuns::Learn(int experience) {
    const int level = _diver->Level();
    const float more = 1 + _diver->GetCharacterStat(CharacterStat::ExperienceBonus);
    _diver->SetXP(_diver->XP() + RoundToInt(more * static_cast<float>(experience)));
    while (_diver->UnspentLevelUpImprovements() > 0) _diver->AddLevelUpImprovement(UI::LevelUpPopup::Deal().front());
    if (_diver->Level() > level) _health = _diver->MaxHealth();
}

// The places that layouts of its kind have.
void DungeonRuns::OpenChests(DungeonRoomType kind) {
    using enum ChestType;
    using Places = std::vector<std::pair<ChestType, int>>;
    static const Places few = {{DungeonGoldBag, 1}, {DungeonGoldChest, 1}, {DungeonBloodpot, 1}},
                        many = {{DungeonGoldChest, 8}, {DungeonGoldBag, 6}, {DungeonBloodpot, 4}};
    int total = 0, index = 0;
    for (const auto& [chest, places] : kind == DungeonRoomType::Treasure ? many : few)
        for (int place = 0, ofKind = 0; place < places; ++place) {
            const auto [reward, amount] =
                Dungeons().GetChestRewardForDungeonDepth(Dungeons().CurrentDungeonDepth(), chest, total, ofKind, index++);
            if (reward == World::RewardType::None) continue;
            ++total, ++ofKind;
            if (reward == World::RewardType::PrimaryCurrency) FindGold(amount);
            else if (reward == World::RewardType::Health) _health = std::min(_health + amount, _diver->MaxHealth());
        }
}

void DungeonRuns::OpenReward() {
    const int depth = Dungeons().CurrentDungeonDepth();
    switch (Dungeons().GetDungeonClearRewardTypeForDungeonDepth(depth)) {
        case DungeonClearRewardType::None: return;
        case DungeonClearRewardType::Normal: Take(DungeonLootOffer::ForRoll(DungeonLootOffer::RollDie(), &_compromises)); return;
        case DungeonClearRewardType::Set:
            ++_setChests;
            _diver->SetEssence(_diver->Essence() + std::min(depth, 50));
            Saved().OpenedGuaranteedSetChests->push_back(depth);
            Take(DungeonLootOffer::ForSetChest(&_compromises));
    }
}

void DungeonRuns::Take(const std::vector<OwnedItem>& offer) {
    for (const auto& item : offer) ++_offered[item->item->Rarity];
    ++_taken[offer.front()->item->Rarity];
    if (offer.front()->ItemID == HealthPotion) ++_potions;
    else if (offer.front()->item->ItemType == ItemType::Equipment) Wear(offer.front());
}

// In the place of what is worst there; that is left behind.
void DungeonRuns::Wear(const OwnedItem& item) {
    std::vector<ItemSlotType> slots = {item->GetPrimarySlotType()};
    if (item->item->GetEquipmentType() == EquipmentType::Ring)
        slots = {ItemSlotType::Finger1, ItemSlotType::Finger2, ItemSlotType::Finger3, ItemSlotType::Finger4};
    const auto score = [this](ItemSlotType slot) {
        const auto worn = _diver->GetInventoryItemInSlot(slot);
        return worn ? worn->GetItemGearScore() : -1;
    };
    const ItemSlotType slot = *std::ranges::min_element(slots, {}, score);
    if (score(slot) >= item->GetItemGearScore()) return;
    std::erase(_diver->Inventory, _diver->GetInventoryItemInSlot(slot));
    item->equippedInSlot = slot;
    _diver->Inventory.push_back(item);
    _diver->RefreshItemSkills();
}

// Huur stands in each safe room, and in one of five others.
void DungeonRuns::Trade(DungeonRoomType kind) {
    constexpr int MostPotions = 5;
    if (kind == DungeonRoomType::Boss || kind == DungeonRoomType::Treasure) return;
    if (kind == DungeonRoomType::Normal) {
        const RandomStateScope scope(Dungeons().GetSeedForDepth(Dungeons().CurrentDungeonDepth(), DungeonSeeds::Huur));
        if (!Util::HelperMethods::RollChance(0.2f)) return;
    }
    const int price = PersistentItem(Services::Instance->ItemRepository()->GetItem(HealthPotion)).GetShopBuyPrice();
    for (; _potions < MostPotions && _diver->PrimaryCurrency() >= price; ++_potions)
        _diver->SetPrimaryCurrency(_diver->PrimaryCurrency() - price);
}

void DungeonRuns::Rest() {
    Heal(Dungeons().GetUpgradeValue(DungeonPermanentUpgrade::BloodFountainHeal));
    if (Upgrade(DungeonPermanentUpgrade::BloodFountainPotion) > 0) ++_potions;
    if (Upgrade(DungeonPermanentUpgrade::WeaponChest) > 0) Take(Dungeons().GetWeaponChestItems(Dungeons().CurrentDungeonDepth()));
}

// --- what there is to tell ---

float DungeonRuns::ShareThatReaches(int depth) const {
    const auto place = static_cast<std::size_t>(depth) - 1;
    return place < _depths.size() ? static_cast<float>(_depths[place].Reached) / static_cast<float>(_options.Runs) : 0;
}

int DungeonRuns::MedianDepth() const {
    int depth = 1;
    while (ShareThatReaches(depth + 1) >= 0.5f) ++depth;
    return depth;
}

float DungeonRuns::MinutesToMedianDepth() const {
    const Depth& depth = _depths[static_cast<std::size_t>(MedianDepth()) - 1];
    return static_cast<float>(depth.MinutesAtEnd / std::max(depth.Ended, 1));
}
float DungeonRuns::MeanEssence() const { return static_cast<float>(_totalEssence / _options.Runs); }

[[gnu::format(printf, 2, 3)]] static void Add(std::string& text, const char* form, ...) {
    char line[256];
    std::va_list values;
    va_start(values, form);
    std::vsnprintf(line, sizeof line, form, values);
    va_end(values);
    text += line;
}

std::string DungeonRuns::Report() const {
    std::string text = "depth  reached    ended  level   gear  turns   cost  minutes   gold  essence  potions\n";
    for (std::size_t i = 0; i < _depths.size(); ++i) {
        const Depth& depth = _depths[i];
        const double runs = depth.Reached, fights = std::max(depth.Fights, 1);
        Add(text, "%5zu %8d %8d %6.1f %6.1f %6.1f %5.0f%% %8.1f %6.0f %8.0f %8.1f\n", i + 1, depth.Reached, depth.Ended, depth.Level / runs,
            depth.GearScore / runs, depth.Turns / fights, 100 * depth.Cost / fights, depth.Minutes / runs, depth.Gold / runs,
            depth.Essence / runs, depth.Potions / runs);
    }
    Add(text, "\nquality     offered    taken\n");
    for (const auto& [rarity, count] : _offered) {
        const auto taken = _taken.find(rarity);
        Add(text, "%-10s %8d %8d\n", std::string(Engine::EnumName(rarity)).c_str(), count, taken == _taken.end() ? 0 : taken->second);
    }
    Add(text, "\nconditions given up by searches: %d\nset chests: %d\n", _compromises, _setChests);
    Add(text, "median depth: %d\nminutes until death there: %.1f\nessence paid: %.0f\n", MedianDepth(),
        static_cast<double>(MinutesToMedianDepth()), static_cast<double>(MeanEssence()));
    return text;
}
