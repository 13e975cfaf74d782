/*
 * Finds the game's texts by language, table and key and fills in their arguments. One state holds
 * the languages, the tables read so far and the entries added by code; Install empties and refills
 * it, and SelectedLocale and AllTextNames call it themselves when the list of languages is still
 * empty. Get goes through GetFor to Find, which asks TableOf for the files' entries first and
 * looks at the added ones second. A table's files are read when that table is first wanted.
 * Nothing here locks, so the state must not be used from several threads at once.
 */
#include "engine/text/Localization.h"

#include "engine/object/Guard.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNode.h"
#include "engine/store/Preferences.h"
#include "engine/text/Culture.h"
#include "engine/text/TextNames.h"

#include <fstream>
#include <map>
#include <set>
#include <sstream>

namespace Engine {

Event<> Localization::SelectedLocaleChanged;

namespace {

constexpr const char* SelectedKey = "selected-locale";
using Entries = std::unordered_map<std::string, std::string>;

struct State {
    std::vector<Locale> Locales;
    // An index into Locales, where 0 is the fallback; it means nothing while that list is empty.
    std::size_t Selected = 0;
    std::map<std::pair<std::string, std::string>, Entries> Tables;  // by language and name, read at first use
    // Kept apart from Tables, so that a file read later neither overwrites an added entry nor
    // reports it as a duplicate.
    std::map<std::pair<std::string, std::string>, Entries> Added;
};
State& TheState() {
    // Never destroyed, so that static objects can still ask for texts while the program ends.
    static auto& state = *new State();
    return state;
}

ContentNode Read(const std::string& path) {
    const std::string file = AssetStore::FindFile(path);
    std::ifstream stream(file, std::ios::binary);
    std::ostringstream text;
    text << stream.rdbuf();
    return ParseContent(text.str(), file);
}

const Entries& TableOf(const std::string& locale, const std::string& name) {
    // The empty table is stored before a file is read: a language without this table is searched
    // once, not at each lookup, until Install clears the state. References into a std::map stay
    // valid while other tables are added.
    const auto [found, isNew] = TheState().Tables.try_emplace({locale, name});
    if (!isNew) return found->second;
    Entries& entries = found->second;
    const std::string folder = "texts/" + locale;
    for (const std::string& path : AssetStore::FilesBelow(folder, ".yaml")) {
        const std::string_view inside = std::string_view(path).substr(folder.size() + 1);
        // Below texts/en, both Game.yaml and Game/Items.yaml give "Game" up to the first slash or
        // dot, so both fill the table Game. GameOver.yaml gives "GameOver" and is passed over.
        if (inside.substr(0, inside.find_first_of("/.")) != name) continue;
        Guard(
            [&] {
                const ContentNode root = Read(path);
                // The first text of a key stays and the second one throws; entries read before the
                // exception remain in the table.
                for (const auto& [key, node] : root.Entries())
                    if (!entries.emplace(key, node.Text()).second)
                        throw ContentError(path, node.Line(), "the text \"" + key + "\" stands in another file too");
            },
            [&] { return "texts " + path; });
    }
    return entries;
}

// Null when neither the files nor the added entries have the key. The pointer leads into the
// state, so it holds only until Install clears that.
const std::string* Find(const std::string& locale, const std::string& table, const std::string& key) {
    const Entries& entries = TableOf(locale, table);
    if (const auto found = entries.find(key); found != entries.end()) return &found->second;
    const auto added = TheState().Added.find({locale, table});
    if (added == TheState().Added.end()) return nullptr;
    const auto found = added->second.find(key);
    return found != added->second.end() ? &found->second : nullptr;
}

}

const Culture& Locale::GetCulture() const { return Culture::Of(Code); }

void Localization::Install() {
    // Added entries and the event's listeners go too: whoever needs them has to register after
    // this call.
    TheState() = {};
    SelectedLocaleChanged.Clear();
    Guard(
        [] {
            if (AssetStore::FindFile("texts/languages.yaml").empty()) return;
            const ContentNode languages = Read("texts/languages.yaml");
            for (const ContentNode& code : languages.Items()) TheState().Locales.push_back({code.Text()});
        },
        [] { return "the list of languages"; });
    // SelectedLocale and GetFor take an element without checking, and IsReady goes by the list, so
    // it must not stay empty.
    if (TheState().Locales.empty()) TheState().Locales.push_back({"en"});
    const std::string selected = Preferences::GetText(SelectedKey);
    // A stored language that is no longer in the list matches nothing and leaves the index at 0,
    // the fallback.
    for (std::size_t i = 0; i < TheState().Locales.size(); ++i)
        if (TheState().Locales[i].Code == selected) TheState().Selected = i;
}

const std::vector<Locale>& Localization::Locales() { return TheState().Locales; }
const Locale& Localization::SelectedLocale() {
    if (TheState().Locales.empty()) Install();
    return TheState().Locales[TheState().Selected];
}
bool Localization::IsReady() { return !TheState().Locales.empty(); }

bool Localization::Select(const std::string& code) {
    for (std::size_t i = 0; i < TheState().Locales.size(); ++i) {
        if (TheState().Locales[i].Code != code) continue;
        // Stored even if the language is already in use, so that one which was only the default
        // becomes the player's choice.
        Preferences::SetText(SelectedKey, code);
        if (TheState().Selected == i) return true;
        // Set before the event is raised, so that listeners asking for their texts get the new
        // language.
        TheState().Selected = i;
        SelectedLocaleChanged.Invoke();
        return true;
    }
    return false;
}

std::optional<std::string> Localization::TryGet(
    const std::string& table, const std::string& key, std::span<const SmartArgument> arguments) {
    const Locale& locale = SelectedLocale();
    const std::string* text = Find(locale.Code, table, key);
    return text ? std::optional(FormatSmart(*text, arguments, locale.GetCulture())) : std::nullopt;
}

std::string Localization::GetFor(
    const std::string& code, const std::string& table, const std::string& key, std::span<const SmartArgument> arguments) {
    if (const std::string* text = Find(code, table, key)) return FormatSmart(*text, arguments, Culture::Of(code));
    const std::string& fallback = TheState().Locales.front().Code;
    // The culture follows the language of the text that was found, not the one asked for: a German
    // player who gets the English text sees its numbers in the English form too.
    if (const std::string* text = Find(fallback, table, key)) return FormatSmart(*text, arguments, Culture::Of(fallback));
    return key;
}

std::string Localization::Get(const std::string& table, const std::string& key, std::span<const SmartArgument> arguments) {
    return GetFor(SelectedLocale().Code, table, key, arguments);
}

// From the files only, without added entries. Sorted because an unordered map has no dependable
// order.
std::vector<std::string> Localization::Keys(const std::string& locale, const std::string& table) {
    std::vector<std::string> keys;
    for (const auto& [key, text] : TableOf(locale, table)) keys.push_back(key);
    std::sort(keys.begin(), keys.end());
    return keys;
}

// A key added twice keeps the later text. This reads no file.
void Localization::AddEntry(const std::string& locale, const std::string& table, const std::string& key, std::string text) {
    TheState().Added[{locale, table}].insert_or_assign(key, std::move(text));
}

std::vector<std::string> AllTextNames() {
    if (!Localization::IsReady()) Localization::Install();
    const std::string& locale = Localization::Locales().front().Code;
    const std::string folder = "texts/" + locale + "/";
    std::set<std::string> tables;
    // In texts/en/Game/Items.yaml the folder takes 9 characters and the next slash stands at 13,
    // which leaves the 4 of "Game". The set merges the files of one table.
    for (const std::string& path : AssetStore::FilesBelow("texts/" + locale, ".yaml"))
        tables.insert(path.substr(folder.size(), path.find_first_of("/.", folder.size()) - folder.size()));
    std::vector<std::string> names;
    for (const std::string& table : tables)
        for (const std::string& key : Localization::Keys(locale, table)) names.push_back(table + "/" + key);
    // Keys leaves these out, so they are appended here, after the sorted names of the files.
    for (const auto& [place, entries] : TheState().Added)
        if (place.first == locale)
            for (const auto& [key, text] : entries) names.push_back(place.second + "/" + key);
    return names;
}

std::string LocalizedString::Resolve(std::span<const SmartArgument> arguments) const {
    return IsEmpty() ? "" : Localization::Get(_table, _key, arguments);
}

LocalizedString TextForm<LocalizedString>::FromText(std::string_view text) {
    const auto slash = text.find('/');
    if (text.empty()) return {};
    if (slash == std::string_view::npos) throw FormatError("\"" + std::string(text) + "\" names no table: write \"Game/Key\"");
    if (!text.ends_with('/')) ContentNames::Expect(TextNames, std::string(text));  // else the beginning of several, "Game/Names/"
    // Only the first slash divides: "Game/Items/Sword" is the key "Items/Sword" in the table
    // "Game".
    return {std::string(text.substr(0, slash)), std::string(text.substr(slash + 1))};
}

}
