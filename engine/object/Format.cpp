/*
 * Writes values as text, fills numbered places in a pattern and suggests the nearest known name
 * for a mistyped one. The functions keep no state between calls.
 */
#include "engine/object/Format.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

namespace Engine {

namespace {

template <class T>
std::string Shortest(T value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    // Also catches negative zero, which would otherwise come out as "-0".
    if (value == 0) return "0";
    char text[64];
    const double magnitude = std::fabs(static_cast<double>(value));
    // Without a precision, to_chars writes the fewest digits that read back as the same value, so
    // a float 0.1 stays "0.1". Scientific form outside this range keeps the text within the
    // buffer: 1e300 in fixed form would need 301 digits.
    const auto form = magnitude >= 1e-5 && magnitude < 1e15 ? std::chars_format::fixed : std::chars_format::scientific;
    return {text, std::to_chars(text, text + sizeof text, value, form).ptr};
}

}

std::string ToText(bool value) { return value ? "True" : "False"; }
std::string ToText(std::int64_t value) { return std::to_string(value); }
std::string ToText(std::uint64_t value) { return std::to_string(value); }
std::string ToText(float value) { return Shortest(value); }
std::string ToText(double value) { return Shortest(value); }

std::string FormatTexts(std::string_view pattern, std::span<const std::string> arguments) {
    std::string text;
    text.reserve(pattern.size() + arguments.size() * 8);
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if ((c == '{' || c == '}') && i + 1 < pattern.size() && pattern[i + 1] == c) {
            text += c;
            ++i;
            continue;
        }
        if (c == '{') {
            std::size_t index = 0;
            const char* end = pattern.data() + pattern.size();
            const auto [after, error] = std::from_chars(pattern.data() + i + 1, end, index);
            // A place without an argument stays as written: with one argument "x", the pattern
            // "{0} of {5}" becomes "x of {5}".
            if (error == std::errc() && after != end && *after == '}' && index < arguments.size()) {
                text += arguments[index];
                // Lands on the closing brace, which the loop then steps over. Inserted text is not
                // searched for places again.
                i = static_cast<std::size_t>(after - pattern.data());
                continue;
            }
        }
        text += c;
    }
    return text;
}

// Counts the single-letter insertions, deletions and changes between two names, ignoring case. One
// row of the table is enough, as diagonal saves the cell that is about to be overwritten.
std::string DidYouMean(std::string_view written, const std::vector<std::string>& names) {
    const auto distance = [&](const std::string& name) {
        std::vector<std::size_t> row(name.size() + 1);
        for (std::size_t i = 0; i < row.size(); ++i) row[i] = i;
        for (std::size_t a = 1; a <= written.size(); ++a) {
            std::size_t diagonal = std::exchange(row[0], a);
            for (std::size_t b = 1; b <= name.size(); ++b) {
                const std::size_t change = diagonal +
                    (std::tolower(static_cast<unsigned char>(written[a - 1])) != std::tolower(static_cast<unsigned char>(name[b - 1])));
                diagonal = row[b];
                row[b] = std::min({change, row[b] + 1, row[b - 1] + 1});
            }
        }
        return row.back();
    };
    const std::string* nearest = nullptr;
    // The distance must stay below this: "Clsoe" has five letters, so the limit is 3, and "Close"
    // at distance 2 is suggested. On a tie the earlier name stays.
    std::size_t least = written.size() / 3 + 2;
    for (const std::string& name : names)
        if (const std::size_t d = distance(name); d < least) {
            least = d;
            nearest = &name;
        }
    return nearest ? "; did you mean \"" + *nearest + "\"?" : "";
}

}
