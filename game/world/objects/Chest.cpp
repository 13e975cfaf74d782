/*
 * Lets the player open a chest once, hands out what is in it and remembers that it was opened.
 * OnCreated builds the offer to open it, enabling and disabling start and stop that offer, and
 * Open runs when it is taken. Open and LoadSaveData change _hasBeenOpened, and UpdateState turns
 * it into the picture and refreshes the offer. World chests are remembered in the save data,
 * dungeon chests in the OpenedChests of the current run.
 */
#include "game/world/objects/Chest.h"

#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/sound/Sound.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/Condition.h"
#include "game/world/scripting/CustomAction.h"
#include "game/world/scripting/OfferedAction.h"

REFLECT_ENUM(World::ChestType, None, DungeonCustom, DungeonGoldChest, DungeonGoldBag, DungeonBloodpot, DungeonBloodstoneGeode)
REFLECT(World::Chest, Engine::Component)
    FIELD(_id)
    FIELD(_chestType)
    FIELD(_closedRoot)
    FIELD(_openedRoot)
    FIELD(_interactionTrigger)
    FIELD(_interactionText)
    FIELD(_onOpenSoundEvent)
    FIELD(_condition)
    FIELD_AS(Rewards, "_rewards")
    FIELD(_additionalActionsOnCollect)
END

namespace World {

using ::Core::SaveManager;
using Dungeons::DungeonManager;

// --- the kinds ---

bool ChestTypeExtensions::IsDungeonChest(ChestType chestType) {
    // Called only for its throw: a value outside the enum fails here instead of passing as a
    // dungeon chest.
    GetPrimaryRewardType(chestType);
    return chestType != ChestType::None;
}

RewardType ChestTypeExtensions::GetPrimaryRewardType(ChestType chestType) {
    switch (chestType) {
        case ChestType::None:
        case ChestType::DungeonCustom: return RewardType::None;
        case ChestType::DungeonGoldChest:
        case ChestType::DungeonGoldBag: return RewardType::PrimaryCurrency;
        case ChestType::DungeonBloodpot: return RewardType::Health;
        case ChestType::DungeonBloodstoneGeode: return RewardType::BloodStone;
    }
    throw Engine::OutOfRangeError("chestType", static_cast<int>(chestType));
}

// --- a chest ---

Chest::Chest() = default;

const Engine::Guid& Chest::ID() const {
    // Looked up at the first call and kept, so the object needs its PersistentGuid by then.
    if (!_id) _id = Owner().Get<Engine::PersistentGuid>();
    return _id->Id();
}

void Chest::OnCreated() {
    Component::OnCreated();
    _interactableAction = Engine::MakeShared<OfferedAction>(_interactionTrigger, _interactionText,
        Engine::Callback<void()>{this, &Chest::Open}, [this] { return !_hasBeenOpened && IsConditionMet(); });
}
void Chest::OnEnabled() {
    Component::OnEnabled();
    _interactableAction->Start();
}
void Chest::OnDisabled() {
    _interactableAction->Stop();
    Component::OnDisabled();
}

void Chest::OnStarted() {
    Component::OnStarted();
    SaveManager::Instance->AddOnSaveListener(Engine::Bind<&Chest::SaveData>(this));
    SaveManager::Instance->AddOnLoadListener(Engine::Bind<&Chest::LoadSaveData>(this));
}

bool Chest::IsConditionMet() const { return !_condition || _condition->IsConditionMet(); }

// Doesn't ask the condition itself. That is left to the offer, so a direct call opens the chest
// regardless.
void Chest::Open() {
    // The flag is set before anything is given, so a call that comes back in through a reward or
    // an action ends here and nothing is handed out twice.
    if (std::exchange(_hasBeenOpened, true)) return;
    // One that fails takes neither the others away nor the note that all this was had.
    const auto guarded = [this](const auto& call) { Engine::Guard(call, [this] { return Engine::PlaceOf(*this, "Open"); }); };
    for (const Reward& reward : Rewards) guarded([&] { reward.GiveReward(::Services::Instance->CurrentPlayer); });
    for (const auto& action : _additionalActionsOnCollect) guarded([&] { action->Invoke(); });
    guarded([this] { onCollectAction(); });
    UpdateState();
    Engine::Sound::PlayAt(_onOpenSoundEvent, Engine::Ref(&Owner()));
    // Outside a dungeon there is no run, and the manager itself may be absent. The search below
    // keeps an ID from entering the list twice.
    const auto run = DungeonManager::Instance ? DungeonManager::Instance->CurrentRunData : nullptr;
    if (run && ChestTypeExtensions::IsDungeonChest(_chestType) &&
        std::find(run->OpenedChests->begin(), run->OpenedChests->end(), ID()) == run->OpenedChests->end())
        run->OpenedChests->push_back(ID());
    // Noted in the save data at once, without waiting for the next save to ask. For a dungeon
    // chest this writes nothing.
    SaveData(SaveManager::Instance->SaveDataDTO);
}

void Chest::UpdateState() {
    if (_closedRoot) _closedRoot->SetActive(!_hasBeenOpened);
    if (_openedRoot) _openedRoot->SetActive(_hasBeenOpened);
    _interactableAction->Refresh();  // to whoever stands before it
}

void Chest::LoadSaveData(Engine::Shared<::SaveDataDTO> save) {
    _hasBeenOpened = save->IsChestOpened(ID());
    // During a run its own list overrules the save for a dungeon chest: one that isn't in
    // OpenedChests is closed, whatever the save says.
    const auto run = DungeonManager::Instance ? DungeonManager::Instance->CurrentRunData : nullptr;
    if (run && ChestTypeExtensions::IsDungeonChest(_chestType))
        _hasBeenOpened = std::find(run->OpenedChests->begin(), run->OpenedChests->end(), ID()) != run->OpenedChests->end();
    UpdateState();
}

void Chest::SaveData(Engine::Shared<::SaveDataDTO> save) {
    // Only adds: a closed chest leaves the save data untouched.
    if (_hasBeenOpened && !ChestTypeExtensions::IsDungeonChest(_chestType)) save->SetChestOpened(ID());
}

}
