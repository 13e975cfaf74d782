#pragma once
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

// How values look in logs, breadcrumbs and analytics, whatever the player's language: "True", 0.1, 12.
std::string ToText(bool value);
std::string ToText(std::int64_t value);
std::string ToText(std::uint64_t value);
std::string ToText(float value);  // the shortest form that reads back equal, with "." and without exponent up to 15 digits
std::string ToText(double value);
inline std::string ToText(std::string_view value) { return std::string(value); }
inline std::string ToText(const std::string& value) { return value; }
inline std::string ToText(const char* value) { return value ? value : ""; }

namespace Detail {
template <class T>
std::string ArgumentText(const T& value) {
    if constexpr (std::is_same_v<T, bool>) return ToText(value);
    else if constexpr (std::is_enum_v<T>) return ToText(static_cast<std::int64_t>(value));  // names: pass EnumName(value)
    else if constexpr (std::is_integral_v<T> && std::is_signed_v<T>) return ToText(static_cast<std::int64_t>(value));
    else if constexpr (std::is_integral_v<T>) return ToText(static_cast<std::uint64_t>(value));
    else return ToText(value);
}
}

// Replaces {0}, {1}, ... by the given texts. "{{" stands for a brace; an unknown number stays as it is.
std::string FormatTexts(std::string_view pattern, std::span<const std::string> arguments);

template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    if constexpr (sizeof...(Arguments) == 0) return std::string(pattern);
    else {
        const std::string texts[] = {Detail::ArgumentText(arguments)...};
        return FormatTexts(pattern, texts);
    }
}

// "; did you mean "x"?" when one of the names is close to the one that was written, else empty.
std::string DidYouMean(std::string_view written, const std::vector<std::string>& names);

}
