#pragma once
#include "engine/object/DateTime.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// How a language writes numbers and dates. Most texts use the selected language's; logs and rules use the invariant one.
class Culture {
public:
    explicit Culture(std::string localeCode);
    static const Culture& Invariant();
    static const Culture& Device();  // the phone's own settings
    static const Culture& Of(const std::string& localeCode);

    const std::string& Code() const { return _code; }
    const std::string& DecimalSign() const { return _decimalSign; }
    std::string ShortDate(const DateTime& date) const;
    std::string ShortTime(const DateTime& time) const;
    std::string ToUpper(std::string_view text) const;
    std::string ToLower(std::string_view text) const;
    std::string NativeName() const;   // "Deutsch"
    std::string EnglishName() const;  // "German"

private:
    std::string _code, _decimalSign = ".";
};

// Numbers by pattern: "0.0", "0.##", "#.#", "+0.#;-0.#;0" (positive; negative; zero), "0%"; "F" and "P" (percent)
// with a number of decimals, else two: "F2", "P0".
// Halves round away from zero, on the shortest decimal form of the number; one that rounds to zero uses the third section.
std::string FormatNumber(float value, std::string_view pattern, const Culture& culture = Culture::Invariant());
std::string FormatNumber(double value, std::string_view pattern, const Culture& culture = Culture::Invariant());

// "HH:mm", and hours, minutes, seconds of a length of time, without its days.
std::string FormatHoursAndMinutes(const DateTime& time);
std::string FormatClock(TimeSpan span);

// Invariant, blanks around allowed. None when the text is something else.
std::optional<int> ParseInt(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);
std::optional<bool> ParseBool(std::string_view text);  // "true", "False"

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
// Nothing to read: blanks of any alphabet, and what can't be seen at all. Also true for no text.
bool IsBlank(std::string_view text);
// Length limits of names and passwords count these units.
int Utf16Length(std::string_view text);

}
