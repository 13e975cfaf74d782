/*
 * Ties the names that dialogue scripts write to C++ functions. At startup the engine is handed
 * RegisterActions, which then fills the DialogueActions it is given in four steps: questions that
 * return a value, words that depend on the player's gender, commands aimed at one character, and
 * the other commands. Most names lead to methods of YarnBridge; the words go through one small
 * generated function each, the character commands through lambdas.
 */
#include "game/dialogue/ActionRegistration.h"

#include "engine/animate/Animator.h"
#include "engine/dialogue/DialogueActions.h"
#include "engine/object/Startup.h"
#include "game/core/Analytics.h"
#include "game/dialogue/YarnBridge.h"
#include "game/world/characters/NPC.h"

namespace {

using Character::NPC;
using Who = Engine::Ref<Character::Character>;

// A word that depends on the player. The two keys are entries of table "Dialogue".
struct GenderedWord {
    // Function is the name in the script. Male and Female are keys, not the text shown, so a key
    // can carry a hint, such as the bracket in her(his).
    const char *Function, *Male, *Female;
};
// His and him have the separate keys her(his) and her(him), because English has one word where
// another language may need two. Names such as gendered_boy_girl and gendered_Boy_Girl differ in
// case only, so case counts. A key may appear in several rows, as man does. A new row needs no
// other change, for the size of the array drives the registration.
constexpr GenderedWord words[] = {
    {"gendered_brother_sister", "brother", "sister"},
    {"gendered_Brother_Sister", "Brother", "Sister"},
    {"gendered_king_queen", "king", "queen"},
    {"gendered_King_Queen", "King", "Queen"},
    {"gendered_kingdom_queendom", "kingdom", "queendom"},
    {"gendered_lad_lass", "lad", "lass"},
    {"gendered_Lad_Lass", "Lad", "Lass"},
    {"gendered_boy_girl", "boy", "girl"},
    {"gendered_Boy_Girl", "Boy", "Girl"},
    {"gendered_he_she", "he", "she"},
    {"gendered_He_She", "He", "She"},
    {"gendered_hes_shes", "he's", "she's"},
    {"gendered_his_her", "his", "her(his)"},
    {"gendered_him_her", "him", "her(him)"},
    {"gendered_handsome_pretty", "handsome", "pretty"},
    {"gendered_man_lady", "man", "lady"},
    {"gendered_man_girl", "man", "girl"},
    {"gendered_man_woman", "man", "woman"},
    {"gendered_dude_dudette", "dude", "dudette"},
    {"gendered_Dude_Dudette", "Dude", "Dudette"},
    {"gendered_son_daughter", "son", "daughter"},
    {"gendered_sonny_sunny", "sonny", "sunny"},
    {"gendered_SIR_MADAME", "SIR", "MADAME"},
    {"gendered_mullo_muli", "mullo", "Muli"},
    {"gendered_Mullo_Muli", "Mullo", "Muli"},
    {"gendered_buddy_nelly", "buddy", "nelly"},
    {"gendered_Abu_Umm", "Abu", "Umm"},
};
// The registered function takes no arguments, so the row has to be part of the function itself:
// SayWord<0> asks for brother or sister, SayWord<2> for king or queen. The choice is made at each
// call, not at registration, so it follows the player of that moment.
template <std::size_t Index>
std::string SayWord() {
    return YarnBridge::Gendered(words[Index].Male, words[Index].Female);
}
// The fold over the comma runs one AddFunction per index, from left to right. Name and function
// take the same index, so they cannot drift apart: index 0 pairs gendered_brother_sister with
// SayWord<0>.
template <std::size_t... Indices>
void AddWords(Engine::DialogueActions& target, std::index_sequence<Indices...>) {
    (target.AddFunction(words[Indices].Function, &SayWord<Indices>), ...);
}

// The strings are what scripts contain, and the C++ compiler cannot check them there: a method can
// be renamed freely, but a changed string breaks each script that uses the old one.
void AddFunctions(Engine::DialogueActions& target) {
    target.AddFunction("has_visited_node", &YarnBridge::HasVisitedNode);
    target.AddFunction("is_quest_unassigned", &YarnBridge::IsQuestUnassigned);
    target.AddFunction("is_quest_active", &YarnBridge::IsQuestActive);
    target.AddFunction("is_quest_completed", &YarnBridge::IsQuestCompleted);
    target.AddFunction("is_quest_part_unassigned", &YarnBridge::IsQuestPartUnassigned);
    target.AddFunction("is_quest_part_active", &YarnBridge::IsQuestPartActive);
    target.AddFunction("is_quest_part_completed", &YarnBridge::IsQuestPartCompleted);
    target.AddFunction("get_quest_completed_solution", &YarnBridge::GetQuestCompletedSolution);
    target.AddFunction("are_all_quests_with_tag_completed", &YarnBridge::AreAllQuestsWithTagCompleted);
    target.AddFunction("get_character_stat", &YarnBridge::GetCharacterStat);
    target.AddFunction("get_player_gender", &YarnBridge::GetPlayerGender);
    target.AddFunction("get_player_lineage", &YarnBridge::GetPlayerLineage);
    target.AddFunction("get_player_gold", &YarnBridge::GetPlayerGold);
    target.AddFunction("can_afford", &YarnBridge::CanAfford);
    target.AddFunction("get_player_bloodstones", &YarnBridge::GetPlayerBloodstones);
    target.AddFunction("get_player_essence", &YarnBridge::GetPlayerEssence);
    target.AddFunction("get_playtime", &YarnBridge::GetPlaytime);
    target.AddFunction("has_item", &YarnBridge::HasItem);
    target.AddFunction("has_equipped_item", &YarnBridge::HasEquippedItem);
    target.AddFunction("has_any_weapon_equipped", &YarnBridge::HasAnyWeaponEquipped);
    target.AddFunction("has_weapons_equipped_in_both_hands", &YarnBridge::HasWeaponsEquippedInBothHands);
    target.AddFunction("get_item_name", &YarnBridge::GetItemName);
    target.AddFunction("get_localized_damage_type", &YarnBridge::GetLocalizedDamageType);
    target.AddFunction("get_localized_weapon_effect", &YarnBridge::GetLocalizedWeaponEffect);
    target.AddFunction("defeated_enemies", &YarnBridge::DefeatedEnemies);
    target.AddFunction("defeated_quest_part_enemies", &YarnBridge::DefeatedQuestPartEnemies);
    target.AddFunction("is_following_player", &YarnBridge::IsFollowingPlayer);
    target.AddFunction("get_unlocked_shrines_count", &YarnBridge::GetUnlockedShrinesCount);
    target.AddFunction("get_spent_skill_points_count", &YarnBridge::GetSpentSkillPointsCount);
    target.AddFunction("get_times_entered_dungeon", &YarnBridge::GetTimesEnteredDungeon);
    target.AddFunction("get_times_killed_reincarnate_enemy", &YarnBridge::GetTimesKilledReincarnateEnemy);
    target.AddFunction("may_play_ad_today", &YarnBridge::MayPlayAdToday);
    target.AddFunction("get_platform", &YarnBridge::GetPlatform);
}

// The first word names the scene object that carries the character.
void AddCharacterCommands(Engine::DialogueActions& target) {
    // The plus turns the lambda into a plain function pointer, which works only without captures.
    // For set_animator_bool Guard IsTalking true, who is the character on Guard, parameter is
    // IsTalking and value is true. The lambdas here use who unchecked, so they count on a
    // character having been found.
    target.AddCommand("set_animator_bool", +[](Who who, std::string parameter, bool value) { who->SetAnimatorBool(parameter, value); });
    target.AddCommand("set_animator_trigger", +[](Who who, std::string parameter) { who->SetAnimatorTrigger(parameter); });
    target.AddCommand("play_animation", +[](Who who, std::string state) { who->PlayAnimation(state); });
    target.AddCommand("set_character_health", +[](Who who, int health) { who->SetHealth(health); });
    target.AddCommand("reset_look_direction", +[](Who who) { who->ResetLookDirection(); });
    target.AddCommand("set_look_direction", +[](Who who, std::string direction) { who->SetLookDirection(direction); });
    // The target may be a scene object without a character, hence the wider type.
    target.AddCommand("look_at_target", +[](Who who, Engine::Ref<Engine::Object> at) { who->SetLookDirectionByTargetObject(at); });
    // Asks for an NPC, not just a character: CustomLineView checks an NPC's _shouldTurnToPlayer
    // before it turns the speaker to the player.
    target.AddCommand("set_should_turn_to_player", +[](Engine::Ref<NPC> who, bool turns) { who->SetShouldTurnToPlayer(turns); });
}

// Taking the address of a method loses its C++ default arguments, so values for words that a
// script may leave out stand in braces behind it. They belong to the last parameters, in order,
// and must be kept in step with them when a signature changes.
void AddCommands(Engine::DialogueActions& target) {
    target.AddCommand("set_character_stat", &YarnBridge::SetCharacterStat);
    target.AddCommand("add_gold", &YarnBridge::AddGold);
    target.AddCommand("remove_gold", &YarnBridge::RemoveGold);
    target.AddCommand("add_bloodstones", &YarnBridge::AddBloodstones);
    target.AddCommand("remove_bloodstones", &YarnBridge::RemoveBloodstones);
    target.AddCommand("add_essence", &YarnBridge::AddEssence);
    target.AddCommand("remove_essence", &YarnBridge::RemoveEssence);
    target.AddCommand("add_xp", &YarnBridge::AddXP);
    target.AddCommand("add_item", &YarnBridge::AddItem);
    // Four zeros fill the last four parameters, so a script can stop early and still call the full
    // method.
    target.AddCommand("add_items", &YarnBridge::AddItems, {0, 0, 0, 0});
    target.AddCommand("remove_item", &YarnBridge::RemoveItem);
    target.AddCommand("start_quest", &YarnBridge::StartQuest);
    target.AddCommand("progress_quest", &YarnBridge::ProgressQuest, {"NotAnEnding"});
    target.AddCommand("progress_quest_to_id", &YarnBridge::ProgressQuestToId);
    target.AddCommand("complete_quest", &YarnBridge::CompleteQuest, {"NotAnEnding"});
    target.AddCommand("abandon_quests", &YarnBridge::AbandonQuests);
    target.AddCommand("restock_shop", &YarnBridge::RestockShop);
    target.AddCommand("restock_all_shops", &YarnBridge::RestockAllShops);
    target.AddCommand("send_start_funnel_event", &YarnBridge::SendStartFunnelEvent);
    // Leads straight to Analytics, past YarnBridge. The script's name leaves out the number in the
    // method's name, as the two need not match.
    target.AddCommand("rate_game_event_reply", &Util::Analytics::RateGameEvent1Reply);
    target.AddCommand("evaluate_achievement", &YarnBridge::EvaluateAchievement);
    target.AddCommand("add_battle_behaviour", &YarnBridge::AddBattleBehaviour);
    target.AddCommand("fight_last_npc", &YarnBridge::FightLastNpc);
    target.AddCommand("fight_npcs", &YarnBridge::FightNpcs);

    target.AddCommand("trigger_event", &YarnBridge::TriggerEvent);
    target.AddCommand("start_cutscene", &YarnBridge::StartCutscene);
    // The four camera moves share these defaults, so a script that gives none gets the same 2 and
    // InOutQuad, an easing that starts and ends slowly, from each. To name another easing, a
    // script must write the number as well.
    target.AddCommand("move_cinematic_camera_to_object", &YarnBridge::MoveCinematicCameraToObject, {2, "InOutQuad"});
    target.AddCommand("move_cinematic_camera_to_object_with_zoom", &YarnBridge::MoveCinematicCameraToObjectWithOrtho, {2, "InOutQuad"});
    target.AddCommand("move_cinematic_camera_back", &YarnBridge::MoveCinematicCameraBackToDefault, {2, "InOutQuad"});
    target.AddCommand("move_cinematic_camera_to_main_camera", &YarnBridge::MoveCinematicCameraToMainCamera, {2, "InOutQuad"});
    target.AddCommand("center_camera", &YarnBridge::CenterCamera);
    target.AddCommand("stop_center_camera", &YarnBridge::StopCenterCamera);
    target.AddCommand("npc_face_player", &YarnBridge::SetNpcFacePlayer);
    target.AddCommand("player_face_npc", &YarnBridge::SetPlayerFaceNpc);
    target.AddCommand("use_talk_animation_for_speaker", &YarnBridge::UseTalkAnimationForSpeaker);
    target.AddCommand("look_at_closest_shrine", &YarnBridge::LookAtClosestShrine);
    target.AddCommand("set_is_resting_at_shrine", &YarnBridge::SetIsRestingAtShrine);
    target.AddCommand("wait_frames", &YarnBridge::WaitFrames);
    target.AddCommand("move_object_to", &YarnBridge::MoveObjectTo);
    target.AddCommand("teleport_to", &YarnBridge::TeleportTo, {false, "None"});
    target.AddCommand("start_following_player", &YarnBridge::StartFollowingPlayer);
    target.AddCommand("stop_following_player", &YarnBridge::StopFollowingPlayer);
    target.AddCommand("spawn_ambush_visual", &YarnBridge::SpawnAmbushVisual, {1});
    target.AddCommand("reset_enemies_over_time", &YarnBridge::ResetEnemiesOverTime, {2, true});
    target.AddCommand("fast_travel", &YarnBridge::FastTravel);
    target.AddCommand("fade_out", &YarnBridge::FadeOut, {0.5f});
    target.AddCommand("fade_in", &YarnBridge::FadeIn, {0.5f});

    target.AddCommand("open_shop", &YarnBridge::OpenShop);
    // With no extra words the popup gets Game/Confirm, Game/Cancel and Green. A script that writes
    // only the first of the three still gets Game/Cancel and Green.
    target.AddCommand("confirmation_popup", &YarnBridge::ConfirmationPopup, {"Game/Confirm", "Game/Cancel", "Green"});
    target.AddCommand("multi_option_popup", &YarnBridge::MultiOptionPopup);
    target.AddCommand("open_chat", &YarnBridge::OpenChat);
    target.AddCommand("open_pvp", &YarnBridge::OpenPvp);
    target.AddCommand("open_storage", &YarnBridge::OpenStorage);
    target.AddCommand("open_iap_specials", &YarnBridge::OpenIapSpecials);
    target.AddCommand("open_dungeon_permanent_upgrades", &YarnBridge::OpenDungeonPermanentUpgrades);
    target.AddCommand("perform_dungeon_loot_roll", &YarnBridge::PerformDungeonLootRoll);
    target.AddCommand("open_height_change_popup", &YarnBridge::OpenHeightChangePopup);
    target.AddCommand("enter_dungeon", &YarnBridge::EnterDungeon);
    target.AddCommand("show_ad", &YarnBridge::ShowAd);
    target.AddCommand("open_reincarnate_enemy_leaderboard", &YarnBridge::OpenReincarnateEnemyLeaderboard);
    target.AddCommand("open_farseer_barrel", &YarnBridge::OpenFarseerBarrel);
    target.AddCommand("request_review_flow", &YarnBridge::RequestReviewFlow);
    target.AddCommand("launch_review_flow", &YarnBridge::LaunchReviewFlow);
    target.AddCommand("play_sound", &YarnBridge::PlaySound, {""});
    target.AddCommand("play_music", &YarnBridge::PlayMusic);
    target.AddCommand("stop_music", &YarnBridge::StopMusic);
}

}

// Works on the given target alone and keeps nothing, so it can fill more than one. The groups do
// not read each other's entries.
void ActionRegistration::RegisterActions(Engine::DialogueActions& target) {
    AddFunctions(target);
    AddWords(target, std::make_index_sequence<std::size(words)>());
    AddCharacterCommands(target);
    AddCommands(target);
}

// Hands over the address only; the target comes with the call of RegisterActions.
void ActionRegistration::AddRegisterFunction() { Engine::DialogueActions::AddRegistration(&RegisterActions); }
// The object is not used by name: its construction enters the function for the Resets wave. Being
// static keeps the name reset private to this file.
static const Engine::Startup reset(Engine::StartupWave::Resets, &ActionRegistration::AddRegisterFunction);
