/*
 * Keeps callbacks under a quest's id, or under the ids of a quest and its part, and calls those of
 * one key when that quest or part changes. Registering creates a missing entry, while removing and
 * invoking only look for one. Both maps are shared by the whole program and are emptied in the
 * startup wave Resets.
 */
#include "game/world/scripting/QuestEventsManager.h"

#include "engine/object/Startup.h"

#include <map>

namespace World::ConditionalEvents {

static std::map<int, Engine::Event<>> questEvents;
static std::map<std::pair<int, int>, Engine::Event<>> questPartEvents;  // by quest and part

// type_identity_t keeps the key out of template deduction, so Key comes from the map alone and
// callers can pass a pair in braces.
template <class Key>
static void Remove(std::map<Key, Engine::Event<>>& events, const std::type_identity_t<Key>& key, const Engine::Handler<>& callback) {
    if (const auto found = events.find(key); found != events.end()) found->second.Remove(callback);
}
template <class Key>
static void Invoke(const std::map<Key, Engine::Event<>>& events, const std::type_identity_t<Key>& key) {
    // A change that nobody waits for ends here, without the empty entry that operator[] would
    // create.
    if (const auto found = events.find(key); found != events.end()) found->second.Invoke();
}

using Manager = QuestEventsManager;
void Manager::RegisterQuestListener(int questId, Engine::Handler<> callback) { questEvents[questId].Add(std::move(callback)); }
void Manager::RemoveQuestListener(int questId, const Engine::Handler<>& callback) { Remove(questEvents, questId, callback); }
void Manager::RegisterQuestPartListener(int questId, int questPartId, Engine::Handler<> callback) {
    questPartEvents[{questId, questPartId}].Add(std::move(callback));
}
void Manager::RemoveQuestPartListener(int questId, int questPartId, const Engine::Handler<>& callback) {
    Remove(questPartEvents, {questId, questPartId}, callback);
}
void Manager::InvokeQuestChanged(int questId) { Invoke(questEvents, questId); }
void Manager::InvokeQuestPartChanged(int questId, int questPartId) { Invoke(questPartEvents, {questId, questPartId}); }

// Callbacks still registered are dropped without being called; whoever wants news afterwards has
// to register again.
void Manager::Init() {
    questEvents.clear();
    questPartEvents.clear();
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &Manager::Init);

}
