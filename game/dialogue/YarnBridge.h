#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <string>
#include <vector>

namespace CameraStuff {
struct CameraTargetData;
}
namespace Character {
class Character;
class NPC;
}
namespace Engine {
class Object;
}

// What the dialogue scripts can ask of the game and do in it. ActionRegistration gives each its name; a command that gives back a
// routine holds the talk. Kinds, characters and things come as texts; a word that names nothing does nothing.
class YarnBridge {
public:
    // Where the camera was before the first cinematic move of a talk.
    static std::optional<CameraStuff::CameraTargetData> RecordedCinematicCameraDataBeforeMove;
    static void Init();

    // "PlayerCharacter" is the player; others go by their own name, else by that of their object.
    static Engine::Ref<Character::Character> GetCharacterFromName(const std::string& name);
    static Engine::Ref<Character::NPC> GetNpcFromName(const std::string& name);
    // The entry of table "Dialogue" that suits the player. Raises an error for neither man nor woman.
    static std::string Gendered(const std::string& maleKey, const std::string& femaleKey);

    // --- questions (YarnFunctions.cpp) ---

    static bool HasVisitedNode(std::string node);
    static float GetCharacterStat(std::string character, std::string stat);
    static std::string GetPlayerGender();
    static std::string GetPlayerLineage();
    static int GetPlayerGold();
    static bool CanAfford(int cost);
    static int GetPlayerBloodstones();
    static int GetPlayerEssence();
    static float GetPlaytime();
    static bool HasItem(int itemId);
    static bool HasEquippedItem(int itemId);
    static bool HasAnyWeaponEquipped();
    static bool HasWeaponsEquippedInBothHands();
    static std::string GetItemName(int itemId);
    static std::string GetLocalizedDamageType(std::string damageType);
    static std::string GetLocalizedWeaponEffect(std::string weaponEffect);
    static int DefeatedEnemies(std::string enemy);
    static int DefeatedQuestPartEnemies(int questId, std::string enemy);
    static bool IsFollowingPlayer(std::string npc);
    static int GetUnlockedShrinesCount();
    static int GetTimesEnteredDungeon();
    static bool MayPlayAdToday();
    static std::string GetPlatform() { return "Mobile"; }

    // --- progress and economy (YarnCommands.cpp) ---

    static void SetCharacterStat(std::string character, std::string stat, float value);
    static void AddGold(int amount);
    static void RemoveGold(int amount);
    static void AddBloodstones(int amount);
    static void RemoveBloodstones(int amount);
    static void AddEssence(int amount);
    static void RemoveEssence(int amount);
    static void AddXP(int amount);
    // With a notice of what the player got; ids of 0 are nothing.
    static void AddItem(int itemId);
    static void AddItems(int itemId1, int itemId2, int itemId3, int itemId4, int itemId5);
    static void RemoveItem(int itemId);
    // The merchant offers his full stock again; all of them do.
    static void RestockShop(std::string shop);
    static void RestockAllShops();
    static void SendStartFunnelEvent(std::string event);

    // --- the world ---

    static void TriggerEvent(std::string event);
    // Holds while any cutscene runs.
    static Engine::Routine StartCutscene(std::string event);
    // Each holds until the camera is there. Back is where it was before the first of these moves.
    static Engine::Routine MoveCinematicCameraToObject(std::optional<Engine::Ref<Engine::Object>> target, float duration, std::string ease);
    static Engine::Routine MoveCinematicCameraToObjectWithOrtho(
        std::optional<Engine::Ref<Engine::Object>> target, float orthographicSize, float duration, std::string ease);
    static Engine::Routine MoveCinematicCameraBackToDefault(float duration, std::string ease);
    static Engine::Routine MoveCinematicCameraToMainCamera(float duration, std::string ease);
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
    static Engine::Routine TeleportTo(Engine::Ref<Engine::Object> target, bool cameraFollowsPlayer, std::string lookDirection);
    static void StartFollowingPlayer(std::string npc);
    static void StopFollowingPlayer(std::string npc);
    static Engine::Routine FadeOut(float duration);
    static Engine::Routine FadeIn(float duration);

    // --- shops, questions to the player, sounds, advertisements ---

    // Texts are full keys, "Game/Confirm"; the answer goes into the variable.
    static Engine::Routine ConfirmationPopup(
        std::string message, std::string variable, std::string confirm, std::string cancel, std::string style);
    // After the variable come titles and bodies in turn.
    static Engine::Routine MultiOptionPopup(
        std::string header, std::string message, std::string variable, std::vector<std::string> options);
    static void OpenChat();
    static void OpenReincarnateEnemyLeaderboard();
    // A merchant's counter, by the name of his stock.
    static void OpenShop(std::string shop);
    static void OpenFarseerBarrel();
    static void RequestReviewFlow();
    static Engine::Routine LaunchReviewFlow();
    static void PlaySound(std::string sound, std::optional<Engine::Ref<Engine::Object>> target);
    static void PlayMusic(std::string sound, int priority);
    static void StopMusic(std::string sound, int priority);
};
