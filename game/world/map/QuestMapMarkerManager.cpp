/*
 * Puts pooled signs on the map for the targets of active quest parts and keeps their titles apart.
 * Setting up fills and activates a sign for each target whose quest is not hidden. Each sign then
 * follows its place in its own late update, and the manager's late update, which is ordered after
 * that, stacks the titles from north to south.
 */
#include "game/world/map/QuestMapMarkerManager.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "engine/text/TextRenderer.h"
#include "game/core/Services.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestMapMarker.h"
#include "game/progression/QuestType.h"
#include "game/util/PoolManager.h"
#include "game/world/map/MapManager.h"

#include <algorithm>

REFLECT(Map::QuestMapMarkerTracker, Util::Pooling::PooledObject)
    FIELD(_text)
    FIELD(_ground)
    FIELD(_textWidthToGroundWidth)
    FIELD(_area)
    FIELD(_exclamationMark)
    FIELD(_questionMark)
END
REFLECT(Map::QuestMapMarkerData)
    FIELD(_questType)
    FIELD(_prefab)
END
REFLECT(Map::QuestMapMarkerManager, Engine::Component)
    FIELD(_questMapMarkerData)
    ORDER(1)  // once the signs stand at their places
END

namespace Map {

// --- a sign ---

void QuestMapMarkerTracker::SetQuest(const QuestTarget& target) {
    _target = target;
    Refresh();
}

void QuestMapMarkerTracker::Refresh() {
    // A change of language can reach a sign that has no target yet; it is left as it is.
    if (!_target.Part) return;
    if (_text) {
        _text->SetText(_target.Quest().GetTitle());
        // The bounds include the object's scale, and dividing takes it out again: a width of 6 at
        // scale 2 makes 3, before the ground's own ratio.
        const float width = _text->Bounds().Width / _text->Owner().WorldScale().X;
        _ground->SetSize({width * _textWidthToGroundWidth, _ground->Size().Y});
    }
    if (_area) {
        const auto marker = _target.Place ? _target.Place->Get<QuestSystem::QuestMapMarker>() : nullptr;
        const bool hasArea = marker && marker->hasArea;
        // Set either way, because a reused sign may still show the circle of its last target.
        _area->SetEnabled(hasArea);
        if (hasArea) _area->Owner().SetLocalScale({marker->radius * 0.5f, marker->radius * 0.5f, 1});
    }
    _exclamationMark->SetActive(!_target.IsLastPart());
    _questionMark->SetActive(_target.IsLastPart());
}

Engine::Rect QuestMapMarkerTracker::PlaceTitle(const std::vector<Engine::Rect>& others) {
    Engine::Object& title = _text->Owner();
    // Starts from the usual place each time, so that the shift of the last frame is not added to
    // this one.
    title.SetLocalPosition({});
    const Engine::Rect usual = _text->Bounds();
    Engine::Rect area = usual;
    for (const Engine::Rect& other : others)
        if (area.Overlaps(other)) area.Y = other.Y - area.Height;
    title.SetPosition(title.Position() + Engine::Vector3{0, area.Y - usual.Y});
    return area;
}

void QuestMapMarkerTracker::OnEnabled() {
    PooledObject::OnEnabled();
    Engine::Localization::SelectedLocaleChanged.AddAfterRemoving(Engine::Bind<&QuestMapMarkerTracker::Refresh>(this));
}

void QuestMapMarkerTracker::OnLate() {
    PooledObject::OnLate();
    // A target without a place leaves the sign where it is.
    if (_target.Place) Owner().SetPosition(MapManager::Instance->WorldToMapWorldPosition(_target.Place->Position()));
}

void QuestMapMarkerTracker::OnDisabled() {
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&QuestMapMarkerTracker::Refresh>(this));
    PooledObject::OnDisabled();
}

// --- all of them ---

void QuestMapMarkerManager::SetupMapMarkers() {
    // Adds to the signs already listed, so ClearMapMarkers must come first when the set is
    // rebuilt.
    for (const auto& part : ::Services::Instance->QuestManager->GetActiveQuestParts())
        for (const QuestTarget& target : QuestTarget::Of(part)) {
            const auto type = target.Quest().questType;
            if (type == QuestSystem::QuestType::Hidden) continue;
            const auto data = std::find_if(
                _questMapMarkerData.begin(), _questMapMarkerData.end(), [type](const auto& each) { return each._questType == type; });
            if (data == _questMapMarkerData.end())
                throw Engine::InvalidOperationError("No QuestMapMarkerData found for QuestType " + Engine::EnumName(type));
            const auto marker = ::Util::Pooling::PoolManager::Instance->GetInstance(
                data->_prefab->Prototype().Get<QuestMapMarkerTracker>(), MapManager::Instance->Overlay(), false);
            _active.push_back(marker);
            // Filled before it is activated, so it does not appear with an earlier quest's title.
            marker->SetQuest(target);
            marker->Owner().SetActive(true);
        }
}

void QuestMapMarkerManager::OnLate() {
    Component::OnLate();
    // The stable order keeps signs at the same height from trading places, and their titles from
    // flickering.
    std::ranges::stable_sort(_active, std::ranges::greater(), [](const auto& marker) { return marker->Owner().Position().Y; });
    std::vector<Engine::Rect> titles;
    for (const auto& marker : _active) {
        titles.push_back(marker->PlaceTitle(titles));
        // A title pushed far down can end below later ones, so the list is sorted again to keep
        // the order that PlaceTitle relies on.
        std::ranges::sort(titles, std::ranges::greater(), &Engine::Rect::Y);
    }
}

void QuestMapMarkerManager::ClearMapMarkers() {
    // The list is emptied before the signs are switched off, so nothing that runs meanwhile finds
    // them in it.
    for (const auto& marker : std::exchange(_active, {}))
        if (marker) marker->Owner().SetActive(false);
}

}
