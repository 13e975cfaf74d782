#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <vector>

class MinimapArrowTracker;
namespace Engine {
class Template;
}
namespace QuestSystem {
class Quest;
class QuestPartRequirement;
enum class QuestType;
}

namespace Map {

class QuestMapMarkerTracker;

// How the small map shows quests of a type: a sign at the place, and an arrow at its edge.
struct QuestMinimapMarkerData {
    QuestSystem::QuestType _questType{};
    Engine::Asset<Engine::Template> _trackerPrefab, _arrowPrefab;
};

// Shows on the small map where the tracked quests lead: main quests, and the side quest that the player has chosen.
class QuestMinimapMarkerManager : public Engine::Component {
protected:
    void OnStarted() override;

private:
    using Quest = Engine::Shared<QuestSystem::Quest>;

    struct Marker {
        int QuestId = 0;
        Engine::Ref<QuestMapMarkerTracker> Sign;
        Engine::Ref<MinimapArrowTracker> Arrow;
    };

    void Setup(const Quest& quest);
    void CleanUp(const QuestSystem::Quest& quest);
    void OnQuestProgressed(Quest quest);
    void OnRequirementChanged(Engine::Shared<QuestSystem::QuestPartRequirement> requirement);
    void OnTrackedSideQuestChanged(Quest previous, Quest current);

    std::vector<QuestMinimapMarkerData> _questMinimapMarkerData;
    Engine::Ref<Engine::Object> _mainQuestMinimapArrowParent, _sideQuestMinimapArrowParent;
    std::vector<Marker> _active;

    REFLECTED
};

}
