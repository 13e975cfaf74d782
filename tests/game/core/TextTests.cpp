/*
 * Checks the texts of the game against each other and against their uses. TextsOf gathers the
 * texts of one language in a map by key; for English it adds those that stand in the backend files
 * and the quests. One test compares the languages with the first one, key by key and placeholder
 * by placeholder. The other searches code and content for keys and looks each of them up. Paths
 * are relative, so the tests must run from the folder that holds content and game.
 */
#include "engine/object/Format.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNode.h"
#include "engine/store/Value.h"
#include "engine/text/Localization.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestsInGame.h"
#include "tests/fixture/GameTest.h"

#include <fstream>
#include <regex>
#include <set>
#include <sstream>

namespace {

// A file that cannot be opened gives an empty string and no error. Binary mode keeps line endings
// as they are.
std::string Read(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path, std::ios::binary).rdbuf();
    return std::move(text).str();
}

template <class Use>
void ForEachFile(const char* folder, std::initializer_list<const char*> endings, Use use) {
    // A folder that does not exist makes the iterator throw, so a wrong path fails the test
    // instead of finding nothing.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        for (const char* const ending : endings)
            if (entry.path().extension() == ending) use(entry.path());
}

// The numbers and names that a text wants filled in: "{0:plural:one|{}}" wants 0.
std::set<std::string> Wishes(const std::string& text) {
    static const std::regex Placeholder(R"(\{(\w+))");
    std::set<std::string> wishes;
    // A set, because a translation may change the order or repeat a value: "{0} of {1}" and "{1}:
    // {0}" both want 0 and 1.
    for (std::sregex_iterator found(text.begin(), text.end(), Placeholder), end; found != end; ++found) wishes.insert((*found)[1]);
    return wishes;
}

}

class TextTests : public GameTest {
protected:
    // By key, as the files have them. The English lines of talks stand in their scripts; DialogueTests look after them.
    static std::map<std::string, std::string> TextsOf(const std::string& language) {
        std::map<std::string, std::string> texts;
        ForEachFile(("content/texts/" + language + "/Game").c_str(), {".yaml"}, [&](const auto& path) {
            const auto root = Engine::ParseContent(Read(path), path.string());
            for (const auto& [key, node] : root.Entries()) texts[key] = node.Text();
        });
        // Other languages keep these texts in their Game files, so they are complete here.
        if (language != "en") return texts;
        // The English texts of quests and of the backend stand in their own files.
        const auto backend = [&](const char* file, const char* list, const char* id,
                                 std::initializer_list<std::pair<const char*, const char*>> keys) {
            const auto all = Engine::Value::FromJson(Read(std::string("content/backend/") + file));
            // The id is put into each key pattern: an entry with the id "fair" gives "News/fair"
            // from its title and "News/fair/Text" from its message. Each entry must have the id
            // and the fields named in the list, since the results of Find are used unchecked.
            for (const Engine::Value& one : *all.Find(list)->AsList())
                for (const auto& [key, text] : keys) texts[Engine::Format(key, *one.Find(id)->Text())] = *one.Find(text)->Text();
        };
        backend("news.json", "news", "id", {{"News/{0}", "title"}, {"News/{0}/Text", "message"}});
        backend("events.json", "Events", "Id", {{"Events/{0}", "Name"}});
        for (const auto& quest : Engine::LoadAsset<QuestSystem::QuestsInGame>("quests/all")->Quests())
            quest->VisitTexts([&](const std::string& key, const std::string& text) {
                // A quest may leave a text empty; without this check each translation would have
                // to carry a key for it.
                if (!text.empty()) texts[key] = text;
            });
        return texts;
    }
};

TEST_F(TextTests, EveryLanguageHasEveryText) {
    const auto& locales = Engine::Localization::Locales();
    // The first locale is the measure. The loop starts at 1 and compares both ways, so a key
    // missing in a translation and a leftover key there both fail.
    const auto first = TextsOf(locales.front().Code);
    for (std::size_t i = 1; i < locales.size(); ++i) {
        const auto texts = TextsOf(locales[i].Code);
        for (const auto& [key, text] : first) {
            const auto found = texts.find(key);
            if (found == texts.end()) ADD_FAILURE() << locales[i].Code << " lacks " << key;
            else EXPECT_EQ(Wishes(found->second), Wishes(text)) << locales[i].Code << ", " << key;
        }
        for (const auto& [key, text] : texts) EXPECT_TRUE(first.contains(key)) << locales[i].Code << " alone has " << key;
    }
}

// A text that is missing shows its key to the player, and nobody notices until he does.
TEST_F(TextTests, EveryTextThatTheGameAsksForExists) {
    const auto texts = TextsOf(Engine::Localization::Locales().front().Code);
    const auto expect = [&](const std::string& key, const std::filesystem::path& where) {
        // "Rarity/" and the like are completed by the code.
        const auto found = texts.lower_bound(key);
        EXPECT_TRUE(found != texts.end() && (key.ends_with('/') ? found->first.starts_with(key) : found->first == key))
            << where << " asks for " << key;
    };
    const auto look = [&](const std::filesystem::path& path, const char* mark, const std::regex& pattern) {
        std::istringstream text(Read(path));
        for (std::string line; std::getline(text, line);) {
            // Lines without the mark are spared the slower regex search. The mark must therefore
            // occur in whatever the pattern can match. Searching line by line also means that a
            // call broken before its key is not found.
            if (line.find(mark) == std::string::npos) continue;
            for (std::sregex_iterator found(line.begin(), line.end(), pattern), end; found != end; ++found) expect((*found)[1], path);
        }
    };
    // The code pattern also accepts std::string("Rarity/") as the first part of a longer key, and
    // so captures a key that ends in a slash. The content pattern drops the "Game/" in front, as
    // the keys in the map do not have it. Names count as keys just below Areas/ and Enemies/;
    // other names are plain text.
    static const std::regex InCode(R"re(Localized(?:String|Name)\((?:std::string\()?"([^"]+)")re"), InContent(R"(\bGame/([\w/.-]*\w/?))"),
        NameInContent(R"re(\b_name: "?((?:Areas|Enemies)/[^",}#]*\w))re");
    ForEachFile("game", {".cpp"}, [&](const auto& path) { look(path, "Localized", InCode); });
    ForEachFile("content", {".yaml"}, [&](const auto& path) {
        look(path, "Game/", InContent);
        look(path, "_name", NameInContent);
    });
}
