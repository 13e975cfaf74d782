/*
 * Keeps the money and items of one bag on the ground and hands them to the player. Setup or Add
 * fills it; the action offered from OnCreated leads to OpenInPopup, and Take or TryTakeItem moves
 * things from _content to the player. Neither of these two removes the bag: EvaluateRemoval does
 * so through LootBagManager once _content is empty, and TakeCurrencies calls it itself. OnCreated
 * has to run before OnEnabled, OnDisabled and SetInteractable, which use _interactableAction
 * unchecked.
 */
#include "game/world/objects/LootBag.h"

#include "engine/draw/ParticleSystem.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/routine/Tween.h"
#include "game/battles/CharacterBar.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/Rarity.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/util/IntExtensions.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/LootBagSaveData.h"
#include "game/world/objects/PremiumChestType.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/OfferedAction.h"

#include <algorithm>
#include <limits>

REFLECT(World::LootBags::LootBag, Engine::Component)
    FIELD(_premiumChestType)
    FIELD(_sprites)
    FIELD(_spriteRenderer)
    FIELD(_particleSystems)
    FIELD(_fadeInTime)
    FIELD(_ease)
    FIELD(_interactionTrigger)
    FIELD(_interactionText)
END

namespace World::LootBags {

using ::Character::Player;
using ::Battles::DamageNumbersManager;

// Add and TakeCurrencies walk this list and dereference what Amount returns, so an entry here
// needs its own case there.
static constexpr ResourceType Currencies[] = {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Essence};

int* LootBagContent::Amount(ResourceType currency) {
    switch (currency) {
        case ResourceType::Gold: return &Gold;
        case ResourceType::Shards: return &Shards;
        case ResourceType::BloodStone: return &Bloodstones;
        case ResourceType::Essence: return &Essence;
        default: return nullptr;
    }
}

void LootBagContent::Add(LootBagContent more) {
    for (const ResourceType currency : Currencies)
        *Amount(currency) = ::Util::ExtensionMethods::IntExtensions::AddWithinLimits(*Amount(currency), *more.Amount(currency));
    Loot.insert(Loot.end(), more.Loot.begin(), more.Loot.end());
}

::Rarity LootBagContent::Rarity() const {
    ::Rarity best = ::Rarity::None;
    // None is skipped rather than compared, so an item without rarity beside a Common one yields
    // Common. Items need their definition loaded, as item->item is dereferenced.
    for (const auto& item : Loot)
        if (const ::Rarity each = item->item->Rarity; each != ::Rarity::None) best = best == ::Rarity::None ? each : std::max(best, each);
    return best;
}

// --- on the ground ---

void LootBag::OnCreated() {
    Component::OnCreated();
    if (!_sprites.empty())
        _spriteRenderer->SetPicture(_sprites[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(_sprites.size())))]);
    // Unseen from the start, so that the bag doesn't flash up before OnStarted begins the fade.
    _spriteRenderer->SetAlpha(0);
    _spriteRenderer->SetFlipX(Engine::Random::Value() > 0.5f);
    // The last argument reads _interactable when it is asked, which is why SetInteractable has to
    // call Refresh after a change.
    _interactableAction = Engine::MakeShared<OfferedAction>(
        _interactionTrigger, _interactionText, Engine::Callback<void()>{this, &LootBag::OpenInPopup}, [this] { return _interactable; });
}
void LootBag::OnEnabled() {
    Component::OnEnabled();
    _interactableAction->Start();
}
void LootBag::OnDisabled() {
    _interactableAction->Stop();
    Component::OnDisabled();
}

void LootBag::OnStarted() {
    Component::OnStarted();
    Engine::Tween::Progress(this, [this](float progress) { _spriteRenderer->SetAlpha(progress); }, _fadeInTime).SetEase(_ease);
    for (const auto& particles : _particleSystems) StartRoutine(FadeIn(particles));
}

// Fades the particles apart from the sprite, by writing an eased share of the system's own alpha
// into those alive in this frame. The reference is taken by value because the routine lives on
// across frames, and is tested again after the wait as the system may be gone by then. A
// _fadeInTime of 0 skips the loop and with it the division.
Engine::Routine LootBag::FadeIn(Engine::Ref<Engine::ParticleSystem> particles) {
    for (float elapsed = 0; particles && elapsed < _fadeInTime;) {
        co_await Engine::NextFrame();
        if (!particles) co_return;
        elapsed += Engine::Time::Delta();
        const float seen = Engine::Evaluate(_ease, std::min(elapsed / _fadeInTime, 1.0f)) * particles->StartColor().A;
        for (Engine::Particle& particle : particles->Particles()) particle.StartColor.A = seen;
    }
}

bool LootBag::IsPremium() const { return _premiumChestType != ::World::PremiumChestType::None; }

void LootBag::SetInteractable(bool interactable) {
    _interactable = interactable;
    _interactableAction->Refresh();
}

// --- what is in it ---

void LootBag::Setup(LootBagContent content, float lifetimeInSeconds) {
    _content = std::move(content);
    _lifetime = lifetimeInSeconds;
    // Noted now, since the manager asks later where the bag fell, not where the player is; dungeon
    // bags are left out of the save.
    _wasDroppedInDungeon = ::World::Dungeons::DungeonManager::IsInDungeon();
}

// TickTime doesn't wear this value down: floats near the maximum of about 3.4e38 lie some 2e31
// apart, so taking off a frame's 0.02 rounds back to the same number.
bool LootBag::LastsForEver() const { return _lifetime >= std::numeric_limits<float>::max(); }

void LootBag::Add(LootBagContent content, float lifetimeInSeconds) {
    _content.Add(std::move(content));
    // The longer time wins: 100 seconds left and 3600 coming make 3600, and a bag that lasts for
    // ever stays so. Setup also notes anew whether this is a dungeon.
    Setup(_content, std::max(_lifetime, lifetimeInSeconds));
    SetInteractable(true);
}

LootBagSaveData LootBag::GetSaveData() const {
    LootBagSaveData data;
    data.Gold = _content.Gold;
    data.Shards = _content.Shards;
    data.Bloodstones = _content.Bloodstones;
    data.Essence = _content.Essence;
    // The list is copied while its items are shared, so later takings from the bag don't shorten
    // what was saved.
    data.Loot = Engine::MakeShared<std::vector<Engine::Shared<PersistentItem>>>(_content.Loot);
    data.Lifetime = _lifetime;
    data.Position = Owner().Position();
    data.PremiumChestType = _premiumChestType;
    return data;
}

bool LootBag::Take(ResourceType currency) {
    int& held = *_content.Amount(currency);
    const auto player = Player::Current();
    // The player's room up to the int limit decides: with room for 10 and 25 in the bag, 10 are
    // taken and 15 stay; without room the answer is false.
    const int taken = std::min(held, std::numeric_limits<int>::max() - player->GetResource(currency));
    if (taken <= 0) return false;
    // Deducted first, because ShowTaken asks ShouldOpenPopup, which looks at what remains.
    held -= taken;
    player->AddResource(currency, taken, "Loot Bag");
    ShowTaken(currency, taken);
    return true;
}

void LootBag::TakeCurrencies() {
    for (const ResourceType currency : Currencies) Take(currency);
    // Comes last, since it may have this bag destroyed.
    EvaluateRemoval();
}

// The gold bar swells; what isn't taken in the popup flies up as a number.
void LootBag::ShowTaken(ResourceType currency, int amount) const {
    if (const auto interface = ::UIManager::Current(); interface && interface->HUD && currency == ResourceType::Gold)
        if (const auto bar = interface->HUD->PrimaryCurrencyBar()) bar->PulseScale(1.2f, 0.25f, 2.5f, 0.25f);
    if (ShouldOpenPopup()) return;
    const Engine::Vector3 place = Player::Current()->GetTransform(::Character::PuppetTransform::Above)->Position();
    switch (currency) {
        case ResourceType::Gold: DamageNumbersManager::DoGoldLoot(amount, place, true); break;
        case ResourceType::Shards: DamageNumbersManager::DoShardLoot(amount, place, true); break;
        case ResourceType::BloodStone: DamageNumbersManager::DoBloodstoneLoot(amount, place, true); break;
        default: DamageNumbersManager::DoEssenceLoot(amount, place, true); break;
    }
}

void LootBag::EvaluateRemoval() {
    if (_content.IsEmpty()) LootBagManager::Instance->RemoveLootBag(this);
}

bool LootBag::TryTakeItem(const Engine::Shared<PersistentItem>& item) {
    const auto player = Player::Current();
    const auto found = std::find(_content.Loot.begin(), _content.Loot.end(), item);
    if (player->GetFreeInventorySlotsCount() <= 0 || found == _content.Loot.end()) return false;
    // Copied before the erase, which invalidates found and would also disturb item if the caller
    // passed an entry of this very list.
    const auto taken = *found;
    _content.Loot.erase(found);
    player->AddPersistentItemCopyToInventory(taken, ItemSlotType::None, true);
    return true;
}

bool LootBag::ShouldOpenPopup() const {
    return !_content.Loot.empty() || _content.Shards > 0 || _content.Bloodstones > 0 || _content.Essence > 0;
}

void LootBag::OpenInPopup() {
    if (const auto popup = Services::Instance->UIManager()->LootBagPopup) popup->OpenLootBag(this);
}

}
