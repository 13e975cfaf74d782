#pragma once
#include "engine/object/Event.h"

namespace World::ConditionalEvents {

// Tells whoever waits for one quest, or one part of it, that it has changed. What concerns all quests is the signal QuestProgressed.
class QuestEventsManager {
public:
    static void RegisterQuestListener(int questId, Engine::Handler<> callback);
    static void RemoveQuestListener(int questId, const Engine::Handler<>& callback);
    static void RegisterQuestPartListener(int questId, int questPartId, Engine::Handler<> callback);
    static void RemoveQuestPartListener(int questId, int questPartId, const Engine::Handler<>& callback);

    // At once, in the order in which they came. The quest's state is the new one already.
    static void InvokeQuestChanged(int questId);
    static void InvokeQuestPartChanged(int questId, int questPartId);
    static void Init();
};

}
