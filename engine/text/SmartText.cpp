/*
 * Fills the placeholders of a text from arguments, their properties or the answers of registered
 * sources. FormatSmart hands a pattern with braces to a Formatter, whose Run copies plain text and
 * gives the inside of each placeholder to Placeholder. That finds the value with Select, then
 * writes it out or chooses one of several texts. A chosen text goes through Run again with the
 * value as the current one, so placeholders can be nested. An unknown name, or a plural without a
 * number, ends in a FormatError that quotes the entire pattern. The sources and the plural rules
 * are shared by the whole program.
 */
#include "engine/text/SmartText.h"

#include "engine/object/Component.h"
#include "engine/object/Format.h"
#include "engine/object/ValueType.h"
#include "engine/text/Culture.h"

#include <unicode/plurrule.h>

#include <algorithm>
#include <charconv>
#include <map>
#include <memory>

namespace Engine {

namespace {

std::vector<SmartSource>& Sources() {
    // Made at the first call and never destroyed, so static objects elsewhere can add sources at
    // start-up or ask them while the program ends.
    static auto& sources = *new std::vector<SmartSource>();
    return sources;
}

[[noreturn]] void Fail(std::string_view pattern, const std::string& why) { throw FormatError("\"" + std::string(pattern) + "\": " + why); }

std::optional<double> NumberOf(const SmartArgument& argument) {
    return std::visit(
        []<class T>(const T& value) -> std::optional<double> {
            // A bool counts as 1 or 0 here. A component or an empty argument has no number, at
            // which "plural" raises its error.
            if constexpr (std::is_arithmetic_v<T>) return static_cast<double>(value);
            else if constexpr (std::is_same_v<T, std::string>) return ParseNumber(value);
            else return std::nullopt;
        },
        argument.Value);
}

std::string TextOf(const SmartArgument& argument, std::string_view format, const Culture& culture) {
    return std::visit(
        [&]<class T>(const T& value) -> std::string {
            // A format matters to numbers only. A whole number without one skips FormatNumber and
            // thus the way through double, which is exact only up to 2^53.
            if constexpr (std::is_same_v<T, bool>) return ToText(value);
            else if constexpr (std::is_same_v<T, std::int64_t>)
                return format.empty() ? ToText(value) : FormatNumber(static_cast<double>(value), format, culture);
            else if constexpr (std::is_floating_point_v<T>) return FormatNumber(value, format.empty() ? "0.##" : format, culture);
            else if constexpr (std::is_same_v<T, std::string>) return value;
            else if constexpr (std::is_same_v<T, Ref<Component>>) return value ? value->Name() : "";
            else return "";
        },
        argument.Value);
}

// At the top level only: placeholders inside keep theirs.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    int depth = 0;
    std::size_t start = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // With '|' as the separator, "a|{0:plural:x|y}|b" has three parts, as the bar between x
        // and y stands at depth 1.
        depth += text[i] == '{' ? 1 : text[i] == '}' ? -1 : 0;
        if (text[i] != separator || depth > 0) continue;
        parts.push_back(text.substr(start, i - start));
        start = i + 1;
    }
    // An empty text still gives one empty part, so callers may count on at least one.
    parts.push_back(text.substr(start));
    return parts;
}

std::size_t PluralForm(double number, std::size_t forms, const Culture& culture) {
    static std::map<std::string, std::unique_ptr<icu::PluralRules>> rules;
    // Rules are made once for each language code and then kept; an empty code is taken as English.
    auto& rule = rules[culture.Code()];
    if (!rule) {
        UErrorCode status = U_ZERO_ERROR;
        rule.reset(icu::PluralRules::forLocale(icu::Locale(culture.Code().empty() ? "en" : culture.Code().c_str()), status));
    }
    std::string keyword;
    rule->select(number).toUTF8String(keyword);
    // The texts of a language list its forms from the rarest number to all others.
    static constexpr const char* Order[] = {"zero", "one", "two", "few", "many", "other"};
    // The forms this language really has, in the order of the list above, whatever order ICU names
    // them in.
    std::vector<std::string> used;
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::StringEnumeration> keywords(rule->getKeywords(status));
    std::vector<std::string> known;
    while (const char* each = keywords->next(nullptr, status)) known.emplace_back(each);
    for (const char* each : Order)
        if (std::find(known.begin(), known.end(), each) != known.end()) used.emplace_back(each);
    // English has "one" and "other": in "one wolf|{} wolves" 1 takes text 0 and 5 takes text 1. In
    // "none|one wolf|{} wolves" 0 takes text 0 and the rest move up by one, so 5 takes text 2.
    const auto index = static_cast<std::size_t>(std::find(used.begin(), used.end(), keyword) - used.begin());
    // One text more than the language has forms: the first one is for nothing at all.
    if (forms == used.size() + 1) return number == 0 ? 0 : index + 1;
    // With fewer texts than forms, the last text stands for the forms that are left over.
    return std::min(index, forms - 1);
}

class Formatter {
public:
    // Keeps only views and a reference, so the pattern, the arguments and the culture must outlive
    // the formatter.
    Formatter(std::string_view pattern, std::span<const SmartArgument> arguments, const Culture& culture)
        : _pattern(pattern), _arguments(arguments), _culture(culture) {}

    std::string Run(std::string_view text, const SmartArgument* current) {
        std::string result;
        for (std::size_t i = 0; i < text.size(); ++i) {
            const char c = text[i];
            // Doubled braces are looked for first: "{{{0}}}" gives a brace, the argument and a
            // brace. A single closing brace outside a placeholder is copied as it is.
            if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
                result += c;
                ++i;
            } else if (c == '{') {
                // Finds the matching brace by depth. Inner placeholders stay untouched here; they
                // are filled when Placeholder runs the chosen text.
                int depth = 1;
                std::size_t end = i + 1;
                for (; end < text.size(); ++end) {
                    depth += text[end] == '{' ? 1 : text[end] == '}' ? -1 : 0;
                    if (depth == 0) break;
                }
                if (depth != 0) Fail(_pattern, "a brace isn't closed");
                result += Placeholder(text.substr(i + 1, end - i - 1), current);
                i = end;
            } else result += c;
        }
        return result;
    }

private:
    std::string Placeholder(std::string_view text, const SmartArgument* current) {
        // Only the first colon separates the selector from the format, so a number pattern or a
        // text may contain more of them.
        const auto colon = text.find(':');
        const SmartArgument value = Select(text.substr(0, colon), current);
        if (colon == std::string_view::npos) return TextOf(value, {}, _culture);
        std::string_view format = text.substr(colon + 1);
        if (format.starts_with("plural:")) {
            const auto forms = Split(format.substr(7), '|');
            const auto number = NumberOf(value);
            if (!number) Fail(_pattern, "\"plural\" needs a number");
            // The value goes along as the current one, which is what "{}" in the chosen text
            // refers to.
            return Run(forms[PluralForm(*number, forms.size(), _culture)], &value);
        }
        if (format.starts_with("choose(")) {
            const auto close = format.find("):");
            if (close == std::string_view::npos) Fail(_pattern, "\"choose\" needs its values and texts");
            const auto values = Split(format.substr(7, close - 7), '|');
            const auto texts = Split(format.substr(close + 2), '|');
            // Values are compared as text, written without a format. An enumeration is therefore
            // matched by its number, and a float as the culture writes it.
            const std::string chosen = TextOf(value, {}, _culture);
            for (std::size_t i = 0; i < std::min(values.size(), texts.size()); ++i)
                if (values[i] == chosen) return Run(texts[i], &value);
            // For "choose(0|1):none|one|many" a 7 matches neither value and takes "many".
            if (texts.size() > values.size()) return Run(texts.back(), &value);
            Fail(_pattern, "\"choose\" has no text for " + chosen);
        }
        return TextOf(value, format, _culture);
    }

    SmartArgument Select(std::string_view selector, const SmartArgument* current) {
        // Outside a chosen text "{}" means the first argument. With no arguments at all it is an
        // empty one, which is written as nothing.
        if (selector.empty()) {
            if (current) return *current;
            return _arguments.empty() ? SmartArgument() : _arguments[0];
        }
        const auto dot = selector.find('.');
        std::size_t index = 0;
        const std::string_view first = selector.substr(0, dot);
        const auto [end, error] = std::from_chars(first.data(), first.data() + first.size(), index);
        // It is an index only if everything before the dot is a number: "0.Tier" is a property of
        // argument 0, while "2nd" is looked up as a name.
        if (error == std::errc() && end == first.data() + first.size()) {
            if (index >= _arguments.size()) Fail(_pattern, "there is no argument " + std::string(first));
            if (dot == std::string_view::npos) return _arguments[index];
            if (auto property = PropertyOf(_arguments[index], selector.substr(dot + 1))) return *property;
            Fail(_pattern, "there is nothing called \"" + std::string(selector) + "\"");
        }
        // Sources come before properties, so a source hides a property of the same name. After
        // that the first argument that has the property wins.
        if (auto answer = AskSmartSources(selector)) return *answer;
        for (const SmartArgument& argument : _arguments)
            if (auto property = PropertyOf(argument, selector)) return *property;
        Fail(_pattern, "there is nothing called \"" + std::string(selector) + "\"");
    }

    static std::optional<SmartArgument> PropertyOf(const SmartArgument& argument, std::string_view name) {
        const auto* component = std::get_if<Ref<Component>>(&argument.Value);
        if (!component || !*component) return std::nullopt;
        const Type& type = (*component)->GetType();
        // Casting to void gives the start of the whole object, which may lie elsewhere than its
        // Component base; properties and fields are read from there.
        const void* object = dynamic_cast<const void*>(component->Get());
        const ValueType* valueType = nullptr;
        // Keeps the copy of a property's value alive until the switch below has converted it. A
        // field is read in place and needs no copy.
        std::shared_ptr<void> holder;
        const void* value = nullptr;
        if (const Property* property = type.FindProperty(name)) {
            valueType = property->Value;
            holder = valueType->New();
            property->Get(object, holder.get());
            value = holder.get();
        } else if (const Field* field = type.FindField(name)) {
            valueType = field->Value;
            value = field->AddressIn(object);
        } else return std::nullopt;
        switch (valueType->Kind()) {
            case ValueKind::Bool: return SmartArgument(valueType->Integer(value) != 0);
            case ValueKind::Int32:
            case ValueKind::Int64:
            case ValueKind::Enum: return SmartArgument(valueType->Integer(value));
            case ValueKind::Float: return SmartArgument(static_cast<float>(valueType->Number(value)));
            case ValueKind::Double: return SmartArgument(valueType->Number(value));
            default: return SmartArgument(valueType->Text(value));
        }
    }

    std::string_view _pattern;
    std::span<const SmartArgument> _arguments;
    const Culture& _culture;
};

}

std::string FormatSmart(std::string_view pattern, std::span<const SmartArgument> arguments, const Culture& culture) {
    if (pattern.find_first_of("{}") == std::string_view::npos) return std::string(pattern);
    return Formatter(pattern, arguments, culture).Run(pattern, nullptr);
}

void AddSmartSource(SmartSource source) {
    // A source that is added again keeps its first place and is asked only once.
    if (std::find(Sources().begin(), Sources().end(), source) == Sources().end()) Sources().push_back(source);
}
void ClearSmartSources() { Sources().clear(); }
std::optional<SmartArgument> AskSmartSources(std::string_view selector) {
    // The loop walks the shared list itself, so a source must not add or clear sources while it is
    // being asked.
    for (const SmartSource source : Sources())
        if (auto answer = source(selector)) return answer;
    return {};
}

}
