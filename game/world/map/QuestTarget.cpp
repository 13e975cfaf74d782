/*
 * Works out where a quest part leads now, from its own marker and those of its unmet requirements,
 * leaving out a place that its guid doesn't find.
 */
#include "game/world/map/QuestTarget.h"

#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"

namespace Map {

std::vector<QuestTarget> QuestTarget::Of(const Engine::Shared<QuestSystem::QuestPart>& part) {
    std::vector<QuestTarget> targets;
    if (part->HasQuestMarker())
        if (const auto place = part->guidMarker.Get()) targets.push_back({part, nullptr, place});
    // Any other mechanic ends here, with the part's own place at most.
    if (part->progressMechanic != QuestSystem::ProgressMechanic::Automatic) return targets;
    for (const auto& requirement : part->questPartRequirements) {
        if (!requirement->hasQuestMarker || requirement->EvaluateQuestPartRequirement(true)) continue;
        if (const auto place = requirement->guidMarker.Get()) targets.push_back({part, requirement, place});
    }
    return targets;
}

const QuestSystem::Quest& QuestTarget::Quest() const { return *Part->quest; }

// With three parts, index 2 gives 2 + 1 == 3, so that one is the last.
bool QuestTarget::IsLastPart() const { return Quest().GetQuestPartIndex(Part->id) + 1 == static_cast<int>(Quest().questParts.size()); }

}
