#pragma once
#include <string>
#include <type_traits>
#include <variant>

namespace Engine {

// What dialogue scripts compute with: a bool, a number or a text. A variable that nobody has written yet is nothing, and reads as
// false, 0 or "", whatever is asked for.
class DialogueValue {
public:
    DialogueValue() = default;
    DialogueValue(bool value) : _data(value) {}
    template <class T>
        requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
    DialogueValue(T value) : _data(static_cast<double>(value)) {}
    DialogueValue(std::string value) : _data(std::move(value)) {}
    DialogueValue(const char* value) : _data(std::string(value)) {}

    bool IsNothing() const { return _data.index() == 0; }
    const bool* Bool() const { return std::get_if<bool>(&_data); }
    const double* Number() const { return std::get_if<double>(&_data); }
    const std::string* Text() const { return std::get_if<std::string>(&_data); }

    // As the kind that is needed: words of a command are texts, so a text may say a number or a bool. Anything else raises FormatError.
    bool AsBool() const;
    double AsNumber() const;
    float AsFloat() const { return static_cast<float>(AsNumber()); }
    int AsInt() const;  // whole numbers only
    // As a line shows it, in every language: 12, 0.5, True.
    std::string ToText() const;

    bool operator==(const DialogueValue&) const = default;

private:
    std::variant<std::monostate, bool, double, std::string> _data;
};

}
