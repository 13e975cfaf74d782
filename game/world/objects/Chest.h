/*
 * Declares a chest whose contents and looks come from reflected fields, while a plain flag holds
 * whether it was opened. Other code can fill Rewards, hook onCollectAction, or set the flag and
 * then call UpdateState to show it. The save methods are private because the chest registers them
 * itself as listeners.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "engine/object/Shared.h"
#include "game/world/objects/Reward.h"
#include "game/world/objects/ChestType.h"

#include <string>
#include <vector>

class CharacterTrigger;
class SaveDataDTO;
namespace Engine {
class PersistentGuid;
class SoundEvent;
struct Guid;
}

namespace World {

class OfferedAction;
namespace Actions {
class CustomAction;
}
namespace ConditionalEvents {
class Condition;
}

// Opens once, for the player who stands before it, and stays open: those of the world for the character's whole life, those of a
// dungeon for the run.
class Chest : public Engine::Component {
public:
    Chest();

    // Given one after the other in this order.
    std::vector<Reward> Rewards;
    // Called after the rewards and the additional actions, before the chest changes its looks.
    Engine::Callback<void()> onCollectAction;

    void Open();
    bool HasBeenOpened() const { return _hasBeenOpened; }
    // Sets the flag alone: nothing is given or saved, and the looks stay until UpdateState.
    void SetHasBeenOpened(bool hasBeenOpened) { _hasBeenOpened = hasBeenOpened; }
    // Shows it as it is.
    void UpdateState();
    bool IsConditionMet() const;
    const Engine::Guid& ID() const;
    ::World::ChestType ChestType() const { return _chestType; }
    const std::string& InteractionText() const { return _interactionText; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    void LoadSaveData(Engine::Shared<::SaveDataDTO> save);
    void SaveData(Engine::Shared<::SaveDataDTO> save);

    // Mutable because ID() fills it at its first call.
    mutable Engine::Ref<Engine::PersistentGuid> _id;
    ::World::ChestType _chestType = ::World::ChestType::None;
    Engine::Ref<Engine::Object> _closedRoot, _openedRoot;
    Engine::Ref<CharacterTrigger> _interactionTrigger;
    std::string _interactionText = "Open";
    Engine::Asset<Engine::SoundEvent> _onOpenSoundEvent;
    Engine::Shared<ConditionalEvents::Condition> _condition;  // asked when he comes
    std::vector<Engine::Shared<Actions::CustomAction>> _additionalActionsOnCollect;
    // Made in OnCreated. UpdateState uses it unchecked and so can't run earlier.
    Engine::Shared<OfferedAction> _interactableAction;
    bool _hasBeenOpened = false;

    REFLECTED
};

}
