/*
 * Keeps the variables of the dialogues in the save, and beside them the visited nodes and the
 * kills counted for quests. Variables lie in three maps by type, and a lookup by name goes through
 * floats, then strings, then booleans. SetValue writes to the map of its argument's type and tells
 * YarnVariableEventsManager. A save must be loaded before these methods are used; Contains alone
 * checks for that.
 */
#include "engine/object/Error.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/util/IntExtensions.h"
#include "game/world/scripting/YarnVariableEventsManager.h"

#include <algorithm>

namespace Core {

using ::World::ConditionalEvents::YarnVariableEventsManager;

// A missing name gives false and a default value. A name found under another type throws, so a
// caller who isn't sure asks IsValueOfType first. The first map that has the name decides, so a
// name should keep one type: SetValue doesn't look into the other maps.
template <class T>
bool SaveManager::TryGetValue(const std::string& name, T& value) const {
    // The choice has to be made while compiling, since a text can't be assigned to a float and the
    // function wouldn't compile for that type.
    const auto take = [&](const auto* found) {
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(*found)>, T>) value = *found;
        else throw Engine::InvalidOperationError("the variable " + name + " has another type");
        return true;
    };
    if (const float* number = SaveDataDTO->YarnFloats->Find(name)) return take(number);
    if (const std::string* text = SaveDataDTO->YarnStrings->Find(name)) return take(text);
    if (const bool* flag = SaveDataDTO->YarnBooleans->Find(name)) return take(flag);
    value = T();
    return false;
}
// The template's body is only in this file, so other files can link to just these three types.
template bool SaveManager::TryGetValue(const std::string&, float&) const;
template bool SaveManager::TryGetValue(const std::string&, std::string&) const;
template bool SaveManager::TryGetValue(const std::string&, bool&) const;

Engine::DialogueValue SaveManager::FindValue(const std::string& name) const {
    if (const float* number = SaveDataDTO->YarnFloats->Find(name)) return *number;
    if (const std::string* text = SaveDataDTO->YarnStrings->Find(name)) return *text;
    if (const bool* flag = SaveDataDTO->YarnBooleans->Find(name)) return *flag;
    return {};
}

template <>
bool SaveManager::IsValueOfType<float>(const std::string& name) const {
    return SaveDataDTO->YarnFloats->Contains(name);
}
template <>
bool SaveManager::IsValueOfType<std::string>(const std::string& name) const {
    return SaveDataDTO->YarnStrings->Contains(name);
}
template <>
bool SaveManager::IsValueOfType<bool>(const std::string& name) const {
    return SaveDataDTO->YarnBooleans->Contains(name);
}

// Each overload stores first and tells afterwards, so a listener that reads the variable gets the
// new value. Of the three, a bare string literal would pick bool, because a pointer turns into
// bool before it turns into std::string: pass a std::string.
void SaveManager::SetValue(const std::string& name, const std::string& value) {
    (*SaveDataDTO->YarnStrings)[name] = value;
    YarnVariableEventsManager::InvokeStringVariableChanged(name, value);
}
void SaveManager::SetValue(const std::string& name, float value) {
    (*SaveDataDTO->YarnFloats)[name] = value;
    YarnVariableEventsManager::InvokeFloatVariableChanged(name, value);
}
void SaveManager::SetValue(const std::string& name, bool value) {
    (*SaveDataDTO->YarnBooleans)[name] = value;
    YarnVariableEventsManager::InvokeBoolVariableChanged(name, value);
}

// Empties the variables only, without telling listeners. Visited nodes and quests stay.
void SaveManager::Clear() {
    SaveDataDTO->YarnStrings->Clear();
    SaveDataDTO->YarnFloats->Clear();
    SaveDataDTO->YarnBooleans->Clear();
}

bool SaveManager::Contains(const std::string& name) const {
    return SaveDataDTO && (IsValueOfType<std::string>(name) || IsValueOfType<bool>(name) || IsValueOfType<float>(name));
}

// Goes through SetValue, so listeners hear of each variable, and may see the later ones still
// unset. Without clearFirst the two sets are merged: a=1, b=2 in the save and b=3 given make a=1,
// b=3.
void SaveManager::SetAllVariables(const Variables& variables, bool clearFirst) {
    if (clearFirst) Clear();
    for (const auto& [name, value] : variables.Floats) SetValue(name, value);
    for (const auto& [name, value] : variables.Texts) SetValue(name, value);
    for (const auto& [name, value] : variables.Bools) SetValue(name, value);
}

SaveManager::Variables SaveManager::GetAllVariables() const {
    return {*SaveDataDTO->YarnFloats, *SaveDataDTO->YarnStrings, *SaveDataDTO->YarnBooleans};
}

bool SaveManager::HasVisitedNode(const std::string& node) const {
    const auto& nodes = *SaveDataDTO->visitedNodes;
    return std::find(nodes.begin(), nodes.end(), node) != nodes.end();
}
// The check keeps each node in the list just once, however often it is visited.
void SaveManager::SetHasVisitedNode(const std::string& node) {
    if (!HasVisitedNode(node)) SaveDataDTO->visitedNodes->push_back(node);
}

// Counts only for a quest that is active now; for others the kill is dropped.
void SaveManager::DefeatedEnemyForQuest(int questId, int, ::Character::NpcID npc) {
    auto* quest = SaveDataDTO->activeQuests->Find(questId);
    if (!quest) return;
    int& kills = (*quest->DefeatedEnemies)[npc];
    kills = ::Util::ExtensionMethods::IntExtensions::AddWithinLimits(kills, 1);
}
// With a target of 5, 4 kills give false, 5 and 6 true. An inactive quest or an enemy without a
// count gives false, whatever the target.
bool SaveManager::HasCompletedEnemyKillTarget(int questId, ::Character::NpcID npc, int targetCount) const {
    const auto* quest = SaveDataDTO->activeQuests->Find(questId);
    const int* count = quest ? quest->DefeatedEnemies->Find(npc) : nullptr;
    return count && *count >= targetCount;
}

}
