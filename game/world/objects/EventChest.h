#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <string>
#include <vector>

class CharacterTrigger;
namespace Engine {
class SoundEvent;
class SpriteRenderer;
}
namespace Map {
class GenericMapMarker;
}

namespace World {

class OfferedAction;

// A chest that an event has put somewhere for a while. What is in it, or who, its manager knows. The map shows only about where it is.
class EventChest : public Engine::Component {
public:
    using OnOpened = Engine::Callback<void(int index)>;

    // Its number among those of its time, and whether the player has had it already.
    void Setup(int index, bool hasBeenOpened, OnOpened onOpened);
    void Open();
    void UpdateState();
    void PlayOpenSound(bool isReward);
    // At once without a duration.
    void DOFade(float alpha, float duration);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Engine::Ref<Engine::Object> _closedRoot, _openedRoot;
    Engine::Ref<CharacterTrigger> _interactionTrigger;
    std::string _interactionText = "Open";
    Engine::Ref<Map::GenericMapMarker> _marker;
    float _maxMarkerDistance = 70;
    Engine::Asset<Engine::SoundEvent> _openRewardSound, _openEnemySound;

    int _index = 0;
    bool _hasBeenOpened = false;
    OnOpened _onOpened;
    Engine::Shared<OfferedAction> _interactableAction;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> _spriteRenderers;  // all below it

    REFLECTED
};

}
