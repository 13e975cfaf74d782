#pragma once
#include "engine/dialogue/DialogueValue.h"
#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "engine/routine/Routine.h"
#include "engine/scene/ContentNames.h"

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Engine {

// The commands and functions that dialogue scripts may call. The game names them once, before any script is read:
//
//     void RegisterActions(Engine::DialogueActions& actions) {
//         actions.AddCommand("fade_out", &FadeOut, {0.5f});         // the last value is used when the script leaves it out
//         actions.AddFunction("get_player_gold", &GetPlayerGold);
//     }
//     Engine::DialogueActions::AddRegistration(&RegisterActions);   // at the game's start
//
// A command that gives back a routine holds the talk until it ends. Parameters are int, float, bool, std::string; a scene object
// or one of its components, written as the object's name; an optional object, which may be missing; a ContentName, which must name
// something of its kind; and, as the last one, a list that takes all remaining texts.
class DialogueActions {
public:
    using Arguments = std::span<const DialogueValue>;
    using Registration = void (*)(DialogueActions&);

    // What both kinds know about their parameters.
    struct Signature {
        std::vector<void (*)(const DialogueValue&)> Checks;  // raise an error for a value that can never fit
        std::vector<DialogueValue> Defaults;                 // of the last parameters
        bool TakesRest = false;

        // For the script's reader: raises FormatError. None stands for what is known only when the script runs.
        void Check(const std::string& name, std::span<const std::optional<DialogueValue>> arguments) const;
        std::vector<DialogueValue> WithDefaults(std::vector<DialogueValue> arguments) const;
    };
    struct Command : Signature {
        std::function<Routine(Arguments)> Run;
    };
    struct Function : Signature {
        std::function<DialogueValue(Arguments)> Call;
    };

    template <class Result, class... Parameters>
    void AddCommand(const std::string& name, Result (*method)(Parameters...), std::vector<DialogueValue> defaults = {});
    template <class Result, class... Parameters>
    void AddFunction(const std::string& name, Result (*method)(Parameters...), std::vector<DialogueValue> defaults = {});

    // Raise FormatError for a name that nobody registered.
    const Command& GetCommand(const std::string& name) const;
    const Function& GetFunction(const std::string& name) const;

    std::vector<std::string> Names() const;  // of all commands and functions

    static void AddRegistration(Registration registration);
    static void ClearRegistrations();
    // With all that was registered.
    static DialogueActions Create();

private:
    std::map<std::string, Command> _commands;
    std::map<std::string, Function> _functions;
};

namespace Detail {

Ref<Object> FindDialogueObject(const DialogueValue& name, bool mustExist);
[[noreturn]] void ThrowMissingComponent(const DialogueValue& name);

template <class T>
struct DialogueParameter;
template <>
struct DialogueParameter<int> {
    static int Read(const DialogueValue& value) { return value.AsInt(); }
    static void Check(const DialogueValue& value) { value.AsInt(); }
};
template <>
struct DialogueParameter<float> {
    static float Read(const DialogueValue& value) { return value.AsFloat(); }
    static void Check(const DialogueValue& value) { value.AsNumber(); }
};
template <>
struct DialogueParameter<bool> {
    static bool Read(const DialogueValue& value) { return value.AsBool(); }
    static void Check(const DialogueValue& value) { value.AsBool(); }
};
template <>
struct DialogueParameter<std::string> {
    static std::string Read(const DialogueValue& value) { return value.ToText(); }
    static void Check(const DialogueValue&) {}
};
template <class Value, const NameKind& Kind>
struct DialogueParameter<ContentName<Value, Kind>> {
    static ContentName<Value, Kind> Read(const DialogueValue& value) { return DialogueParameter<Value>::Read(value); }
    static void Check(const DialogueValue& value) {
        DialogueParameter<Value>::Check(value);
        ContentNames::Expect(Kind, value.ToText());
    }
};
template <class T>
struct DialogueParameter<std::vector<T>> : DialogueParameter<T> {};
struct DialogueObjectParameter {
    static void Check(const DialogueValue& value) { ContentNames::Expect(ObjectNames, value.ToText()); }
};
template <>
struct DialogueParameter<std::optional<Ref<Object>>> : DialogueObjectParameter {
    static std::optional<Ref<Object>> Read(const DialogueValue& value) {
        const auto found = FindDialogueObject(value, false);
        return found ? std::optional(found) : std::nullopt;
    }
};
template <class T>
struct DialogueParameter<Ref<T>> : DialogueObjectParameter {
    static Ref<T> Read(const DialogueValue& value) {
        if constexpr (std::is_same_v<T, Object>) return FindDialogueObject(value, true);
        else {
            // Others may have that name, too: a place on a stage, or a bar of the interface.
            for (const auto& each : FindAll<T>(false))
                if (each->Owner().Name() == value.ToText()) return each;
            FindDialogueObject(value, true);
            ThrowMissingComponent(value);
        }
    }
};

template <class T>
inline constexpr bool TakesDialogueRest = false;
template <class T>
inline constexpr bool TakesDialogueRest<std::vector<T>> = true;

template <class Parameter>
Parameter ReadDialogueArgument(DialogueActions::Arguments arguments, std::size_t index) {
    if constexpr (TakesDialogueRest<Parameter>) {
        Parameter rest;
        for (; index < arguments.size(); ++index) rest.push_back(DialogueParameter<typename Parameter::value_type>::Read(arguments[index]));
        return rest;
    } else return DialogueParameter<Parameter>::Read(arguments[index]);
}

template <class... Parameters>
DialogueActions::Signature DialogueSignature(std::vector<DialogueValue> defaults) {
    return {{&DialogueParameter<std::remove_cvref_t<Parameters>>::Check...}, std::move(defaults),
        (TakesDialogueRest<std::remove_cvref_t<Parameters>> || ...)};
}

template <class Result, class... Parameters, std::size_t... Indices>
Result CallFromDialogue(
    Result (*method)(Parameters...), [[maybe_unused]] DialogueActions::Arguments arguments, std::index_sequence<Indices...>) {
    return method(ReadDialogueArgument<std::remove_cvref_t<Parameters>>(arguments, Indices)...);
}

}

template <class Result, class... Parameters>
void DialogueActions::AddCommand(const std::string& name, Result (*method)(Parameters...), std::vector<DialogueValue> defaults) {
    _commands[name] = {Detail::DialogueSignature<Parameters...>(std::move(defaults)), [method](Arguments arguments) -> Routine {
                           if constexpr (std::is_same_v<Result, Routine>)
                               return Detail::CallFromDialogue(method, arguments, std::index_sequence_for<Parameters...>());
                           else {
                               Detail::CallFromDialogue(method, arguments, std::index_sequence_for<Parameters...>());
                               return Routine();
                           }
                       }};
}

template <class Result, class... Parameters>
void DialogueActions::AddFunction(const std::string& name, Result (*method)(Parameters...), std::vector<DialogueValue> defaults) {
    _functions[name] = {Detail::DialogueSignature<Parameters...>(std::move(defaults)), [method](Arguments arguments) -> DialogueValue {
                            return Detail::CallFromDialogue(method, arguments, std::index_sequence_for<Parameters...>());
                        }};
}

}
