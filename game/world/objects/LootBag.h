#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Ease.h"
#include "engine/routine/Routine.h"

#include <vector>

class CharacterTrigger;
class PersistentItem;
enum class Rarity;
enum class ResourceType;
namespace Engine {
class ParticleSystem;
class Sprite;
class SpriteRenderer;
}
namespace World {
class OfferedAction;
enum class PremiumChestType;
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
    void Add(LootBagContent more);  // lies behind what is here
    // That of its best item; none without items.
    ::Rarity Rarity() const;
};

// Lies on the ground with things in it until the player has taken them, or its time is up.
class LootBag : public Engine::Component {
public:
    void Setup(LootBagContent content, float lifetimeInSeconds);
    // Together with what was there.
    void Add(LootBagContent content, float lifetimeInSeconds);
    const LootBagContent& Content() const { return _content; }
    float GetTimeLeft() const { return _lifetime; }
    // With what mustn't be lost: goods that were paid for, things that a quest needs, pay that was brought.
    bool LastsForEver() const;
    void TickTime(float elapsed) { _lifetime -= elapsed; }
    LootBagSaveData GetSaveData() const;
    bool WasDroppedInDungeon() const { return _wasDroppedInDungeon; }
    ::World::PremiumChestType PremiumChestType() const { return _premiumChestType; }
    bool IsPremium() const;
    // Whether it can be opened. What falls into a closed bag opens it again.
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);

    // False when there was nothing to take. Of bloodstones the player only takes what he can count.
    bool Take(ResourceType currency);
    void TakeCurrencies();
    // Also false when the player's own bag is full.
    bool TryTakeItem(const Engine::Shared<PersistentItem>& item);
    // Gold alone is taken without looking.
    bool ShouldOpenPopup() const;
    void OpenInPopup();
    // Takes it away once nothing is in it.
    void EvaluateRemoval();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    void ShowTaken(ResourceType currency, int amount) const;
    Engine::Routine FadeIn(Engine::Ref<Engine::ParticleSystem> particles);

    ::World::PremiumChestType _premiumChestType{};
    std::vector<Engine::Asset<Engine::Sprite>> _sprites;  // one of them
    Engine::Ref<Engine::SpriteRenderer> _spriteRenderer;
    std::vector<Engine::Ref<Engine::ParticleSystem>> _particleSystems;
    float _fadeInTime = 1;
    Engine::Ease _ease = Engine::Ease::InOutSine;
    Engine::Ref<CharacterTrigger> _interactionTrigger;
    std::string _interactionText;

    LootBagContent _content;
    float _lifetime = 0;
    bool _wasDroppedInDungeon = false, _interactable = true;
    Engine::Shared<OfferedAction> _interactableAction;

    REFLECTED
};

}
