#pragma once
#include "engine/object/Event.h"
#include "engine/object/TextForm.h"
#include "engine/routine/Routine.h"
#include "engine/text/SmartText.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {

class Culture;

// A language of the game: "en", "pt-BR".
struct Locale {
    std::string Code;
    const Culture& GetCulture() const;
    bool operator==(const Locale&) const = default;
};

// The texts of the game, by language, table and key. They lie in content/texts/<language>/<table>.yaml, or in several files of
// a folder <table>: `Items/Sword: Sword`. content/texts/languages.yaml lists the languages; the first is the fallback.
class Localization {
public:
    static const std::vector<Locale>& Locales();
    static const Locale& SelectedLocale();
    // Kept for the next start. Raises SelectedLocaleChanged inside the call. False for a language that the game doesn't have.
    static bool Select(const std::string& code);
    static Event<> SelectedLocaleChanged;
    // Over once the tables of the selected language are there.
    static auto Ready() {
        return Until([] { return IsReady(); });
    }
    static bool IsReady();

    // In the selected language only; none when the entry is missing there.
    static std::optional<std::string> TryGet(
        const std::string& table, const std::string& key, std::span<const SmartArgument> arguments = {});
    // A missing entry shows the fallback's text, else its key: never an error. A text that can't be filled raises FormatError.
    static std::string Get(const std::string& table, const std::string& key, std::span<const SmartArgument> arguments = {});
    static std::string GetFor(
        const std::string& locale, const std::string& table, const std::string& key, std::span<const SmartArgument> arguments = {});
    static std::vector<std::string> Keys(const std::string& locale, const std::string& table);
    // An entry from elsewhere, such as a dialogue script; a file's entry goes before it.
    static void AddEntry(const std::string& locale, const std::string& table, const std::string& key, std::string text);

    static void Install();
};

// A designer's reference to a text; resolved whenever it is asked. In files: the table, a slash, the key.
class LocalizedString {
public:
    LocalizedString() = default;
    LocalizedString(std::string table, std::string key) : _table(std::move(table)), _key(std::move(key)) {}

    bool IsEmpty() const { return _key.empty(); }
    const std::string& Table() const { return _table; }
    const std::string& Key() const { return _key; }
    template <class... Arguments>
    std::string Get(const Arguments&... arguments) const {
        const SmartArgument list[] = {SmartArgument(arguments)..., SmartArgument()};
        return Resolve(std::span(list, sizeof...(Arguments)));
    }
    std::string Resolve(std::span<const SmartArgument> arguments) const;
    bool operator==(const LocalizedString&) const = default;

private:
    std::string _table, _key;
};

template <>
struct TextForm<LocalizedString> {
    static std::string ToText(const LocalizedString& text) { return text.IsEmpty() ? "" : text.Table() + "/" + text.Key(); }
    static LocalizedString FromText(std::string_view text);
};

}
