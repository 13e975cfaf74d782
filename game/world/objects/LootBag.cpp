#include "game/world/objects/LootBag.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/util/IntExtensions.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/LootBagSaveData.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/InteractableAction.h"

#include <algorithm>
#include <limits>

REFLECT(World::LootBags::LootBag, Engine::Component)
    FIELD(_interactionTrigger)
    FIELD(_interactionText)
END

namespace World::LootBags {

using ::Character::Player;

int* LootBagContent::Amount(ResourceType currency) {
    switch (currency) {
        case ResourceType::Gold: return &Gold;
        case ResourceType::Shards: return &Shards;
        case ResourceType::BloodStone: return &Bloodstones;
        case ResourceType::Essence: return &Essence;
        default: return nullptr;
    }
}

namespace {

class OpenLootBag : public ::World::InteractableAction {
public:
    explicit OpenLootBag(LootBag* bag) : _bag(bag) {}
    void Invoke() override {
        if (_bag) _bag->OpenInPopup();
    }

private:
    Engine::Ref<LootBag> _bag;
};

}

// --- on the ground ---

void LootBag::OnStarted() {
    Component::OnStarted();
    _interactableAction = Engine::MakeShared<OpenLootBag>(this);
    _interactableAction->SetLabel(_interactionText);
    _interactableAction->SetCharacterTrigger(_interactionTrigger);
    _interactionTrigger->AddListenerOnCharacterEnter(Engine::Bind<&LootBag::OnEnter>(this));
    _interactionTrigger->AddListenerOnCharacterExit(Engine::Bind<&LootBag::OnExit>(this));
    for (const auto& who : _interactionTrigger->CharactersInTrigger()) OnEnter(who);
    if (const auto picture = Get<Engine::SpriteRenderer>()) {
        const Engine::Color seen = picture->Color();
        Engine::Tween::Progress(
            this, [picture, seen](float progress) { picture->SetColor({seen.R, seen.G, seen.B, seen.A * progress}); }, 1)
            .SetEase(Engine::Ease::InOutSine);
    }
}

void LootBag::OnDestroyed() {
    const auto interface = ::UIManager::Current();
    if (_interactableAction && interface) interface->RemoveInteractableAction(_interactableAction);
    Component::OnDestroyed();
}

void LootBag::OnEnter(Engine::Ref<::Character::Character> character) {
    if (_isInteractable && Engine::RefCast<Player>(character)) Services::Instance->UIManager()->AddInteractableAction(_interactableAction);
}
void LootBag::OnExit(Engine::Ref<::Character::Character> character) {
    if (Engine::RefCast<Player>(character)) Services::Instance->UIManager()->RemoveInteractableAction(_interactableAction);
}

// --- what is in it ---

void LootBag::Setup(LootBagContent content, float lifetimeInSeconds) {
    _content = std::move(content);
    _lifetime = lifetimeInSeconds;
    _wasDroppedInDungeon = ::World::Dungeons::DungeonManager::IsInDungeon();
}

void LootBag::Add(LootBagContent content, float lifetimeInSeconds) {
    for (const ResourceType currency : {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Essence})
        *content.Amount(currency) =
            ::Util::ExtensionMethods::IntExtensions::AddWithinLimits(*content.Amount(currency), *_content.Amount(currency));
    content.Loot.insert(content.Loot.begin(), _content.Loot.begin(), _content.Loot.end());
    Setup(std::move(content), std::max(_lifetime, lifetimeInSeconds));
}

LootBagSaveData LootBag::GetSaveData() const {
    LootBagSaveData data;
    data.Gold = _content.Gold;
    data.Shards = _content.Shards;
    data.Bloodstones = _content.Bloodstones;
    data.Essence = _content.Essence;
    data.Loot = Engine::MakeShared<std::vector<Engine::Shared<PersistentItem>>>(_content.Loot);
    data.Lifetime = _lifetime;
    data.Position = Owner().Position();
    return data;
}

bool LootBag::Take(ResourceType currency) {
    int& held = *_content.Amount(currency);
    const auto player = Player::Current();
    const int taken = std::min(held, std::numeric_limits<int>::max() - player->GetResource(currency));
    if (taken <= 0) return false;
    held -= taken;
    player->AddResource(currency, taken, "Loot Bag");
    return true;
}

bool LootBag::TryTakeItem(const Engine::Shared<PersistentItem>& item) {
    const auto player = Player::Current();
    const auto found = std::find(_content.Loot.begin(), _content.Loot.end(), item);
    if (player->GetFreeInventorySlotsCount() <= 0 || found == _content.Loot.end()) return false;
    const auto taken = *found;
    _content.Loot.erase(found);
    player->AddPersistentItemCopyToInventory(taken, ItemSlotType::None, true);
    return true;
}

bool LootBag::ShouldOpenPopup() const {
    return !_content.Loot.empty() || _content.Shards > 0 || _content.Bloodstones > 0 || _content.Essence > 0;
}

void LootBag::SetInteractable(bool isInteractable) {
    _isInteractable = isInteractable;
    if (!_interactableAction) return;
    for (const auto& who : _interactionTrigger->CharactersInTrigger()) isInteractable ? OnEnter(who) : OnExit(who);
}
void LootBag::OpenInPopup() { Services::Instance->UIManager()->LootBagPopup->OpenLootBag(this); }

}
