#pragma once
#include "engine/text/SmartText.h"

#include <optional>
#include <string>
#include <vector>

namespace Localization {

// Looks up the game's texts. Entry keys are paths of table "Game": GetLocalizedString("Battle/Notification/EnemyEncounter").
// A number or text behind the entry fills its {0}, {1} and so on.
class LocalizationHelper {
public:
    static constexpr const char* GameTable = "Game";
    static constexpr const char* DialogueTable = "Dialogue";

    template <class... Arguments>
    static std::string GetLocalizedString(const std::string& entry, const Arguments&... arguments) {
        const Engine::SmartArgument list[] = {Engine::SmartArgument(arguments)..., Engine::SmartArgument()};
        return Get(entry, std::span(list, sizeof...(Arguments)));
    }
    // None when the selected language lacks the entry; nothing is put in its place.
    template <class... Arguments>
    static std::optional<std::string> TryGetLocalizedString(const std::string& entry, const Arguments&... arguments) {
        const Engine::SmartArgument list[] = {Engine::SmartArgument(arguments)..., Engine::SmartArgument()};
        return TryGet(entry, std::span(list, sizeof...(Arguments)));
    }

    // "Dialogue/Intro/Line1" is the entry "Intro/Line1" of table "Dialogue". False for a key of neither table.
    static bool SplitFullKeyToTableAndKey(const std::string& fullKey, std::string& table, std::string& key);

    // For authoring tools: content code may call them, but in the game they only complain.
    static std::string GetRawString(const std::string& table, const std::string& entry);
    static void AddLocalizationEntry(const std::string& table, const std::string& entry, const std::string& englishText, bool saveAssets);
    static bool HasLocalizationEntry(const std::string& table, const std::string& entry);
    static std::int64_t GetLocalizationEntryKeyId(const std::string& table, const std::string& entry);
    static void UnifySmartStringMetadata(const std::string& table);
    static void LogChangedLocalizationEntries(const std::string& table);
    static void ValidateEntries(const std::string& table);
    static void LogEntriesWithPluralTags(const std::string& table);

    // The plural placeholders of a text, the number of forms in one, and how many a language has.
    static std::vector<std::string> FindPluralTags(const std::string& text);
    static int GetPluralFormsFromPluralText(const std::string& text);
    static int GetPluralFormsForLocale(const std::string& localeCode);

private:
    static std::string Get(const std::string& entry, std::span<const Engine::SmartArgument> arguments);
    static std::optional<std::string> TryGet(const std::string& entry, std::span<const Engine::SmartArgument> arguments);
};

}
