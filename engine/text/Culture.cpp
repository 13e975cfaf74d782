/*
 * Formats and parses numbers, dates and letter case, with ICU supplying what depends on the
 * locale. A Culture holds just its code and decimal sign; dates, case and names ask ICU on each
 * call. FormatNumber works on decimal digits of its own: the value becomes a Decimal, its sign
 * picks a section of the pattern, the digits are rounded, and then the text is put together.
 * Parsing goes through std::from_chars and takes no Culture.
 */
#include "engine/text/Culture.h"

#include "engine/object/Application.h"

#include <unicode/datefmt.h>
#include <unicode/dcfmtsym.h>
#include <unicode/timezone.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <memory>

namespace Engine {

static std::string ToUtf8(const icu::UnicodeString& text) {
    std::string utf8;
    text.toUTF8String(utf8);
    return utf8;
}

Culture::Culture(std::string localeCode) : _code(std::move(localeCode)) {
    // The invariant culture keeps "." as its decimal sign without asking ICU, as does a locale
    // whose symbols fail to load.
    if (_code.empty()) return;
    UErrorCode status = U_ZERO_ERROR;
    const icu::DecimalFormatSymbols symbols(icu::Locale(_code.c_str()), status);
    if (U_SUCCESS(status)) _decimalSign = ToUtf8(symbols.getSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol));
}

const Culture& Culture::Invariant() {
    static const Culture culture("");
    return culture;
}
const Culture& Culture::Device() { return Of(Application::Culture()); }
const Culture& Culture::Of(const std::string& localeCode) {
    // Entries are never removed and a std::map doesn't move them, so the references handed out
    // stay valid while others are added.
    static std::map<std::string, Culture> cultures;
    return cultures.try_emplace(localeCode, localeCode).first->second;
}

static std::string FormatDate(
    const DateTime& date, const std::string& code, icu::DateFormat::EStyle dateStyle, icu::DateFormat::EStyle timeStyle) {
    // The invariant culture has no date style of its own here and borrows the English one.
    const std::unique_ptr<icu::DateFormat> format(
        icu::DateFormat::createDateTimeInstance(dateStyle, timeStyle, icu::Locale(code.empty() ? "en" : code.c_str())));
    if (!format) return date.ToIso();
    // The parts as they stand, whatever zone they are meant in.
    format->adoptTimeZone(icu::TimeZone::getGMT()->clone());
    icu::UnicodeString text;
    // The same ticks are relabelled as UTC and shown in GMT, so 14:30 stays 14:30 with no offset
    // applied.
    format->format(static_cast<UDate>(DateTime(date.Ticks(), DateTime::Kind::Utc).UnixMilliseconds()), text);
    return ToUtf8(text);
}
std::string Culture::ShortDate(const DateTime& date) const {
    return FormatDate(date, _code, icu::DateFormat::kShort, icu::DateFormat::kNone);
}
std::string Culture::ShortTime(const DateTime& time) const {
    return FormatDate(time, _code, icu::DateFormat::kNone, icu::DateFormat::kShort);
}

std::string Culture::ToUpper(std::string_view text) const {
    // The locale matters: in Turkish, a small i becomes a capital with a dot.
    return ToUtf8(icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())}).toUpper(icu::Locale(_code.c_str())));
}
std::string Culture::ToLower(std::string_view text) const {
    return ToUtf8(icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())}).toLower(icu::Locale(_code.c_str())));
}

// The first letter is found with moveIndex32, which counts whole characters, so one made of two
// UTF-16 units isn't split.
static std::string DisplayName(const std::string& code, const char* in) {
    const icu::Locale locale(code.c_str());
    icu::UnicodeString name;
    locale.getDisplayName(icu::Locale(in), name);
    // Native names of many languages begin small, which looks odd on a button.
    name.replace(0, name.moveIndex32(0, 1), icu::UnicodeString(name, 0, name.moveIndex32(0, 1)).toUpper(locale));
    return ToUtf8(name);
}
std::string Culture::NativeName() const { return DisplayName(_code, _code.c_str()); }
std::string Culture::EnglishName() const { return DisplayName(_code, "en"); }

// --- numbers ---

namespace {

// A number as its decimal digits: 0.DIGITS x 10^Exponent.
struct Decimal {
    // Trim keeps zeros off both ends. No digits at all means zero, and Exponent is then 0.
    std::string Digits;
    int Exponent = 0;
    bool IsNegative = false;

    // 12.5 is written as 1.25e+01, which gives the digits 125 and Exponent 2, that is 0.125 x
    // 10^2. Starting from the shortest form makes later rounding decimal: 1.005 counts as exactly
    // that, not as the binary value slightly below it.
    template <class T>
    static Decimal Of(T value) {
        Decimal decimal;
        decimal.IsNegative = std::signbit(value);
        char text[64];
        const char* end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific).ptr;
        const std::string_view written(text, static_cast<std::size_t>(end - text));
        const auto e = written.find('e');
        for (const char c : written.substr(0, e))
            if (c != '.') decimal.Digits += c;
        const char* exponent = written.data() + e + 1;
        // std::from_chars takes no plus sign.
        if (*exponent == '+') ++exponent;
        std::from_chars(exponent, end, decimal.Exponent);
        // The written form has its point after the first digit, this one before it.
        ++decimal.Exponent;
        decimal.Trim();
        return decimal;
    }
    // Zeros at the end carry no value. Those at the front do, so each one dropped lowers Exponent:
    // 013 with Exponent 3 becomes 13 with Exponent 2.
    void Trim() {
        while (!Digits.empty() && Digits.back() == '0') Digits.pop_back();
        const auto leading = Digits.find_first_not_of('0');
        if (leading == std::string::npos) {
            Digits.clear();
            Exponent = 0;
        } else {
            Digits.erase(0, leading);
            Exponent -= static_cast<int>(leading);
        }
    }
    void Round(int decimals) {
        // The number of digits that survive: 12.5 without decimals has Exponent 2 and keeps 2 of
        // its 3.
        const int keep = Exponent + decimals;
        if (keep >= static_cast<int>(Digits.size())) return;
        // The value is below a tenth of the last place, as 0.04 without decimals, so it can't
        // round up. A keep of 0 still can: 0.5 becomes 1.
        if (keep < 0) {
            Digits.clear();
            Exponent = 0;
            return;
        }
        const bool isUp = Digits[static_cast<std::size_t>(keep)] >= '5';
        Digits.resize(static_cast<std::size_t>(keep));
        if (isUp) {
            // The extra zero catches a carry through all digits. For 9.96 with one decimal, 99
            // becomes 099 and then 100; with Exponent raised to 2 that is 10.
            Digits.insert(Digits.begin(), '0');
            ++Exponent;
            std::size_t i = Digits.size() - 1;
            while (Digits[i] == '9') Digits[i--] = '0';
            ++Digits[i];
        }
        Trim();
    }
    bool IsZero() const { return Digits.empty(); }
    char At(int place) const {  // 0: the ones; -1: the first decimal
        const int index = Exponent - 1 - place;
        return index >= 0 && index < static_cast<int>(Digits.size()) ? Digits[static_cast<std::size_t>(index)] : '0';
    }
};

// One part of a pattern between semicolons, taken apart into the text around the digits and the
// number of places.
struct Section {
    std::string Before, After;
    int WholeZeros = 0, Decimals = 0, DecimalZeros = 0;
    int Percents = 0;

    explicit Section(std::string_view pattern) {
        bool isAfterPoint = false, hasDigits = false;
        for (const char c : pattern) {
            if (c == '0' || c == '#') {
                hasDigits = true;
                // Counts from the first 0 on, so "#00" and "0#" both ask for at least two whole
                // digits.
                if (!isAfterPoint) WholeZeros += c == '0' || WholeZeros > 0;
                else {
                    ++Decimals;
                    // The last 0 sets the minimum: "0.0#" shows one decimal at least and two at
                    // most.
                    if (c == '0') DecimalZeros = Decimals;
                }
            } else if (c == '.') isAfterPoint = true;
            else {
                // A percent sign is counted for the scaling and also stays in the text.
                if (c == '%') ++Percents;
                (hasDigits ? After : Before) += c;
            }
        }
        HasDigits = hasDigits;
    }
    bool HasDigits = false;
};

// "F" and "P" with their number of decimals, written out; empty for a pattern that is written out already.
std::string NamedPattern(std::string_view pattern) {
    // "F2" becomes "0.00", "P0" becomes "0 %", and "F" alone means two decimals.
    if (pattern.empty() || pattern.size() > 2 || (pattern[0] != 'F' && pattern[0] != 'P')) return {};
    const char decimals = pattern.size() == 2 ? pattern[1] : '2';
    if (decimals < '0' || decimals > '9') return {};
    std::string written = decimals == '0' ? "0" : "0." + std::string(static_cast<std::size_t>(decimals - '0'), '0');
    if (pattern[0] == 'P') written += " %";
    return written;
}

template <class T>
std::string Patterned(T value, std::string_view pattern, const Culture& culture) {
    if (!std::isfinite(value)) return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
    const std::string named = NamedPattern(pattern);
    if (!named.empty()) pattern = named;
    // These views point into pattern or named, both of which outlive them.
    std::vector<std::string_view> sections;
    for (std::string_view rest = pattern;;) {
        const auto end = rest.find(';');
        sections.push_back(rest.substr(0, end));
        if (end == std::string_view::npos) break;
        rest.remove_prefix(end + 1);
    }
    Decimal decimal = Decimal::Of(value);
    // Chosen before rounding, by the sign of the value itself. An empty second section counts as
    // none.
    const bool usesNegative = decimal.IsNegative && !decimal.IsZero() && sections.size() > 1 && !sections[1].empty();
    Section section(sections[usesNegative ? 1 : 0]);
    // Each percent sign multiplies by 100, before rounding: 0.256 with "P0" moves from Exponent 0
    // to 2 and gives "26 %".
    decimal.Exponent += decimal.IsZero() ? 0 : 2 * section.Percents;
    decimal.Round(section.Decimals);
    // Tested again after rounding: -0.04 with "+0.#;-0.#;0" starts in the second section, rounds
    // to zero and ends as "0".
    if (decimal.IsZero()) section = Section(sections.size() > 2 ? sections[2] : sections[0]);
    // A section without places is plain text: with "0;-0;none" zero reads "none".
    if (!section.HasDigits) return section.Before;
    std::string text;
    // Starts at the larger of the number's whole digits and the pattern's zeros. 5 with "00" gives
    // "05", and 0.5 with "#.#" has no whole part and gives ".5".
    for (int place = std::max(decimal.IsZero() ? 0 : decimal.Exponent, section.WholeZeros) - 1; place >= 0; --place)
        text += decimal.At(place);
    std::string decimals;
    // All places are written first, then zeros beyond the required ones are dropped: 2 with "0.##"
    // loses both and the decimal sign with them.
    for (int place = 1; place <= section.Decimals; ++place) decimals += decimal.At(-place);
    while (static_cast<int>(decimals.size()) > section.DecimalZeros && decimals.back() == '0') decimals.pop_back();
    if (!decimals.empty()) text += culture.DecimalSign() + decimals;
    // A negative section brings its own sign, and a number that rounded to zero has none.
    const char* sign = decimal.IsNegative && !decimal.IsZero() && !usesNegative ? "-" : "";
    return sign + section.Before + text + section.After;
}

std::string_view Trimmed(std::string_view text) {
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
    while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
    return text;
}

// The whole text has to be used up: "12x", an empty text and a number too large for T all give
// none.
template <class T>
std::optional<T> Parse(std::string_view text) {
    text = Trimmed(text);
    // std::from_chars refuses a leading plus, so it is removed here, but not from "+-5", which
    // would otherwise pass as -5.
    if (text.starts_with('+') && text.size() > 1 && text[1] != '-') text.remove_prefix(1);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

}

std::string FormatNumber(float value, std::string_view pattern, const Culture& culture) { return Patterned(value, pattern, culture); }
std::string FormatNumber(double value, std::string_view pattern, const Culture& culture) { return Patterned(value, pattern, culture); }

std::string FormatHoursAndMinutes(const DateTime& time) {
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d", time.Hour(), time.Minute());
    return text;
}
std::string FormatClock(TimeSpan span) {
    char text[40];
    // The sign is dropped, so a negative length looks like the positive one.
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", std::abs(span.Hours()), std::abs(span.Minutes()), std::abs(span.Seconds()));
    return text;
}

std::optional<int> ParseInt(std::string_view text) { return Parse<int>(text); }
std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }
std::optional<bool> ParseBool(std::string_view text) {
    const std::string lower = Culture::Invariant().ToLower(Trimmed(text));
    if (lower == "true") return true;
    if (lower == "false") return false;
    return std::nullopt;
}

std::u16string ToUtf16(std::string_view text) {
    const auto units = icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())});
    // Copies the units, since the buffer goes away with the local string.
    return {units.getBuffer(), static_cast<std::size_t>(units.length())};
}
std::string ToUtf8(std::u16string_view text) { return ToUtf8(icu::UnicodeString(text.data(), static_cast<std::int32_t>(text.size()))); }
bool IsBlank(std::string_view text) {
    static constexpr std::u16string_view Others = u"\x00a0\x00ad\u115f\u1160\u1680\u180e\u202f\u205f\u2800\u3000\u3164\ufeff\uffa0";
    // Works on single UTF-16 units. An emoji is two surrogates, which lie in none of these ranges,
    // so it counts as readable.
    return std::ranges::all_of(ToUtf16(text), [](char16_t c) {
        return c <= u' ' || (c >= u'\x7f' && c <= u'\x9f') || (c >= u'\u2000' && c <= u'\u200f') || (c >= u'\u2028' && c <= u'\u202e') ||
            (c >= u'\u2060' && c <= u'\u206f') || Others.find(c) != std::u16string_view::npos;
    });
}

// An emoji therefore counts as 2.
int Utf16Length(std::string_view text) { return static_cast<int>(ToUtf16(text).size()); }

}
