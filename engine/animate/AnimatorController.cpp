/*
 * Turns a written controller into the lists that an animator runs on, and conditions into text and
 * back. Once the fields are read, Prepare takes over the lists of the base, adds or replaces
 * parameters and states, puts in the clips and then resolves names to indices. A name that leads
 * nowhere raises FormatError, so those who run the controller can use the indices of its
 * transitions without searching by name.
 */
#include "engine/animate/AnimatorController.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"

#include <charconv>
#include <sstream>

REFLECT_ENUM(Engine::ParameterKind, Float, Int, Bool, Trigger)

REFLECT(Engine::AnimatorTransition)
    FIELD(To)
    FIELD(When)
    FIELD(After)
    FIELD(Blend)
    FIELD(KeepsTime)
END

REFLECT(Engine::AnimatorState)
    FIELD(Clip)
    FIELD(Speed)
    FIELD(SpeedParameter)
    FIELD(Transitions)
END

REFLECT(Engine::AnimatorController, Engine::AssetObject)
    FIELD_AS(_base, "Base")
    FIELD_AS(_clips, "Clips")
    FIELD_AS(_writtenParameters, "Parameters")
    FIELD_AS(_writtenStates, "States")
    FIELD_AS(_fromAnywhere, "FromAnywhere")
    AFTER_READING(Prepare)
END

namespace Engine {

// Gives bools as 1 and 0. The whole text must be a number: "0.1x" is refused, not read as 0.1.
static float ToNumber(std::string_view text) {
    if (text == "true") return 1;
    if (text == "false") return 0;
    float number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) throw FormatError("\"" + std::string(text) + "\" is no number");
    return number;
}

static std::vector<std::string> Words(std::string_view text) {
    std::istringstream stream{std::string(text)};
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(std::move(word));
    return words;
}

std::string TextForm<AnimatorCondition>::ToText(const AnimatorCondition& condition) {
    std::string text;
    for (const auto& test : condition.Tests) {
        if (!text.empty()) text += " and ";
        if (test.Comparison == '!') text += "not " + test.Parameter;
        else
            text += test.Comparison == '?' ? test.Parameter
                                           : Format("{0} {1} {2}", test.Parameter, std::string(1, test.Comparison), test.Value);
    }
    return text;
}

// Takes one test per round, with i left on the "and" that the loop then steps over. In "not flying
// and movementSpeed > 0.1" the first round reads "not" and "flying" and stops at word 2; the
// second starts at word 3 and ends at 6, the end. Signs need spaces around them, or they are read
// as part of the name. An empty text gives no tests.
AnimatorCondition TextForm<AnimatorCondition>::FromText(std::string_view text) {
    const auto words = Words(text);
    const auto word = [&](std::size_t i) { return i < words.size() ? words[i] : std::string(); };
    AnimatorCondition condition;
    for (std::size_t i = 0; i < words.size(); ++i) {  // over "and"
        AnimatorCondition::Test test{.Parameter = word(i++), .Comparison = '?', .Value = 0};
        if (test.Parameter == "not") {
            test.Parameter = word(i++);
            test.Comparison = '!';
        } else if (const std::string sign = word(i); sign == "<" || sign == ">" || sign == "=") {
            test.Comparison = sign[0];
            test.Value = ToNumber(word(i + 1));
            i += 2;
        }
        // Refuses a missing name, two tests without "and" between them, and an "and" with nothing
        // behind it.
        if (test.Parameter.empty() || (i < words.size() && words[i] != "and") || i + 1 == words.size())
            throw FormatError("\"" + std::string(text) + "\" is no condition like \"isTalking and not flying and movementSpeed > 0.1\"");
        condition.Tests.push_back(std::move(test));
    }
    return condition;
}

template <class T>
static int IndexOf(const std::vector<T>& list, int hash) {
    for (std::size_t i = 0; i < list.size(); ++i)
        if (list[i].Hash == hash) return static_cast<int>(i);
    return -1;
}

int AnimatorController::FindParameter(int hash) const { return IndexOf(_parameters, hash); }
int AnimatorController::FindState(int hash) const { return IndexOf(_states, hash); }

void AnimatorController::Resolve(AnimatorTransition& transition) const {
    transition.Target = FindState(StableHash(transition.To));
    if (transition.Target < 0) throw FormatError("there is no state \"" + transition.To + "\"");
    for (auto& test : transition.When.Tests) {
        test.Index = FindParameter(StableHash(test.Parameter));
        if (test.Index < 0) throw FormatError("there is no parameter \"" + test.Parameter + "\"");
    }
}

// The order matters: states must be there before clips are given to them, and all lists must be
// complete before any name is resolved.
void AnimatorController::Prepare() {
    // Counts on the base having been prepared already, as it copies the finished lists and not the
    // written ones.
    if (_base) {
        _parameters = _base->_parameters;
        _states = _base->_states;
        // Those of the base go in front, so they are tried before this controller's own.
        _fromAnywhere.insert(_fromAnywhere.begin(), _base->_fromAnywhere.begin(), _base->_fromAnywhere.end());
    }
    for (const auto& [name, text] : _writtenParameters) {
        const auto words = Words(text);
        // One or two words: "bool true" gives a Bool that starts at 1, "float" alone starts at 0.
        const auto kind = words.empty() || words.size() > 2 ? std::nullopt : ParseEnum<ParameterKind>(words[0], true);
        if (!kind) throw FormatError("\"" + text + "\" is no parameter: write float, int, bool or trigger, and perhaps its first value");
        _parameters.push_back({name, StableHash(name), *kind, words.size() > 1 ? ToNumber(words[1]) : 0});
    }
    for (const auto& [name, state] : _writtenStates) {
        const int hash = StableHash(name), known = FindState(hash);
        // A state of the same name replaces that of the base as a whole, with its transitions, but
        // keeps its place, so the order of the states stays.
        if (known >= 0) _states[static_cast<std::size_t>(known)] = {state, name, hash};
        else _states.push_back({state, name, hash});
    }
    for (const auto& [name, clip] : _clips) {
        const int state = FindState(StableHash(name));
        if (state < 0) throw FormatError("there is no state \"" + name + "\" to give a clip");
        _states[static_cast<std::size_t>(state)].Clip = clip;
    }
    if (_states.empty()) throw FormatError("a controller needs a state");
    // States taken from the base are resolved again too, against the lists of this controller.
    for (auto& state : _states) {
        for (auto& transition : state.Transitions) Resolve(transition);
        if (state.SpeedParameter.empty()) continue;
        state.SpeedIndex = FindParameter(StableHash(state.SpeedParameter));
        if (state.SpeedIndex < 0) throw FormatError("there is no parameter \"" + state.SpeedParameter + "\"");
    }
    for (auto& transition : _fromAnywhere) Resolve(transition);
    // Without "Idle" the search gives -1, which becomes 0, the first state; the check above makes
    // sure there is one.
    _startState = std::max(FindState(StableHash("Idle")), 0);
}

}
