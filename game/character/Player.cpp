/*
 * Tells who the current player is and whether he is vampire or human, sets up his walking, writes
 * his state into a save, pays out redeemed codes and moves him behind a dark screen. SaveData
 * fills the DTO that it is handed, and does nothing until his own save has been read in full.
 * GrantRewards picks one branch by the kind of code and returns a text for the player; a move goes
 * through MoveOnMap to TeleportTo. TeleportTo only builds a timed sequence, so its effects come
 * after it has returned.
 */
#include "game/character/Player.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "engine/ui/Joystick.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/CharacterTables.h"
#include "game/character/LookDirection.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveContainers.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/economy/CraftingPanel.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/Redeem.h"
#include "game/util/IntExtensions.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/map/MapManager.h"

#include <algorithm>

REFLECT(Character::Player, Character::Character)
    FIELD(_defaultCharacterAppearance)
    FIELD(_pathingMarker)
    FIELD(_caveLantern)
    FIELD(_caveLanternParticles)
END

namespace Character {

using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;

Engine::Ref<Player> Player::Current() { return Services::Instance ? Services::Instance->CurrentPlayer : Engine::Ref<Player>(); }

::Character::CharacterArchetype Player::CharacterArchetype() const {
    // Human is the answer whenever the save can't tell: no manager, no loaded data, or no bool
    // under this key. The type is asked first, so a value of another type isn't read into the
    // flag.
    bool isVampire = false;
    const auto saves = ::Core::SaveManager::Instance;
    if (saves && saves->SaveDataDTO && saves->IsValueOfType<bool>("$playerIsVampire")) saves->TryGetValue("$playerIsVampire", isVampire);
    return isVampire ? ::Character::CharacterArchetype::Vampire : ::Character::CharacterArchetype::Human;
}

// --- how he walks ---

void Player::SetupStates() {
    using namespace ::Character::StateMachine;
    Character::SetupStates();
    const auto services = Services::Instance;
    // Without the UI there is no joystick to walk by, so the state is left out. The look-up keeps
    // a second call from adding a second walking state.
    if (!services || !services->UIManager() || StateMachine()->GetState<PlayerMovementState>(false)) return;
    const auto walk = Engine::MakeShared<PlayerMovementState>();
    walk->SetData(
        StateDataPool<PlayerMovementStateData>::Get()->SetData(services->UIManager()->Joystick, MovementSpeed::Jog, MovementSpeed::Sprint));
    StateMachine()->AddStateFirst(walk);
}

// The parts are added, not multiplied: in a safe area, with 0.1 from each of the two skills and
// 0.2 from the wings, he gets 1 + 0.1 + 0.1 + 0.2 = 1.4. Only a relic on his back counts as wings
// here, not gear in that slot.
float Player::GetMovementSpeedMultiplier() const {
    const OwnedItem wings = GetRelicInSlot(ItemSlotType::Back);
    using namespace ::Skills::Passives;
    const Engine::Ref<::Character::Character> self = const_cast<Player*>(this);
    return (IsInSafeArea ? 1 : ::Character::StateMachine::PlayerMovementState::UnsafeAreaSpeedMultiplier) +
        PassiveBonus(self, ::Skills::SkillID::Traveler) + PassiveBonus(self, ::Skills::SkillID::Wanderer) +
        (wings ? wings->GetExtraMovementSpeed() : 0);
}

// A request for a static body is dropped and he keeps the kind he has; other kinds pass through to
// the base class.
void Player::SetRigidbodyType(Engine::BodyKind type) {
    if (type != Engine::BodyKind::Static) Character::SetRigidbodyType(type);
}

// --- what belongs to him, in the save and out of it ---

void Player::SaveData(Engine::Shared<SaveDataDTO> save) {
    // A save taken before the restore has finished would replace his real progress with the
    // defaults of these fields.
    if (!_isRestored) return;
    save->lineage = Lineage;
    save->playerPosition = Owner().Position();
    // The lists and maps are copied, so what he discovers or learns afterwards doesn't change a
    // save that is already filled.
    save->discoveredAreas = Engine::MakeShared<std::vector<::World::AreaID>>(DiscoveredAreas);
    save->playerLevelUpImprovements = NewSaveMap<CharacterLevelUpImprovement, int>();
    for (const auto& [improvement, count] : LevelUpImprovements) (*save->playerLevelUpImprovements)[improvement] = count;
    save->skills = Engine::MakeShared<Engine::OrderedMap<::Skills::SkillID, int>>(Skills);
    save->extraSkillPoints = ExtraSkillPoints;
    save->playerHealth = Health();
    save->playerFocus = Focus();
    save->playerPrimaryCurrency = PrimaryCurrency();
    save->playerPremiumCurrency = PremiumCurrency();
    save->playerBloodStones = Bloodstones();
    save->playerEssence = Essence();
    save->playerTotalShardsSpent = TotalShardsSpent;
    save->playerTotalBloodstonesSpent = TotalBloodstonesSpent;
    save->playerTotalEssenceSpent = TotalEssenceSpent;
    save->playerTotalXP = XP();
    save->playerLevel = Level();
    save->belltowerBuff = BelltowerBuff;
    save->discoveredBelltowerBuffs = Engine::MakeShared<std::vector<::World::BelltowerBuff>>(DiscoveredBelltowerBuffs);
    save->playerHideHelmet = _hideHelmet;
    // Until the figure has its look, or when there is no figure, the appearance in the DTO stays
    // as it was. The arguments leave worn gear out and ask for a deep copy.
    if (_hasLook && HumanoidPuppetController()) save->characterAppearanceData = GetCharacterAppearanceData(false, true, false);
    SaveBelongings(*save);
}

// --- rewards ---

std::string Player::GrantCurrency(ResourceType type, const char* currency, int amount) {
    AddResource(type, amount, "Redeem Code");
    return LocalizationHelper::GetLocalizedString(std::string("Redeem/") + currency, amount);
}

std::string Player::MoveOnMap(int x, int y) {
    const auto map = ::Map::MapManager::Instance;
    const Engine::Vector2 wanted(static_cast<float>(x), static_cast<float>(y));
    // Both borders belong to the map: with a lowest corner of 0, 0 and a highest of 10, 10, the
    // point 10, 0 is allowed and 11, 0 is not.
    const auto isWithin = [&](Engine::Vector2 lowest, Engine::Vector2 highest) {
        return wanted.X >= lowest.X && wanted.X <= highest.X && wanted.Y >= lowest.Y && wanted.Y <= highest.Y;
    };
    if (!map || !isWithin(map->MinCoordinates(), map->MaxCoordinates()))
        return LocalizationHelper::GetLocalizedString("Redeem/WorldMoveInvalid");
    // The point goes from map coordinates to the map's own world and from there to the game world.
    // The sequence isn't awaited, so the answer is given before he arrives.
    TeleportTo(map->MapWorldToWorldPosition(Engine::Vector3(map->MapCoordinatesToMapWorld(wanted))), true, LookDirection::None);
    return LocalizationHelper::GetLocalizedString("Redeem/WorldMove", x, y);
}

std::string Player::GrantRewards(const Redeem& redeem) {
    const int amount = redeem.GetData1AsInt();
    const auto save = ::Core::SaveManager::Instance->SaveDataDTO;
    switch (redeem.redeem) {
        case RedeemType::GOLD: return GrantCurrency(ResourceType::Gold, "Gold", amount);
        case RedeemType::SHARDS: return GrantCurrency(ResourceType::Shards, "Shards", amount);
        case RedeemType::BLOODSTONES: return GrantCurrency(ResourceType::BloodStone, "Bloodstones", amount);
        case RedeemType::ESSENCE: return GrantCurrency(ResourceType::Essence, "Essence", amount);
        case RedeemType::LEVEL:
            // The code gives levels, not experience: at level 10 an amount of 2 sets the total to
            // what level 12 needs. What he had gathered beyond level 10 isn't added on top.
            SetXP(Experience::GetCumulativeXpForLevel(AddWithinLimits(Level(), amount)));
            return LocalizationHelper::GetLocalizedString("Redeem/Level", amount);
        case RedeemType::ITEM: {
            const auto item = AddItemToInventory(amount, ItemSlotType::None);
            return item ? item->Name() : LocalizationHelper::GetLocalizedString("Redeem/ItemFailed");
        }
        case RedeemType::LOGTOCRASHLYTICS: return LocalizationHelper::GetLocalizedString("Redeem/LogToCrashlytics");
        case RedeemType::RELINK: {
            const std::string guid = redeem.GetData1AsString(), owner = redeem.GetData2AsString();
            if (guid.empty() || owner.empty()) return LocalizationHelper::GetLocalizedString("Redeem/RelinkMissingData");
            if (!save) return LocalizationHelper::GetLocalizedString("Redeem/RelinkError");
            if (guid != save->guid) return LocalizationHelper::GetLocalizedString("Redeem/RelinkWrongCharacter");
            save->createdBy = owner;
            return LocalizationHelper::GetLocalizedString("Redeem/RelinkSuccess");
        }
        case RedeemType::BRUTALSTREAK:
            if (const auto hunts = ::World::BrutalManager::Instance) hunts->ForceSetDailyBrutalStreak(amount);
            return LocalizationHelper::GetLocalizedString("Redeem/BrutalStreak", amount);
        case RedeemType::WORLDMOVE: return MoveOnMap(amount, redeem.GetData2AsInt());
        default: return LocalizationHelper::GetLocalizedString("Redeem/Unknown");
    }
}

void Player::SetIsRestingAtShrine(bool isResting) {
    // Set before the HUD and the listeners are told, since they can ask IsRestingAtShrine at once.
    _isRestingAtShrine = isResting;
    if (const auto interface = ::UIManager::Current()) {
        interface->UpdateHUDVisibility();
        // He looks after his bottles while he rests.
        const auto drawer = interface->HUD ? interface->HUD->CraftingPanel() : nullptr;
        if (drawer && ::UI::Crafting::CraftingPanel::IsCraftingUnlocked()) {
            if (isResting) drawer->Open();
            else drawer->Close();
        }
    }
    ::Core::Signals::Signals::Get<::Core::Signals::OnPlayerRestingAtShrine>().Dispatch();
}

// The screen is dark after 0.5 seconds, he is moved after 1.2, and it grows light from 2.2 to 2.7.
// The callbacks run at those moments, not when this is called, so he jumps only while nothing can
// be seen.
Engine::Sequence Player::TeleportTo(Engine::Vector3 position, bool makeCameraFollowPlayer, LookDirection lookDirection) {
    const auto interface = Services::Instance->UIManager();
    Engine::Sequence sequence;
    sequence.Append(interface->FadeOut(0.5f));
    sequence.AppendCallback(
        {this, [this, makeCameraFollowPlayer] {
             // A walk towards a tapped point would go on after the jump, so it is stopped first;
             // in other states there is no such walk to stop.
             if (const auto walk = Engine::SharedCast<::Character::StateMachine::PlayerMovementState>(StateMachine()->CurrentState()))
                 walk->StopMoveWithPathing();
             const auto camera = ::CameraStuff::CameraController::Instance;
             if (!camera) return;
             camera->SetDamping(0);  // it arrives with him
             if (makeCameraFollowPlayer) camera->SetFollow(GetLookAtTransform());
         }});
    sequence.AppendInterval(0.7f);
    sequence.AppendCallback({this, [this, position, lookDirection] {
                                 Owner().SetPosition({position.X, position.Y, 0});
                                 if (lookDirection != LookDirection::None) SetLookDirection(lookDirection);
                             }});
    sequence.AppendInterval(1);
    sequence.Append(interface->FadeIn(0.5f));
    // Comes last, so the camera doesn't lag while the picture is coming back. It is looked up
    // again because it may have gone in the meantime.
    sequence.AppendCallback([] {
        if (const auto camera = ::CameraStuff::CameraController::Instance) camera->ResetDamping();
    });
    return sequence;
}

}
