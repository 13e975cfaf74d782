#pragma once
#include "engine/object/Object.h"
#include "engine/object/Shared.h"

#include <vector>

namespace QuestSystem {
class Quest;
class QuestPart;
class QuestPartRequirement;
}

namespace Map {

// A place to which the current part of a quest leads.
struct QuestTarget {
    Engine::Shared<QuestSystem::QuestPart> Part;
    Engine::Shared<QuestSystem::QuestPartRequirement> Requirement;  // that this place is for, or none
    Engine::Ref<Engine::Object> Place;

    // That of the part itself, or those of what it still waits for. Places that aren't loaded don't count.
    static std::vector<QuestTarget> Of(const Engine::Shared<QuestSystem::QuestPart>& part);
    const QuestSystem::Quest& Quest() const;
    // There the quest ends: its sign is a question mark.
    bool IsLastPart() const;
};

}
