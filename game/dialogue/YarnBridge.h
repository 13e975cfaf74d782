#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"
#include "game/core/Analytics.h"
#include "game/core/ContentKinds.h"

#include <optional>
#include <string>
#include <vector>

namespace Achievements {
enum class Achievement;
}
namespace Battles::Behaviours {
enum class BattleBehaviourType;
}
namespace CameraStuff {
struct CameraTargetData;
}
namespace Character {
class Character;
class NPC;
enum class CharacterStat;
enum class LookDirection;
enum class NpcID;
}
namespace Engine {
class Object;
enum class Ease;
}
namespace QuestSystem {
enum class QuestTag;
}
namespace UI {
enum class ConfirmButtonStyle;
}

class Item;

// What the dialogue scripts can ask of the game and do in it. ActionRegistration gives each its name; a command that gives back a
// routine holds the talk. Kinds, characters and things come as texts; a word that names nothing does nothing.
class YarnBridge {
public:
    // What writers put here is checked by its kind.
    using Ease = Content::Word<Engine::Ease>;
    using Enemy = Content::Word<Character::NpcID>;
    using Event = Content::Event;
    using ItemId = Content::ItemId;
    using Person = Content::Person;
    using QuestEnding = Content::QuestEnding;
    using QuestId = Content::QuestId;
    using QuestPartId = Content::QuestPartId;
    using Shop = Content::Shop;
    using Sound = Content::Sound;
    using TextKey = Content::TextKey;
    template <class T>
    using Word = Content::Word<T>;

    // Where the camera was before the first cinematic move of a talk.
    static std::optional<CameraStuff::CameraTargetData> RecordedCinematicCameraDataBeforeMove;
    static void Init();

    // "PlayerCharacter" is the player; others go by their own name, else by that of their object.
    static Engine::Ref<Character::Character> GetCharacterFromName(const std::string& name);
    static Engine::Ref<Character::NPC> GetNpcFromName(const std::string& name);
    // An unknown one is reported, and the talk goes on without it.
    static Engine::Shared<const Item> FindItem(int itemId);
    // The entry of table "Dialogue" that suits the player. Raises an error for neither man nor woman.
    static std::string Gendered(const std::string& maleKey, const std::string& femaleKey);

    // --- questions (YarnFunctions.cpp) ---

    static bool HasVisitedNode(Engine::NodeName node);
    static bool IsQuestUnassigned(QuestId questId);
    static bool IsQuestActive(QuestId questId);
    static bool IsQuestCompleted(QuestId questId);
    static bool IsQuestPartUnassigned(QuestId questId, QuestPartId questPartId);
    static bool IsQuestPartActive(QuestId questId, QuestPartId questPartId);
    static bool IsQuestPartCompleted(QuestId questId, QuestPartId questPartId);
    static std::string GetQuestCompletedSolution(QuestId questId);  // the quality's name
    static bool AreAllQuestsWithTagCompleted(Word<QuestSystem::QuestTag> tag);
    static float GetCharacterStat(Person character, Word<Character::CharacterStat> stat);
    static std::string GetPlayerGender();
    static std::string GetPlayerLineage();
    static int GetPlayerGold();
    static bool CanAfford(int cost);
    static int GetPlayerBloodstones();
    static int GetPlayerEssence();
    static float GetPlaytime();
    static bool HasItem(ItemId itemId);
    static bool HasEquippedItem(ItemId itemId);
    static bool HasAnyWeaponEquipped();
    static bool HasWeaponsEquippedInBothHands();
    static std::string GetItemName(ItemId itemId);
    static std::string GetLocalizedDamageType(std::string damageType);
    static std::string GetLocalizedWeaponEffect(std::string weaponEffect);
    static int DefeatedEnemies(Enemy enemy);
    static int DefeatedQuestPartEnemies(QuestId questId, Enemy enemy);
    static bool IsFollowingPlayer(Person npc);
    static int GetUnlockedShrinesCount();
    static int GetSpentSkillPointsCount();
    static int GetTimesEnteredDungeon();
    static int GetTimesKilledReincarnateEnemy();
    static bool MayPlayAdToday();
    static std::string GetPlatform() { return "Mobile"; }

    // --- progress and economy (YarnCommands.cpp) ---

    static void SetCharacterStat(Person character, Word<Character::CharacterStat> stat, float value);
    static void AddGold(int amount);
    static void RemoveGold(int amount);
    static void AddBloodstones(int amount);
    static void RemoveBloodstones(int amount);
    static void AddEssence(int amount);
    static void RemoveEssence(int amount);
    static void AddXP(int amount);
    // With a notice of what the player got; ids of 0 are nothing.
    static void AddItem(ItemId itemId);
    static void AddItems(ItemId itemId1, ItemId itemId2, ItemId itemId3, ItemId itemId4, ItemId itemId5);
    static void RemoveItem(ItemId itemId);
    static void StartQuest(QuestId questId);
    // With an ending the last part completes the quest.
    static void ProgressQuest(QuestId questId, QuestEnding quality);
    static void ProgressQuestToId(QuestId questId, QuestPartId questPartId);
    static void CompleteQuest(QuestId questId, QuestEnding quality);
    static void AbandonQuests(std::vector<std::string> questIds);
    // The merchant offers his full stock again; all of them do.
    static void RestockShop(Shop shop);
    static void RestockAllShops();
    static void EvaluateAchievement(Word<Achievements::Achievement> achievement);
    static void SendStartFunnelEvent(Word<Util::Analytics::StartFunnelEvents> event);
    // A rule of the next fight.
    static void AddBattleBehaviour(Word<Battles::Behaviours::BattleBehaviourType> behaviour);
    // Whoever spoke last fights the player; or the first of these people, and the others wait their turn.
    static void FightLastNpc();
    static void FightNpcs(std::vector<Person> npcs);

    // --- the world ---

    static void TriggerEvent(Event event);
    // Holds while any cutscene runs.
    static Engine::Routine StartCutscene(Event event);
    // Each holds until the camera is there. Back is where it was before the first of these moves.
    static Engine::Routine MoveCinematicCameraToObject(std::optional<Engine::Ref<Engine::Object>> target, float duration, Ease ease);
    static Engine::Routine MoveCinematicCameraToObjectWithOrtho(
        std::optional<Engine::Ref<Engine::Object>> target, float orthographicSize, float duration, Ease ease);
    static Engine::Routine MoveCinematicCameraBackToDefault(float duration, Ease ease);
    static Engine::Routine MoveCinematicCameraToMainCamera(float duration, Ease ease);
    static void CenterCamera();
    static void StopCenterCamera();
    static void SetNpcFacePlayer(bool enabled);
    static void SetPlayerFaceNpc(bool enabled);
    static void UseTalkAnimationForSpeaker(bool enabled);
    // Nothing while he has found no shrine.
    static void LookAtClosestShrine();
    // The shrine where he rests is where he comes back to.
    static void SetIsRestingAtShrine(bool isResting);
    static Engine::Routine WaitFrames(int frames);
    static void MoveObjectTo(Engine::Ref<Engine::Object> object, Engine::Ref<Engine::Object> target);
    static Engine::Routine TeleportTo(
        Engine::Ref<Engine::Object> target, bool cameraFollowsPlayer, Word<Character::LookDirection> lookDirection);
    static void StartFollowingPlayer(Person npc);
    static void StopFollowingPlayer(Person npc);
    // The smoke out of which somebody steps, around him or at a place.
    static void SpawnAmbushVisual(Engine::Ref<Engine::Object> target, float scale);
    static Engine::Routine ResetEnemiesOverTime(float duration, bool waits);
    // Over when the map is closed.
    static Engine::Routine FastTravel();
    static Engine::Routine FadeOut(float duration);
    static Engine::Routine FadeIn(float duration);

    // --- shops, questions to the player, sounds, advertisements ---

    // Texts are full keys, "Game/Confirm"; the answer goes into the variable.
    static Engine::Routine ConfirmationPopup(
        TextKey message, Engine::BoolVariableName variable, TextKey confirm, TextKey cancel, Word<UI::ConfirmButtonStyle> style);
    // After the variable come titles and bodies in turn.
    static Engine::Routine MultiOptionPopup(
        TextKey header, TextKey message, Engine::NumberVariableName variable, std::vector<TextKey> options);
    static void OpenChat();
    static void OpenPvp();
    static void OpenStorage();
    static void OpenIapSpecials();
    static void OpenDungeonPermanentUpgrades();
    static void PerformDungeonLootRoll();
    static void EnterDungeon();
    static void OpenReincarnateEnemyLeaderboard();
    // A merchant's counter, by the name of his stock.
    static void OpenShop(Shop shop);
    // For ten shards he may be taller, or shorter.
    static void OpenHeightChangePopup();
    // Who watches it to the end may open the barrel.
    static Engine::Routine ShowAd();
    static void OpenFarseerBarrel();
    static void RequestReviewFlow();
    static Engine::Routine LaunchReviewFlow();
    static void PlaySound(Sound sound, std::optional<Engine::Ref<Engine::Object>> target);
    static void PlayMusic(Sound sound, int priority);
    static void StopMusic(Sound sound, int priority);
};
