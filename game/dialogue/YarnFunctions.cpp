// What dialogue scripts can ask. None of it changes anything.
#include "engine/object/Enum.h"
#include "game/character/CharacterStat.h"
#include "game/character/Gender.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/dialogue/YarnBridge.h"
#include "game/economy/AdManager.h"
#include "game/economy/AdPlacement.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestTag.h"
#include "game/util/CollectionExtensions.h"
#include "game/world/areas/ReincarnateEnemyManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPC.h"

using Character::CharacterStat, Character::NpcID, Character::Player;
using QuestSystem::QuestManager;

// Answers the questions of dialogue scripts by reading the player, the save and the quest, dungeon
// and advertisement code, and returns plain truth values, numbers and texts. A word, person or
// record that cannot be found gives a neutral answer such as false, 0 or an empty text, so a
// script cannot tell it from a real answer of that value. Save() and Player::Current() are used
// without a test, so a save must be loaded and a player must exist before a script asks.
static const SaveDataDTO& Save() { return *Core::SaveManager::Instance->SaveDataDTO; }

bool YarnBridge::HasVisitedNode(Engine::NodeName node) { return Core::SaveManager::Instance->HasVisitedNode(node); }

// --- quests ---

bool YarnBridge::IsQuestUnassigned(QuestId questId) { return !IsQuestActive(questId) && !IsQuestCompleted(questId); }
bool YarnBridge::IsQuestActive(QuestId questId) { return QuestManager::IsQuestActive(questId); }
bool YarnBridge::IsQuestCompleted(QuestId questId) { return QuestManager::IsQuestCompleted(questId); }
// Worked out from the two questions below: a part counts as unassigned when it is neither active
// nor completed.
bool YarnBridge::IsQuestPartUnassigned(QuestId questId, QuestPartId questPartId) {
    return !IsQuestPartActive(questId, questPartId) && !IsQuestPartCompleted(questId, questPartId);
}
bool YarnBridge::IsQuestPartActive(QuestId questId, QuestPartId questPartId) {
    return QuestManager::IsQuestPartActive(questId, questPartId);
}
bool YarnBridge::IsQuestPartCompleted(QuestId questId, QuestPartId questPartId) {
    return Services::Instance->QuestManager->IsQuestPartCompleted(questId, questPartId);
}
std::string YarnBridge::GetQuestCompletedSolution(QuestId questId) { return QuestManager::GetQuestCompletedSolution(questId); }
bool YarnBridge::AreAllQuestsWithTagCompleted(Word<QuestSystem::QuestTag> tag) {
    const auto parsed = Engine::ParseEnum<QuestSystem::QuestTag>(tag.Get(), true);
    // An unknown tag gives false. A misspelt word must not pass for a tag whose quests are all
    // done.
    return parsed && Services::Instance->QuestManager->AreAllQuestsWithTagCompleted(*parsed);
}

// --- the player and others ---

float YarnBridge::GetCharacterStat(Person name, Word<CharacterStat> stat) {
    const auto kind = Engine::ParseEnum<CharacterStat>(stat.Get(), true);
    const auto character = kind ? GetCharacterFromName(name) : nullptr;
    // Gives 0 for an unknown stat or person, the same cases in which SetCharacterStat does
    // nothing.
    return character ? character->GetCharacterStat(*kind) : 0;
}

// Gives the name of the enum member and no translated text. Scripts compare with that name, so
// renaming a member changes the answer they get. The same holds for the lineage below.
std::string YarnBridge::GetPlayerGender() { return Engine::EnumName(Player::Current()->Gender); }
std::string YarnBridge::GetPlayerLineage() { return Engine::EnumName(Save().lineage); }
int YarnBridge::GetPlayerGold() { return Player::Current()->PrimaryCurrency(); }
// Concerns gold only. Having exactly the cost is enough: 50 gold can pay 50, but not 51.
bool YarnBridge::CanAfford(int cost) { return GetPlayerGold() >= cost; }
int YarnBridge::GetPlayerBloodstones() { return Player::Current()->Bloodstones(); }
int YarnBridge::GetPlayerEssence() { return Player::Current()->Essence(); }
float YarnBridge::GetPlaytime() { return static_cast<float>(Save().playTime); }

bool YarnBridge::HasItem(ItemId itemId) { return Player::Current()->HasItemInInventory(itemId); }
bool YarnBridge::HasEquippedItem(ItemId itemId) { return Player::Current()->HasEquippedItem(itemId); }
bool YarnBridge::HasAnyWeaponEquipped() { return Player::Current()->HasAnyWeaponEquipped(); }
bool YarnBridge::HasWeaponsEquippedInBothHands() { return Player::Current()->HasWeaponsEquippedInBothHands(); }
std::string YarnBridge::GetItemName(ItemId itemId) {
    const auto item = FindItem(itemId);
    // An unknown id gives an empty text, so the line of the talk can still be shown.
    return item ? item->Name : "";
}

// "Blood Loss" names the member BloodLoss.
template <class Kind>
static std::string LocalizedName(const std::string& text, std::string (*getLocalizedName)(Kind)) {
    std::string name = text;
    // Enum members have no spaces, so they are taken out of a copy. The original text is still
    // needed below.
    std::erase(name, ' ');
    const auto kind = Engine::ParseEnum<Kind>(name, true);
    // Text that names no member comes back just as the script wrote it, spaces included, so the
    // player sees an untranslated word and not a gap.
    return kind ? getLocalizedName(*kind) : text;
}
std::string YarnBridge::GetLocalizedDamageType(std::string damageType) {
    return LocalizedName(damageType, &DamageTypeExtensions::GetLocalizedName);
}
std::string YarnBridge::GetLocalizedWeaponEffect(std::string weaponEffect) {
    return LocalizedName<HandHeldMechanicType>(weaponEffect, &HandHeldMechanicTypeExtensions::GetLocalizedName);
}

int YarnBridge::DefeatedEnemies(Enemy enemy) {
    const int* const count = Save().defeatedEnemies->Find(GameExtensions::ParseEnumFromString<NpcID>(enemy));
    // The table has an entry only for enemies that have been counted, so a missing one means 0.
    return count ? *count : 0;
}
int YarnBridge::DefeatedQuestPartEnemies(QuestId questId, Enemy enemy) {
    // Looks among the active quests only. For a quest that has not begun or is no longer active
    // the answer is 0, whatever was defeated before.
    const auto* const quest = Save().activeQuests->Find(questId);
    // This count belongs to the quest and is kept apart from the overall one that DefeatedEnemies
    // reads.
    const int* const count = quest ? quest->DefeatedEnemies->Find(GameExtensions::ParseEnumFromString<NpcID>(enemy)) : nullptr;
    return count ? *count : 0;
}
bool YarnBridge::IsFollowingPlayer(Person name) {
    const auto npc = GetNpcFromName(name);
    // Reads the flag that StartFollowingPlayer and StopFollowingPlayer set. Somebody who cannot be
    // found follows nobody.
    return npc && npc->IsFollowingPlayer;
}

int YarnBridge::GetUnlockedShrinesCount() { return static_cast<int>(Save().unlockedMaridMonuments->size()); }
int YarnBridge::GetSpentSkillPointsCount() { return Character::Player::Current()->GetSpentSkillPoints(); }
// The dungeon part of the save can be missing, which counts as never having entered.
int YarnBridge::GetTimesEnteredDungeon() { return Save().dungeonSaveData ? Save().dungeonSaveData->TimesEntered : 0; }
int YarnBridge::GetTimesKilledReincarnateEnemy() {
    const auto manager = World::ReincarnateEnemyManager::Instance;
    // Both the manager and its enemy can be missing, and either case counts as no kills.
    return manager && manager->Enemy() ? manager->Enemy()->TimesKilled : 0;
}
// Asks about the same placement that ShowAd uses, so a script can check here before it offers the
// advertisement.
bool YarnBridge::MayPlayAdToday() { return Ads::AdManager::MayPlayAdToday(Ads::AdPlacement::FarseerBarrel); }
