#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"
#include "game/util/PooledObject.h"
#include "game/world/map/QuestTarget.h"

#include <vector>

namespace Engine {
class SpriteRenderer;
class Template;
class TextRenderer;
}
namespace QuestSystem {
enum class QuestType;
}

namespace Map {

// A sign on the map where a quest leads: an exclamation mark, or a question mark where it ends. On the open map it has the quest's title
// beside it, and a circle for an area.
class QuestMapMarkerTracker : public Util::Pooling::PooledObject {
public:
    const QuestTarget& Target() const { return _target; }
    void SetQuest(const QuestTarget& target);
    const Engine::Ref<Engine::TextRenderer>& Title() const { return _text; }
    // Moves the title down until it covers none of the others, which come from north to south. Where it stands then.
    Engine::Rect PlaceTitle(const std::vector<Engine::Rect>& others);

protected:
    void OnEnabled() override;
    void OnLate() override;
    void OnDisabled() override;

private:
    void Refresh();

    Engine::Ref<Engine::TextRenderer> _text;             // none on the small map
    Engine::Ref<Engine::SpriteRenderer> _ground, _area;  // likewise
    float _textWidthToGroundWidth = 1;
    Engine::Ref<Engine::Object> _exclamationMark, _questionMark;
    QuestTarget _target;

    REFLECTED
};

// How quests of a type are marked.
struct QuestMapMarkerData {
    QuestSystem::QuestType _questType{};
    Engine::Asset<Engine::Template> _prefab;
};

// Marks on the open map where all active quests lead.
class QuestMapMarkerManager : public Engine::Component {
public:
    void SetupMapMarkers();
    void ClearMapMarkers();
    const std::vector<Engine::Ref<QuestMapMarkerTracker>>& Shown() const { return _active; }

protected:
    void OnLate() override;

private:
    std::vector<QuestMapMarkerData> _questMapMarkerData;
    std::vector<Engine::Ref<QuestMapMarkerTracker>> _active;

    REFLECTED
};

}
