/*
 * Edits text and wraps it in rich text tags. NoParse uses Remove to strip the very tags that it
 * then puts around the text, and AddHighlight is AddColorTag with a fixed colour. Letters are
 * handled one char at a time.
 */
#include "game/util/StringExtensions.h"

#include "game/util/ColorExtensions.h"

#include <algorithm>
#include <cctype>

namespace Util::ExtensionMethods::StringExtensions {

static bool IsSame(char a, char b, bool ignoresCase) {
    // A char can be negative, which tolower must not be given, hence the casts.
    return a == b || (ignoresCase && std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b)));
}

std::string Remove(std::string input, std::string_view value, bool ignoresCase) {
    if (value.empty()) return input;
    // One pass with a stack finds the same as searching anew after each removal: a match is complete at its last letter.
    std::string kept;
    kept.reserve(input.size());
    for (const char c : input) {
        kept += c;
        if (kept.size() < value.size()) continue;
        const std::size_t start = kept.size() - value.size();
        // Only the end of kept can hold a new match. Taking "ab" out of "aabb", kept grows to
        // "aab", shrinks to "a", grows to "ab" and ends empty.
        if (std::equal(value.begin(), value.end(), kept.begin() + static_cast<std::ptrdiff_t>(start),
                [&](char a, char b) { return IsSame(a, b, ignoresCase); }))
            kept.resize(start);
    }
    return kept;
}

std::string NoParse(std::string input) {
    // Taking out one tag can join the pieces of the other.
    for (std::size_t before = input.size() + 1; input.size() < before;) {
        // Another pass follows as long as the last one shortened the text.
        before = input.size();
        input = Remove(Remove(std::move(input), "<noparse>", true), "</noparse>", true);
    }
    return "<noparse>" + input + "</noparse>";
}

std::string SplitPascalCase(const std::string& input) {
    std::string result;
    const auto isUpper = [](char c) { return std::isupper(static_cast<unsigned char>(c)) != 0; };
    for (std::size_t i = 0; i < input.size(); ++i) {
        // Runs of capitals stay together: "someHTTPCall" becomes "Some HTTPCall".
        if (i > 0 && isUpper(input[i]) && !isUpper(input[i - 1])) result += ' ';
        result += i == 0 ? static_cast<char>(std::toupper(static_cast<unsigned char>(input[0]))) : input[i];
    }
    return result;
}

std::string AddColorTag(const std::string& input, const Engine::Color& color) {
    return ColorExtensions::ToTmpTag(color) + input + "</color>";
}
// Takes the digits without the leading #, which is added here.
std::string AddColorTag(const std::string& input, const std::string& hexColor) { return "<#" + hexColor + ">" + input + "</color>"; }
std::string AddHighlight(const std::string& input) { return AddColorTag(input, "FFDA72"); }

}
