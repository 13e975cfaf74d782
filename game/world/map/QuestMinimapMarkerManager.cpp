/*
 * Keeps a sign and an edge arrow for each target of the tracked quests. At the start it marks the
 * first active main quest and the tracked side quest; afterwards signals drive it, and a changed
 * quest is cleaned up and set up anew instead of being patched. Each entry carries its quest's id,
 * which is how all markers of one quest are found again.
 */
#include "game/world/map/QuestMinimapMarkerManager.h"

#include "engine/object/Enum.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/presentation/MinimapArrowTracker.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/progression/QuestType.h"
#include "game/util/PoolManager.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/QuestMapMarkerManager.h"

#include <algorithm>

REFLECT(Map::QuestMinimapMarkerData)
    FIELD(_questType)
    FIELD(_trackerPrefab)
    FIELD(_arrowPrefab)
END
REFLECT(Map::QuestMinimapMarkerManager, Engine::Component)
    FIELD(_questMinimapMarkerData)
    FIELD(_mainQuestMinimapArrowParent)
    FIELD(_sideQuestMinimapArrowParent)
END

namespace Map {

using namespace ::Core::Signals;
using ::Util::Pooling::PoolManager;
using QuestSystem::QuestManager, QuestSystem::QuestType;

void QuestMinimapMarkerManager::OnStarted() {
    Component::OnStarted();
    // The listeners are added before the checks below, so later signals still arrive when there
    // are no quests or saves yet.
    Signals::Get<QuestProgressed>().AddListener(Engine::Bind<&QuestMinimapMarkerManager::OnQuestProgressed>(this));
    Signals::Get<QuestPartRequirementCompletionChanged>().AddListener(Engine::Bind<&QuestMinimapMarkerManager::OnRequirementChanged>(this));
    Signals::Get<ChangedTrackedSideQuest>().AddListener(Engine::Bind<&QuestMinimapMarkerManager::OnTrackedSideQuestChanged>(this));
    const auto quests = ::Services::Instance ? ::Services::Instance->QuestManager : nullptr;
    const auto saves = ::Core::SaveManager::Instance;
    if (!quests || !saves || !saves->SaveDataDTO) return;
    const auto active = quests->GetActiveQuests();
    const auto main = std::find_if(active.begin(), active.end(), [](const auto& quest) { return quest->questType == QuestType::Main; });
    if (main != active.end()) Setup(*main);
    // No tracked side quest found means no markers for one.
    if (const auto side = quests->GetQuest(saves->SaveDataDTO->trackedSideQuestID)) Setup(side);
}

void QuestMinimapMarkerManager::Setup(const Quest& quest) {
    // Callers need not check this themselves: a quest that has ended or is not tracked simply gets
    // no markers. Markers already there are not looked for, so a quest that is shown must go
    // through CleanUp first.
    if (!QuestManager::IsQuestActive(quest->id) || !QuestManager::IsQuestTracked(quest)) return;
    const auto part = ::Services::Instance->QuestManager->GetActiveQuestPartForQuest(quest->id);
    if (!part) return;
    for (const QuestTarget& target : QuestTarget::Of(part)) {
        const auto data = std::find_if(_questMinimapMarkerData.begin(), _questMinimapMarkerData.end(),
            [&quest](const auto& each) { return each._questType == quest->questType; });
        // Reached only when the quest has a target, so a type without data does no harm until
        // then.
        if (data == _questMinimapMarkerData.end())
            throw Engine::InvalidOperationError("No QuestMinimapMarkerData found for QuestType " + Engine::EnumName(quest->questType));
        Marker marker{quest->id, {}, {}};
        marker.Sign = PoolManager::Instance->GetInstance(
            data->_trackerPrefab->Prototype().Get<QuestMapMarkerTracker>(), MapManager::Instance->Overlay(), false);
        // Both sign and arrow get their target before they are activated, so neither appears with
        // an old one.
        marker.Sign->SetQuest(target);
        marker.Sign->Owner().SetActive(true);
        // Main quests have an edge parent of their own; the other types share the second.
        const auto& edge = quest->questType == QuestType::Main ? _mainQuestMinimapArrowParent : _sideQuestMinimapArrowParent;
        marker.Arrow = PoolManager::Instance->GetInstance(data->_arrowPrefab->Prototype().Get<MinimapArrowTracker>(), edge, false);
        marker.Arrow->SetQuest(target);
        marker.Arrow->Owner().SetActive(true);
        _active.push_back(marker);
    }
}

void QuestMinimapMarkerManager::CleanUp(const QuestSystem::Quest& quest) {
    // The test also does the returning, which works because erase_if asks once for each entry. A
    // quest with three targets has three entries, and all of them go in this one call.
    std::erase_if(_active, [&quest](const Marker& marker) {
        if (marker.QuestId != quest.id) return false;
        // A sign or arrow that is already gone is skipped, and its entry is still dropped.
        if (marker.Sign) marker.Sign->Return();
        if (marker.Arrow) marker.Arrow->Return();
        return true;
    });
}

void QuestMinimapMarkerManager::OnQuestProgressed(Quest quest) {
    if (!QuestManager::IsQuestTracked(quest)) return;
    // The order matters: the old markers go first, then Setup adds those of the part that is
    // active now. If the quest is no longer active, Setup adds nothing and the markers are gone.
    CleanUp(*quest);
    Setup(quest);
}

void QuestMinimapMarkerManager::OnRequirementChanged(Engine::Shared<QuestSystem::QuestPartRequirement> requirement) {
    // One changed requirement rebuilds the whole quest, so its targets are gathered afresh.
    OnQuestProgressed(::Services::Instance->QuestManager->GetQuest(requirement->questPart->quest->id));
}

void QuestMinimapMarkerManager::OnTrackedSideQuestChanged(Quest previous, Quest current) {
    // Calls CleanUp directly, because OnQuestProgressed ignores untracked quests and would leave
    // the previous one's markers standing. Either quest may be null, when nothing was tracked
    // before or nothing is now.
    if (previous) CleanUp(*previous);
    if (current) Setup(current);
}

}
