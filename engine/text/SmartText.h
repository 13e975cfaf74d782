#pragma once
#include "engine/object/Ref.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace Engine {

class Component;
class Culture;

// What a text can be told: a number, a text, a bool, an enumeration's number, or a component whose properties it names.
class SmartArgument {
public:
    SmartArgument() = default;
    template <class T>
        requires(std::is_integral_v<T> || std::is_enum_v<T>)
    SmartArgument(T value) {
        if constexpr (std::is_same_v<T, bool>) Value = value;
        else Value = static_cast<std::int64_t>(value);
    }
    SmartArgument(float value) : Value(value) {}
    SmartArgument(double value) : Value(value) {}
    SmartArgument(std::string value) : Value(std::move(value)) {}
    SmartArgument(std::string_view value) : Value(std::string(value)) {}
    SmartArgument(const char* value) : Value(std::string(value)) {}
    template <class T>
        requires std::is_base_of_v<Component, T>
    SmartArgument(const Ref<T>& component) : Value(Ref<Component>(component)) {}

    std::variant<std::monostate, bool, std::int64_t, float, double, std::string, Ref<Component>> Value;
};

// Fills the placeholders of a text:
//     {0}                             an argument; floats with two decimals at most
//     {0:0.0}                         with a number pattern
//     {0:plural:one wolf|{} wolves}   by the rules of the language; {} is the number itself
//     {0:choose(0|1|2):none|one|two}  by value; one more text than values stands for all others
//     {Tier}                          a property of an argument that is a component
//     {hi}                            whatever a source answers to the name
// "{{" is a brace. A placeholder that nobody can fill raises FormatError.
std::string FormatSmart(std::string_view pattern, std::span<const SmartArgument> arguments, const Culture& culture);

// Sources are asked by name, in the order in which they were added; they answer or pass.
using SmartSource = std::optional<SmartArgument> (*)(std::string_view selector);
void AddSmartSource(SmartSource source);
void ClearSmartSources();
// Of the first source that knows the name.
std::optional<SmartArgument> AskSmartSources(std::string_view selector);

}
