/*
 * Looks up characters, items and gendered texts for the dialogue scripts, and holds the camera
 * record that the runner clears at the start and end of a talk. The lookups of characters and
 * items may come back empty, so callers have to check them.
 */
#include "game/dialogue/YarnBridge.h"

#include "engine/object/Error.h"
#include "engine/object/Startup.h"
#include "engine/object/Format.h"
#include "engine/text/Localization.h"
#include "game/character/Gender.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/presentation/CameraController.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"

std::optional<CameraStuff::CameraTargetData> YarnBridge::RecordedCinematicCameraDataBeforeMove;

void YarnBridge::Init() { RecordedCinematicCameraDataBeforeMove.reset(); }
// Static data outlives a single talk or world, so it is also cleared in the startup wave for
// resets.
static const Engine::Startup reset(Engine::StartupWave::Resets, &YarnBridge::Init);

Engine::Ref<Character::Character> YarnBridge::GetCharacterFromName(const std::string& name) {
    if (name == "PlayerCharacter") return Character::Player::Current();
    return GetNpcFromName(name);
}

Engine::Ref<Character::NPC> YarnBridge::GetNpcFromName(const std::string& name) {
    const auto people = Character::NPCManager::Instance;
    // Of several characters with the name, the one closest to the player is taken.
    return people ? people->FindClosestEnabledNPC(name, Character::Player::Current()->Owner().Position(), true)
                  : Engine::Ref<Character::NPC>();
}

Engine::Shared<const Item> YarnBridge::FindItem(int itemId) {
    const auto item = Services::Instance->ItemRepository()->GetItem(itemId);
    // After the report the empty item still goes back to the caller.
    if (!item) Util::Analytics::LogErrorToCrashlytics(Engine::Format("A talk names an unknown item: {0}", itemId));
    return item;
}

std::string YarnBridge::Gendered(const std::string& maleKey, const std::string& femaleKey) {
    using enum Character::Gender;
    const auto gender = Character::Player::Current()->Gender;
    // Checked first, since the choice below would take any value other than Male for female.
    if (gender != Male && gender != Female) throw Engine::OutOfRangeError("gender", static_cast<long long>(gender));
    return Engine::Localization::Get(Localization::LocalizationHelper::DialogueTable, gender == Male ? maleKey : femaleKey);
}
