/*
 * Puts a sign on the open map for unlocked shrines. Show takes the ids from the save, finds their
 * shrines in the scene and gives each suitable one a pooled entry, which Setup places and names.
 * OnLate then keeps shifting the name to where it can be read, and Hide switches off what Show
 * gathered in _showing.
 */
#include "game/world/map/FastTravelMapManager.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/Template.h"
#include "engine/text/TextRenderer.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/util/PoolManager.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/QuestMapMarkerManager.h"

#include <algorithm>

REFLECT(Map::FastTravelMapEntry, Util::Pooling::PooledObject)
    FIELD(_label)
END
REFLECT(Map::FastTravelMapManager, Engine::Component)
    FIELD(_prefab)
END

namespace Map {

void FastTravelMapEntry::Setup(Engine::Ref<::World::MaridMonument> shrine) {
    MaridMonument = shrine;
    const Engine::Vector3 place = shrine->Owner().Position();
    Owner().SetPosition(MapManager::Instance->WorldToMapWorldPosition(place));
    if (!_label) return;
    const auto& areas = ::World::Area::Areas();
    // The first area whose collider contains the shrine gives the name. Outside them all the text
    // is emptied, so a reused entry doesn't keep its last name.
    const auto around = std::ranges::find_if(areas, [place](const Engine::Ref<::World::Area>& area) {
        const auto ground = area->Get<Engine::Collider>();
        return ground && ground->Contains(place);
    });
    _label->SetText(around != areas.end() ? (*around)->Name() : "");
}

void FastTravelMapEntry::OnCreated() {
    PooledObject::OnCreated();
    // OnLate moves the label, so its own place is kept to start from again.
    if (_label) _usualPlace = _label->Owner().LocalPosition();
}

void FastTravelMapEntry::OnLate() {
    PooledObject::OnLate();
    const auto map = MapManager::Instance;
    if (!_label || !map || !map->_mapViewCamera) return;
    Engine::Object& name = _label->Owner();
    // Back to the usual place before measuring, or the shifts of earlier frames would add up.
    name.SetLocalPosition(_usualPlace);
    const Engine::Rect above = _label->Bounds(), screen = map->_mapViewCamera->WorldArea();
    Engine::Vector3 way;
    // With the sign at 10 and a name from 10.5 to 11.5, the shift is 2 * -0.5 - 1 = -2, so the
    // name then lies from 8.5 to 9.5.
    if (map->QuestMapMarkerManager() && std::ranges::any_of(map->QuestMapMarkerManager()->Shown(), [&](const auto& quest) {
            return quest->Title() && quest->Title()->Bounds().Overlaps(above);
        }))
        way.Y = 2 * (Owner().Position().Y - above.Y) - above.Height;  // as far below its sign
    const float air = 0.015f * screen.Width;
    // On a screen from 0 to 100 the margin is 1.5: a name that starts at -2 moves right by 3.5,
    // one that ends at 101 moves left by 2.5.
    way.X = std::max(screen.X + air - above.X, 0.0f) + std::min(screen.Right() - air - above.Right(), 0.0f);
    name.SetPosition(name.Position() + way);
}

void FastTravelMapManager::Show() {
    constexpr float Here = 5;  // whoever is so close to a shrine stands at it
    const auto found = ::Core::SaveManager::Instance->SaveDataDTO->unlockedMaridMonuments;
    if (!found) return;
    const Engine::Vector3 player = ::Character::Player::Current()->Owner().Position();
    for (const Engine::Guid& id : *found) {
        const auto object = Engine::PersistentGuid::Find(id);
        const auto shrine = object ? object->Get<::World::MaridMonument>() : nullptr;
        if (!shrine || !shrine->IsActiveAndEnabled() || Engine::Vector3::Distance(player, object->Position()) < Here) continue;
        const auto entry = ::Util::Pooling::PoolManager::Instance->GetInstance(
            _prefab->Prototype().Get<FastTravelMapEntry>(), Engine::Ref<Engine::Object>(&Owner()));
        entry->Setup(shrine);
        entry->Owner().SetActive(true);
        _showing.push_back(&entry->Owner());
    }
}

void FastTravelMapManager::Hide() {
    // The list is emptied first, so hiding when nothing is shown does nothing.
    for (const auto& entry : std::exchange(_showing, {}))
        if (entry) entry->SetActive(false);
}

}
