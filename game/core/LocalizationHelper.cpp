/*
 * Looks up texts in table "Game" through Engine::Localization and examines plural placeholders as
 * plain text. Get and TryGet do the work behind the header's templates. The authoring functions
 * touch no table; they log an error or do nothing, and those with a result return an empty text,
 * false or 0. FindPluralTags cuts out the placeholders, GetPluralFormsFromPluralText counts the
 * forms in one, and GetPluralFormsForLocale tells the number to compare it with.
 */
#include "game/core/LocalizationHelper.h"

#include "engine/object/Log.h"
#include "engine/text/Localization.h"

#include <algorithm>
#include <cctype>

namespace Localization {

std::string LocalizationHelper::Get(const std::string& entry, std::span<const Engine::SmartArgument> arguments) {
    return Engine::Localization::Get(GameTable, entry, arguments);
}
std::optional<std::string> LocalizationHelper::TryGet(const std::string& entry, std::span<const Engine::SmartArgument> arguments) {
    return Engine::Localization::TryGet(GameTable, entry, arguments);
}

bool LocalizationHelper::SplitFullKeyToTableAndKey(const std::string& fullKey, std::string& table, std::string& key) {
    for (const char* name : {DialogueTable, GameTable}) {
        // The slash belongs to the prefix, so "GameOver/Title" isn't taken for table "Game". When
        // neither table fits, both results are emptied.
        const std::string prefix = std::string(name) + "/";
        if (!fullKey.starts_with(prefix)) continue;
        table = name;
        key = fullKey.substr(prefix.size());
        return true;
    }
    table.clear();
    key.clear();
    return false;
}

std::string LocalizationHelper::GetRawString(const std::string&, const std::string&) {
    Engine::Log::Error("Tried to get localization entry during runtime!");
    return {};
}
void LocalizationHelper::AddLocalizationEntry(const std::string&, const std::string&, const std::string&, bool) {
    Engine::Log::Error("Tried to add localization entry during runtime!");
}
bool LocalizationHelper::HasLocalizationEntry(const std::string&, const std::string&) {
    Engine::Log::Error("Tried to check localization entry during runtime!");
    return false;
}
std::int64_t LocalizationHelper::GetLocalizationEntryKeyId(const std::string&, const std::string&) { return 0; }
void LocalizationHelper::UnifySmartStringMetadata(const std::string&) {
    Engine::Log::Error("Tried to unify smart string metadata during runtime!");
}
void LocalizationHelper::LogChangedLocalizationEntries(const std::string&) {
    Engine::Log::Error("Tried to log changed localization entries during runtime!");
}
void LocalizationHelper::ValidateEntries(const std::string&) {
    Engine::Log::Error("Tried to validate localization entries during runtime!");
}
void LocalizationHelper::LogEntriesWithPluralTags(const std::string&) {}

std::vector<std::string> LocalizationHelper::FindPluralTags(const std::string& text) {
    static constexpr std::string_view Mark = ":plural:";
    std::vector<std::string> tags;
    std::size_t from = 0;
    while (true) {
        // Only the text is lowered for the comparison, so Mark itself must stay in small letters;
        // ":Plural:" is found as well.
        const auto found = std::search(text.begin() + static_cast<std::ptrdiff_t>(from), text.end(), Mark.begin(), Mark.end(),
            [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == b; });
        if (found == text.end()) return tags;
        const auto at = static_cast<std::size_t>(found - text.begin());
        // Takes the nearest opening brace before the mark. A mark at position 0 has none, and at -
        // 1 would wrap around.
        const auto open = at == 0 ? std::string::npos : text.rfind('{', at - 1);
        from = at + Mark.size();
        if (open == std::string::npos) continue;
        int depth = 1;
        std::size_t end = open + 1;
        // Inner braces are counted, so "{0:plural:one|{} many}" comes out whole: the depth goes 1,
        // 2, 1, 0.
        for (; end < text.size() && depth > 0; ++end) depth += text[end] == '{' ? 1 : text[end] == '}' ? -1 : 0;
        // A brace that is never closed gives no tag; the search goes on behind the mark.
        if (depth != 0) continue;
        tags.push_back(text.substr(open, end - open));
        // Going on behind the closing brace means that a plural nested in this tag isn't listed by
        // itself.
        from = std::max(from, end);
    }
}

int LocalizationHelper::GetPluralFormsFromPluralText(const std::string& text) {
    const auto colon = text.rfind(':'), brace = text.rfind('}');
    if (colon == std::string::npos || brace == std::string::npos || brace < colon)
        throw Engine::ArgumentError("Input text was not in a valid format");
    // Forms are parted by bars after the last colon: "{0:plural:one|many}" has one bar and so 2
    // forms.
    return 1 +
        static_cast<int>(
            std::count(text.begin() + static_cast<std::ptrdiff_t>(colon), text.begin() + static_cast<std::ptrdiff_t>(brace), '|'));
}

int LocalizationHelper::GetPluralFormsForLocale(const std::string& localeCode) {
    static const std::unordered_map<std::string, int> Forms{{"cs", 3}, {"fr", 2}, {"ko", 1}, {"sv", 2}, {"de", 2}, {"hi", 2}, {"ms", 1},
        {"th", 1}, {"el", 2}, {"hu", 2}, {"pl", 4}, {"tr", 2}, {"en", 2}, {"id", 1}, {"pt-BR", 2}, {"uk", 3}, {"es", 2}, {"it", 2},
        {"ro", 3}, {"vi", 1}, {"fil", 2}, {"ja", 1}, {"ru", 3}, {"zh-Hans", 1}};
    // The code must match exactly: "pt-BR" gives 2, while "pt" or "en-US" throws.
    const auto found = Forms.find(localeCode);
    if (found == Forms.end()) throw Engine::OutOfRangeError("locale", localeCode);
    return found->second;
}

}
