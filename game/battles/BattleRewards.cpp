// What a victory brings and a death costs. None of this needs the fight's own luck.
#include "engine/object/Random.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/skills/passives/StatPassives.h"
#include "game/util/FloatExtensions.h"
#include "game/world/areas/ReincarnateEnemyManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/PremiumChestType.h"

#include <algorithm>
#include <cmath>

namespace Battles {

using ::Character::CharacterStat, ::Character::Enemy, ::Character::NPC;
using ::Skills::SkillID;
using ::Skills::Passives::PassiveBonus;
using ::Util::HelperMethods;
using ::World::PremiumChestType;
using Engine::Random, Engine::RefCast;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using Fighter = BattleController::Fighter;

// --- loot ---

// What an enemy carries of it; else something between two numbers.
static int GetDrop(const NPC& npc, CharacterStat currency, int min, int max) {
    const int own = RoundToInt(npc.GetCharacterStat(currency));
    // The upper end of Range is left out, hence the + 1: 3 and 5 can give 3, 4 or 5.
    return own > 0 ? own : Random::Range(min, max + 1);
}

static float GetRareDropChance(int level) {
    // Grows evenly from 0.001 at level 1 to 0.01 at level 30, and stays there for higher levels.
    const float share = std::clamp(static_cast<float>(level - 1) / 29, 0.0f, 1.0f);
    return 0.001f + 0.009f * share;
}

// Each tenth life of the one who always comes back is worth something, the hundredth most of all. This death isn't counted yet.
static int GetMilestoneShards(const Fighter& defeated) {
    const auto lives = ::World::ReincarnateEnemyManager::Instance;
    if (!lives || !lives->Enemy() || Fighter(lives->Enemy()) != defeated) return 0;
    const int kills = lives->Enemy()->TimesKilled + 1;
    // The 10th kill gives 10 shards, the 20th 20 and the 90th 90, then the 100th gives 500. The
    // 11th gives none, nor does the 110th.
    return kills % 10 != 0 || kills > 100 ? 0 : kills == 100 ? 500 : kills;
}

static float GetScavengersBonus(const Engine::Ref<::Character::Player>& player) {
    const int level = player->GetSkillLevel(SkillID::Scavenger);
    if (level <= 0) return 0;
    const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill<::Skills::Passives::Items::Scavenger>(SkillID::Scavenger);
    const auto bonus = skill->GetCharacterStatModification(CharacterStat::GoldBonus, level);
    // The skill's share of the gold bonus alone, without what other sources add to that stat.
    return bonus ? bonus->Value : 0;
}

static Engine::Routine TakeGoldInAMoment(Engine::Ref<::World::LootBags::LootBag> bag) {
    // Locked so that nobody opens the bag during the wait.
    bag->SetInteractable(false);
    co_await Engine::Seconds(1);
    // The bag may be gone after the second, so it is tested again.
    if (bag && !bag->ShouldOpenPopup()) bag->TakeCurrencies();
}

// Sums up what all the defeated bring, applies the player's bonuses and then the remote
// multipliers, and puts the result into a single bag. The order matters for the rare drops, which
// are rolled per enemy before anything is multiplied.
void BattleController::SpawnLoot(bool canAutoOpen) {
    const auto player = ::Character::Player::Current();
    float gold = 0, shards = 0, bloodstones = 0, essence = 0;
    ::World::LootBags::LootBagContent loot;
    for (const Fighter& defeated : DefeatedOpponents) {
        if (!defeated) continue;
        gold += defeated->GetCharacterStat(CharacterStat::PrimaryCurrency);
        essence += defeated->GetCharacterStat(CharacterStat::Essence);
        shards += static_cast<float>(GetMilestoneShards(defeated));
        const auto npc = RefCast<NPC>(defeated);
        // Gold, essence and milestone shards are counted by now, so a defeated player or a dungeon
        // NPC still brings those, but no rare drops.
        if (!npc || npc->NpcID() == ::Character::NpcID::DungeonNpc) continue;
        const float chance = GetRareDropChance(npc->Level());
        const auto enemy = RefCast<Enemy>(defeated);
        // TimesKilled doesn't include this death yet, so 0 means the first victory. The daily
        // brutal is left out, as it would otherwise pay the sure reward too.
        const bool isFirstKillOfGreatOne = enemy &&
            (enemy->EnemyType() == ::Character::EnemyType::Boss || enemy->EnemyType() == ::Character::EnemyType::Brutal) &&
            enemy->NpcID() != ::Character::NpcID::DailyBrutal && enemy->TimesKilled == 0;
        // A sure drop of 8 to 12 shards, unless the enemy carries an amount of its own. The others
        // need luck, and then give 3 to 5.
        if (isFirstKillOfGreatOne) shards += static_cast<float>(GetDrop(*npc, CharacterStat::PremiumCurrency, 8, 12));
        else if (HelperMethods::RollChance(chance + PassiveBonus(player, SkillID::SeekerOfShards)))
            shards += static_cast<float>(GetDrop(*npc, CharacterStat::PremiumCurrency, 3, 5));
        // Rolled apart from the shards, so one enemy can drop both.
        if (HelperMethods::RollChance(chance + PassiveBonus(player, SkillID::SeekerOfBloodstones)))
            bloodstones += static_cast<float>(GetDrop(*npc, CharacterStat::BloodStone, 1, 4));
    }
    gold *= 1 + player->GetCharacterStat(CharacterStat::GoldBonus);
    // Shards and bloodstones profit from Scavenger alone, not from the whole gold bonus. A skill
    // value of 0.2 turns 10 shards into 12.
    const float scavenged = 1 + GetScavengersBonus(player);  // it is in the gold already
    shards *= scavenged;
    bloodstones *= scavenged;
    // Until the remote values are there, the amounts stay as they are.
    if (const auto config = ::Backend::RemoteConfigManager::Instance; config && config->IsInitialized()) {
        gold *= config->GetGoldMultiplier();
        shards *= config->GetShardMultiplier();
        bloodstones *= config->GetBloodstoneMultiplier();
    }
    // Rounding waits until here so that fractions add up first: 1.4 and 1.4 gold make 3, whereas
    // rounding each would make 2.
    loot.Gold = std::max(0, RoundToInt(gold));
    loot.Shards = std::max(0, RoundToInt(shards));
    loot.Bloodstones = std::max(0, RoundToInt(bloodstones));
    loot.Essence = std::max(0, RoundToInt(essence));
    // Items are gathered from each defeated NPC, those of a dungeon included.
    for (const Fighter& defeated : DefeatedOpponents)
        if (const auto npc = RefCast<NPC>(defeated)) npc->GetLoot(loot.Loot);
    const auto bags = ::World::LootBags::LootBagManager::Instance;
    if (loot.IsEmpty() || !bags) return;
    // Where he stood before the fight; he may still be on his way there.
    const auto bag =
        bags->SpawnLootBag(bags->GetSuggestedLootBagSpawnPosition(_battlePositionController->GetOriginalPosition(Player)), std::move(loot));
    // A bag that needs no popup is emptied by itself after a moment. One that does opens at once
    // only if the caller allows it, and otherwise waits to be opened.
    if (!bag->ShouldOpenPopup()) ::Util::CoroutineManager::CoroutineManager::StartRoutine(TakeGoldInAMoment(bag));
    else if (canAutoOpen) bag->OpenInPopup();
}

// --- experience ---

void BattleController::GiveXpReward() {
    float experience = 0;
    for (const Fighter& defeated : DefeatedOpponents)
        if (defeated) experience += defeated->GetCharacterStat(CharacterStat::Experience);
    experience *= 1 + ::Character::Player::Current()->GetCharacterStat(CharacterStat::ExperienceBonus);
    // The amount is settled before the routine waits, so it no longer depends on the list of the
    // defeated.
    StartRoutine(GrantExperience(std::max(0, RoundToInt(experience))));
}

Engine::Routine BattleController::GrantExperience(int amount) {
    co_await Engine::Seconds(_waitTimeBeforeShowingRewardsText);
    // Fetched after the wait, because the player may have gone or changed meanwhile.
    const auto player = ::Character::Player::Current();
    if (amount == 0 || !player) co_return;
    player->AddResource(::ResourceType::XP, amount, "Battle");
    DamageNumbersManager::DoXPLoot(amount, player->GetTransform(::Character::PuppetTransform::Above)->Position(), true);
    // The save at the end of the fight came a moment too early for this.
    if (const auto saves = ::Core::SaveManager::Instance) saves->AutoSave();
}

// --- premium chests ---

static constexpr std::pair<PremiumChestType, float> ChestChances[] = {
    {PremiumChestType::Mythic, 0.04f},
    {PremiumChestType::Unique, 0.06f},
    {PremiumChestType::Rare, 0.05f},
    {PremiumChestType::Common, 0.05f},
};

// A number from 0 to the sum of all chances tells which one it is.
static PremiumChestType PickChest(float roll) {
    float sum = 0;
    // The chances add up to 0.04, 0.10, 0.15 and 0.20, and the first sum that reaches the roll
    // wins: 0.12 passes Mythic and Unique and gives Rare.
    for (const auto& [type, chance] : ChestChances)
        if (ApproximatelyLessThanOrEqualTo(roll, sum += chance)) return type;
    // Catches a roll that ends up just above the last sum.
    return PremiumChestType::Common;
}

static PremiumChestType RollChest(const Engine::Ref<::Character::Player>& player) {
    float sum = 0;
    for (const auto& [type, chance] : ChestChances) {
        // Each kind has a roll of its own, reached only if the ones before it failed. All four
        // fail in about 81 of 100 cases, so a chest comes in about 19.
        if (HelperMethods::RollChance(chance)) return type;
        sum += chance;
    }
    // Seeker of Items gives one more try, after all four have failed. By now the sum holds every
    // chance, 0.2.
    const float secondChance = PassiveBonus(player, SkillID::SeekerOfItems);
    if (secondChance <= 0 || !HelperMethods::RollChance(secondChance)) return PremiumChestType::None;
    // The roll never leaves the range of the sums, so this try always yields a chest: Mythic in 20
    // of 100 cases, Unique in 30, Rare and Common in 25 each.
    return PickChest(Random::Range(0.0f, sum));
}

// Returns true only if a chest was opened. The conditions come before the roll, so no luck is
// spent where no chest could be shown.
bool BattleController::CheckGivePremiumChest() {
    constexpr int FightsBetweenChests = 3;
    const auto player = ::Services::Instance->Player;
    const auto saves = ::Core::SaveManager::Instance;
    const auto save = saves ? saves->SaveDataDTO : Engine::Shared<::SaveDataDTO>();
    const auto interface = UIManager::Current();
    const auto popup = interface ? interface->PremiumChestPopup : Engine::Ref<::UI::PremiumChestPopup>();
    // With the last chest at 7 victories, 9 are too few and 10 will do. The difference is taken in
    // long long, so it can't overflow.
    if (!player || !save || !popup || player->CharacterArchetype() != ::Character::CharacterArchetype::Vampire ||
        ::World::Dungeons::DungeonManager::IsInDungeon() ||
        static_cast<long long>(save->wonPveFights) - save->lastPremiumChestFightCount < FightsBetweenChests)
        return false;
    PremiumChestType chest = RollChest(player);
    // The count of the last chest stays as it was, so the next victory may roll again.
    if (chest == PremiumChestType::None) return false;
    if (!save->hasStartedPremiumChestTutorial) {
        // The first one teaches: it is a rare one, and the player can pay for it.
        chest = PremiumChestType::Rare;
        // Set before the shards are given, so they are granted just once.
        save->hasStartedPremiumChestTutorial = true;
        player->AddResource(::ResourceType::Shards, ::UI::PremiumChestPopup::GetCost(chest), "Premium Chest Tutorial");
    }
    popup->OpenChest(chest);
    // The wait for the next chest starts here, and only here.
    save->lastPremiumChestFightCount = save->wonPveFights;
    return true;
}

// --- a death ---

int BattleController::GetGoldToRemove(int level) {
    // From level to level, and the gold at both ends.
    static constexpr struct {
        // Base is the level at which From applies. After the first band it is the last level of
        // the band before, so the bands join without a jump: level 5 costs 50, level 6 costs 50 +
        // 250 * 1 / 5 = 100 and level 10 costs 300.
        int First, Last, Base;
        float From, To;
    } bands[] = {
        {1, 5, 1, 10, 50},
        {6, 10, 5, 50, 300},
        {11, 15, 10, 300, 800},
        {16, 20, 15, 800, 1200},
        {21, 25, 20, 1200, 2000},
        {26, 30, 25, 2000, 5000},
        {31, 100, 30, 5000, 20000},
    };
    for (const auto& band : bands)
        if (level >= band.First && level <= band.Last)
            return RoundToInt(
                band.From + (band.To - band.From) * static_cast<float>(level - band.Base) / static_cast<float>(band.Last - band.Base));
    // For levels below 1 or above 100.
    return 1;
}

// Takes the smallest of three amounts: the one for the level, 2 percent of the player's gold, and
// 300.
void BattleController::TakeDeathPenalty() {
    constexpr float LargestShare = 0.02f;
    constexpr int Most = 300;
    const auto player = ::Character::Player::Current();
    const float share = static_cast<float>(player->GetResource(::ResourceType::Gold)) * LargestShare;
    int gold = GetGoldToRemove(player->Level());
    // Rounded down so that the loss never exceeds the share. At level 10 with 1000 gold, the 300
    // of the table become 20.
    if (static_cast<float>(gold) > share) gold = static_cast<int>(std::floor(share));
    // From level 11 on the table asks for more than this, so there only the share or this limit
    // counts.
    gold = std::min(gold, Most);
    // With 40 gold the share is 0.8, which is rounded down to 0, and the poor player loses
    // nothing.
    if (gold >= 1) player->RemoveResource(::ResourceType::Gold, gold, "Death Penalty", "Player Death");
}

}
