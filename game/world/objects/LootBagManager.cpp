/*
 * Holds the list of bags in the world and governs their coming and going. SpawnLootBag pours
 * content into a bag nearby or instantiates a new one, OnFrame wears down the lifetimes outside
 * battles, and RemoveLootBag takes a bag off the list and destroys it. Saving writes the bags that
 * didn't fall in a dungeon; loading mends the records and sends them through SpawnLootBag, so the
 * same rules of merging apply. Instance has to be set by OnCreated before a bag asks for its
 * removal.
 */
#include "game/world/objects/LootBagManager.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/WorldSignals.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/Rarity.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestItems.h"
#include "game/util/PoolManager.h"
#include "game/world/areas/Area.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"

#include <algorithm>
#include <cmath>
#include <limits>

REFLECT(World::LootBags::LootBagRarityPrefabData)
    FIELD(Rarity)
    FIELD(Prefab)
END
REFLECT(World::LootBags::LootBagManager, Engine::Component)
    FIELD(_lootBagPrefabs)
END

namespace World::LootBags {

using ::Core::SaveManager;
using ::Core::Signals::Signals;

// The comparison is strict: bags exactly this far apart stay two.
static constexpr float MergeDistance = 0.5f;

Engine::Ref<LootBagManager> LootBagManager::Instance;

void LootBagManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

void LootBagManager::OnStarted() {
    Component::OnStarted();
    SaveManager::Instance->AddOnSaveListener(Engine::Bind<&LootBagManager::SaveData>(this));
    SaveManager::Instance->AddOnLoadListener(Engine::Bind<&LootBagManager::LoadSaveData>(this));
    // Going to another depth clears the dungeon's bags just as leaving does, hence one handler for
    // both signals.
    Signals::Get<::Core::Signals::OnDungeonDepthChanged>().AddListener(Engine::Bind<&LootBagManager::RemoveDungeonLootBags>(this));
    Signals::Get<::Core::Signals::OnDungeonExited>().AddListener(Engine::Bind<&LootBagManager::RemoveDungeonLootBags>(this));
}

// A premium kind matches whatever its rarity; otherwise the prefab must be non-premium and of the
// same rarity. Without a match the first entry is returned, and at(0) throws if the list is empty.
// The prefabs are asked for their LootBag unchecked, so they must carry one.
const Engine::Asset<Engine::Template>& LootBagManager::FindPrefab(::Rarity rarity, PremiumChestType premiumChestType) const {
    const auto found = std::ranges::find_if(_lootBagPrefabs, [&](const LootBagRarityPrefabData& each) {
        return each.Prefab->Prototype().Get<LootBag>()->PremiumChestType() == premiumChestType &&
            (premiumChestType != PremiumChestType::None || each.Rarity == rarity);
    });
    return found == _lootBagPrefabs.end() ? _lootBagPrefabs.at(0).Prefab : found->Prefab;
}

Engine::Ref<LootBag> LootBagManager::SpawnLootBag(
    Engine::Vector2 position, LootBagContent content, float lifetime, PremiumChestType premiumChestType) {
    ::Rarity rarity = content.Rarity();
    // Gold alone keeps None, while 5 shards without items make it Common.
    if (rarity == ::Rarity::None && (content.Shards > 0 || content.Bloodstones > 0 || content.Essence > 0)) rarity = ::Rarity::Common;
    const auto isNeeded = [](const auto& item) { return ::QuestSystem::QuestItems::IsNeeded(item->ItemID); };
    // Set before the choice below, so that it holds for a new bag as well as for an old one, where
    // Add keeps the longer time.
    if (std::ranges::any_of(content.Loot, isNeeded)) lifetime = std::numeric_limits<float>::max();
    const auto old = premiumChestType == PremiumChestType::None ? GetLootBagCloseToPosition(position, false) : nullptr;
    if (old) {
        const auto interface = ::UIManager::Current();
        const auto popup = interface ? interface->LootBagPopup : nullptr;
        // The bag that the popup shows must not be swapped for a new one, so it takes the content
        // whatever its rarity.
        const bool isLookedInto = popup && popup->CurrentLootBag() == old;
        // Money alone ranks above everything here: its bag takes in whatever comes.
        if (old->Content().Rarity() >= rarity || isLookedInto) {
            old->Add(std::move(content), lifetime);
            if (isLookedInto) popup->RefreshEntries();
            return old;
        }
    }
    const auto bag = Engine::Instantiate(FindPrefab(rarity, premiumChestType), Engine::Vector3{position.X, position.Y, 0},
        ::Util::Pooling::PoolManager::Instance->ParentlessTransform())
                         ->Get<LootBag>();
    // The old bag is emptied into the new one, its items behind the new ones. Content and time are
    // read before RemoveLootBag destroys it. Its remaining time is dropped unless it lasts for
    // ever.
    if (old) {
        content.Add(old->Content());
        if (old->LastsForEver()) lifetime = old->GetTimeLeft();
        RemoveLootBag(old);
    }
    bag->Setup(std::move(content), lifetime);
    _activeLootBags.push_back(bag);
    return bag;
}

Engine::Vector2 LootBagManager::GetSuggestedLootBagSpawnPosition() const {
    return GetSuggestedLootBagSpawnPosition(::Character::Player::Current()->Owner().Position());
}
Engine::Vector2 LootBagManager::GetSuggestedLootBagSpawnPosition(Engine::Vector2 defaultPosition) const {
    Engine::Vector2 place = defaultPosition;
    // Areas later in the list override earlier ones; those not found or without a drop transform
    // change nothing.
    for (const AreaID id : ::Character::Player::Current()->CurrentAreas)
        if (const auto area = Area::GetArea(id); area && area->LootDropTransform()) place = area->LootDropTransform()->Position();
    return {place.X, place.Y - 0.1f};
}

Engine::Ref<LootBag> LootBagManager::GetLootBagCloseToPosition(Engine::Vector2 position, bool includePremium) const {
    // Takes the first match in the order of spawning, which need not be the nearest.
    const auto found = std::ranges::find_if(_activeLootBags, [&](const auto& bag) {
        return (includePremium || !bag->IsPremium()) && (Engine::Vector2(bag->Owner().Position()) - position).Length() < MergeDistance;
    });
    return found == _activeLootBags.end() ? Engine::Ref<LootBag>() : *found;
}

void LootBagManager::RemoveLootBag(Engine::Ref<LootBag> bag) {
    std::erase(_activeLootBags, bag);
    if (bag) bag->Owner().Destroy();
}

void LootBagManager::RemoveDungeonLootBags() {
    // Walks a copy, because RemoveLootBag erases from the list itself.
    for (const auto& bag : std::vector(_activeLootBags))
        if (bag->WasDroppedInDungeon()) RemoveLootBag(bag);
}

void LootBagManager::OnFrame() {
    if (::Battles::BattleController::IsAnyBattleActive()) return;
    const auto interface = Services::Instance->UIManager();
    // An open popup holds back the removal of bags but not their clocks: one that has run down to
    // -5 meanwhile goes on the first frame outside battle after the popup closes.
    const bool isLookedInto = interface && interface->LootBagPopup && interface->LootBagPopup->IsOpen();
    for (const auto& bag : std::vector(_activeLootBags)) {
        bag->TickTime(Engine::Time::Delta());
        if (!isLookedInto && bag->GetTimeLeft() <= 0) RemoveLootBag(bag);
    }
}

void LootBagManager::SaveData(Engine::Shared<SaveDataDTO> save) {
    save->lootBagSaveData = NewSaveList<LootBagSaveData>();
    for (const auto& bag : _activeLootBags)
        if (!bag->WasDroppedInDungeon()) save->lootBagSaveData->push_back(bag->GetSaveData());
}

void LootBagManager::LoadSaveData(Engine::Shared<SaveDataDTO> save) {
    if (!save->lootBagSaveData) return;
    for (const LootBagSaveData& data : std::vector(*save->lootBagSaveData)) {
        // A debt would lie there for ever, and take from what falls upon it.
        LootBagContent content{
            std::max(data.Gold, 0), std::max(data.Shards, 0), std::max(data.Bloodstones, 0), std::max(data.Essence, 0), {}};
        if (data.Loot) content.Loot = *data.Loot;
        // Definitions are loaded from the ids first; what has none is dropped, because
        // SpawnLootBag dereferences them to find the rarity.
        std::erase_if(content.Loot, [](const auto& item) {
            if (item) item->LoadItemFromItemID(*Services::Instance->ItemRepository());
            return !item || !item->item;
        });
        if (content.IsEmpty()) continue;
        // A NaN or an infinity in either coordinate carries over into the sum, so one test covers
        // both.
        const bool isSomewhere = std::isfinite(data.Position.X + data.Position.Y);
        // The time that stands for lasting for ever is a finite float and passes the test; NaN and
        // infinity become 3600 seconds.
        SpawnLootBag(isSomewhere ? data.Position : GetSuggestedLootBagSpawnPosition(), std::move(content),
            std::isfinite(data.Lifetime) ? data.Lifetime : MaxLifetimeInSeconds, data.PremiumChestType);
    }
}

}
