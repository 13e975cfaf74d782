#pragma once
#include <string>
#include <string_view>

namespace Engine {
struct Color;
}

// Texts and the tags of rich text.
namespace Util::ExtensionMethods::StringExtensions {

// Takes out every occurrence, also those that only form when an earlier one is gone.
std::string Remove(std::string input, std::string_view value, bool ignoresCase = false);
// For texts that players wrote: tags in it are shown as they stand, and it can't end its own protection.
std::string NoParse(std::string input);
// "TwoWords" becomes "Two Words".
std::string SplitPascalCase(const std::string& input);
std::string AddColorTag(const std::string& input, const Engine::Color& color);
std::string AddColorTag(const std::string& input, const std::string& hexColor);
// The colour of numbers and names within descriptions.
std::string AddHighlight(const std::string& input);

}
