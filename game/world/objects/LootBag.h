#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <vector>

class CharacterTrigger;
class PersistentItem;
enum class ResourceType;
namespace Character {
class Character;
}
namespace World {
class InteractableAction;
}

namespace World::LootBags {

struct LootBagSaveData;

// What lies in a bag, or will.
struct LootBagContent {
    int Gold = 0, Shards = 0, Bloodstones = 0, Essence = 0;
    std::vector<Engine::Shared<PersistentItem>> Loot;

    // None for what isn't money.
    int* Amount(ResourceType currency);
    bool IsEmpty() const { return Gold == 0 && Shards == 0 && Bloodstones == 0 && Essence == 0 && Loot.empty(); }
};

// Lies on the ground with things in it until the player has taken them, or its time is up.
class LootBag : public Engine::Component {
public:
    void Setup(LootBagContent content, float lifetimeInSeconds);
    // Together with what was there.
    void Add(LootBagContent content, float lifetimeInSeconds);
    const LootBagContent& Content() const { return _content; }
    float GetTimeLeft() const { return _lifetime; }
    void TickTime(float elapsed) { _lifetime -= elapsed; }
    LootBagSaveData GetSaveData() const;
    bool WasDroppedInDungeon() const { return _wasDroppedInDungeon; }

    // False when there was nothing to take. Of bloodstones the player only takes what he can count.
    bool Take(ResourceType currency);
    // Also false when the player's own bag is full.
    bool TryTakeItem(const Engine::Shared<PersistentItem>& item);
    // Gold alone is taken without looking.
    bool ShouldOpenPopup() const;
    void OpenInPopup();
    // What is taken by itself in a moment isn't offered meanwhile.
    void SetInteractable(bool isInteractable);

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnEnter(Engine::Ref<::Character::Character> character);
    void OnExit(Engine::Ref<::Character::Character> character);

    Engine::Ref<CharacterTrigger> _interactionTrigger;
    std::string _interactionText;
    LootBagContent _content;
    float _lifetime = 0;
    bool _wasDroppedInDungeon = false, _isInteractable = true;
    Engine::Shared<::World::InteractableAction> _interactableAction;

    REFLECTED
};

}
