/*
 * Keeps the commands and functions that dialogue can call by name. Registrations stand in one list
 * for the whole program, and Create runs them over a new set of actions. For a call, the name is
 * looked up, Check tests the values, and WithDefaults fills in those left out; it relies on a
 * count that Check accepts.
 */
#include "engine/dialogue/DialogueActions.h"

#include "engine/object/Format.h"
#include "engine/object/Scene.h"

#include <algorithm>

namespace Engine {

// Made at first use, so it is ready even for a registration that runs while other statics are
// being set up.
static std::vector<DialogueActions::Registration>& Registrations() {
    static std::vector<DialogueActions::Registration> registrations;
    return registrations;
}

void DialogueActions::AddRegistration(Registration registration) {
    auto& all = Registrations();
    // Adding the same one twice has no effect, so Create runs it once.
    if (std::find(all.begin(), all.end(), registration) == all.end()) all.push_back(registration);
}
void DialogueActions::ClearRegistrations() { Registrations().clear(); }

// Runs them in the order they were added. One added later reaches only sets created after it.
DialogueActions DialogueActions::Create() {
    DialogueActions actions;
    for (const Registration registration : Registrations()) registration(actions);
    return actions;
}

// Serves both maps; the kind is only for the message. An unknown name throws, with a suggestion
// drawn from the known names, so callers always get a valid reference into the map.
template <class Map>
static const auto& Find(const Map& map, const std::string& name, const char* kind) {
    if (const auto found = map.find(name); found != map.end()) return found->second;
    std::vector<std::string> names;
    for (const auto& [known, action] : map) names.push_back(known);
    throw FormatError(Format("there is no {0} \"{1}\"{2}", kind, name, DidYouMean(name, names)));
}
const DialogueActions::Command& DialogueActions::GetCommand(const std::string& name) const { return Find(_commands, name, "command"); }
const DialogueActions::Function& DialogueActions::GetFunction(const std::string& name) const { return Find(_functions, name, "function"); }

// Commands come first, then functions; a name that is both appears twice.
std::vector<std::string> DialogueActions::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, command] : _commands) names.push_back(name);
    for (const auto& [name, function] : _functions) names.push_back(name);
    return names;
}

void DialogueActions::Signature::Check(const std::string& name, std::span<const std::optional<DialogueValue>> arguments) const {
    // Checks has one entry for each parameter, and its last one serves the rest if there is one.
    // Three checks and one default allow 2 to 3 values; if the third takes the rest, 1 or more.
    const std::size_t most = Checks.size(), least = most - Defaults.size() - (TakesRest ? 1 : 0);
    if (arguments.size() < least || (arguments.size() > most && !TakesRest))
        throw FormatError(Format("\"{0}\" takes {1} values, not {2}", name,
            TakesRest           ? Format("{0} or more", least)
                : least == most ? ToText(static_cast<std::int64_t>(most))
                                : Format("{0} to {1}", least, most),
            arguments.size()));
    // An empty value counts towards the number but isn't checked. Values beyond the last check use
    // that one: with three checks, the fifth value goes to the third.
    for (std::size_t i = 0; i < arguments.size(); ++i)
        if (arguments[i]) Checks[std::min(i, most - 1)](*arguments[i]);
}

std::vector<DialogueValue> DialogueActions::Signature::WithDefaults(std::vector<DialogueValue> arguments) const {
    // Defaults belong to the last parameters, the rest not counted. With four parameters, two
    // defaults and three values given, index 2 - (4 - 3) = 1 picks the last default. Fewer values
    // than Check allows would reach before the first default.
    const std::size_t most = Checks.size() - (TakesRest ? 1 : 0);
    while (arguments.size() < most) arguments.push_back(Defaults[Defaults.size() - (most - arguments.size())]);
    return arguments;
}

// Null comes back only when mustExist is false; otherwise an unknown name throws.
Ref<Object> Detail::FindDialogueObject(const DialogueValue& name, bool mustExist) {
    const auto found = FindActiveByName(name.ToText());
    if (!found && mustExist) throw ArgumentError("there is no active object \"" + name.ToText() + "\"");
    return found;
}
void Detail::ThrowMissingComponent(const DialogueValue& name) {
    throw ArgumentError("the object \"" + name.ToText() + "\" isn't of the kind that is needed");
}

}
