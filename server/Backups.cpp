// Whole characters, kept for the day a phone is lost. Players know each other's GUIDs, so only the owner reaches his own.
#include "engine/object/Guid.h"
#include "server/Server.h"

#include <algorithm>

namespace Server {

namespace {

std::string Place(const Request& request, const std::string& guid) { return request.CallerId + "/" + guid; }

std::vector<Document> Summaries(const Request& request) {
    return request.Data.Find(CloudQuery("BackupSummaries").Equal("owner", request.CallerId));
}

double PlayTime(const Value* value) { return value ? value->Number() : 0; }

Value Save(const Request& request) {
    constexpr std::size_t MostCharacters = 30;  // three phones full
    // Others wait while one is read. The largest that can be played to has a fourth of that.
    constexpr std::size_t LargestCharacter = 2'000'000, MostValues = 100'000;  // bytes
    constexpr std::int64_t MostBytes = 30'000'000;                             // of them all: long-played ones take half of it
    constexpr double MostNewOnesPerMinute = 100;                               // from one address
    if (request.IsGuest) throw Refusal("Characters are kept for players with an account.");
    const Value character = ReadMap(request, "characterData", LargestCharacter, MostValues);
    const std::string guid = TextOf(character, "guid");
    if (Engine::Guid::Parse(guid).IsEmpty()) throw Refusal("The character has no identity.");
    const std::string place = Place(request, guid);
    const auto summaries = Summaries(request);
    const std::int64_t size = std::ssize(request.Text("characterData", LargestCharacter));
    // A phone that was left behind doesn't replace what another one has played since. Who asks and then sends may be overtaken. One that lay
    // open was played longer by that alone, so it tells how much it knows of.
    const Value* known = request.Payload.Find("knownPlayTime");
    const double played = PlayTime(character.Find("playTime")), most = known ? std::min(played, known->Number()) : played;
    for (const Document& each : summaries)
        if (each.Id == place && PlayTime(each.Data.FindPath("summary.playTime")) > most)
            throw Refusal("This character was played longer elsewhere.");
    std::int64_t before = 0, others = 0;
    for (const Document& each : summaries) (each.Id == place ? before : others) += IntegerOf(each.Data, "bytes");
    const bool isNew = std::ranges::none_of(summaries, [&](const Document& each) { return each.Id == place; });
    // Whoever has more already keeps it.
    if ((isNew && summaries.size() >= MostCharacters) || (size > before && others + size > MostBytes))
        throw Refusal("There is no room for further characters.");
    // Any e-mail address makes an account: else one who comes as thousands fills a disk in minutes.
    if (isNew && !request.IsAllowedToAddress("keep another character", MostNewOnesPerMinute))
        throw Refusal("Many characters are coming in now. Wait a moment.");
    const auto field = [&](const char* key) {
        const Value* value = character.Find(key);
        return value ? *value : Value();
    };
    // The list is asked for at every start and must not read whole characters.
    request.Data.Set("BackupSummaries", place,
        Value::MapOf({{"owner", request.CallerId}, {"bytes", size},
            {"summary",
                Value::MapOf({{"guid", guid}, {"createdBy", field("createdBy")}, {"appsFlyerID", field("appsFlyerID")},
                    {"name", field("name")}, {"playerLevel", field("playerLevel")}, {"characterCreatedAt", field("characterCreatedAt")},
                    {"playTime", field("playTime")}, {"lastUpdatedAtServer", request.Now}})}}));
    request.Data.Set("Backups", place, character);
    return Value::MapOf({{"guid", guid}});
}

Value List(const Request& request) {
    Value::List characters;
    for (const Document& document : Summaries(request))
        if (const Value* summary = document.Data.Find("summary"); summary && summary->IsMap()) characters.push_back(*summary);
    return Value::MapOf({{"characters", std::move(characters)}});
}

Value Get(const Request& request) {
    Value answer;
    answer["characterData"] = request.Data.Get("Backups", Place(request, request.Text("guid")));  // large: it is never copied
    if (answer.Find("characterData")->IsNull()) throw Refusal("There is no such character.");
    return answer;
}

Value Delete(const Request& request) {
    const std::string place = Place(request, request.Text("guid"));
    request.Data.Delete("Backups", place);
    request.Data.Delete("BackupSummaries", place);
    return {};
}

// The largest character, in which each quotation mark is written as two.
const Functions large{{{"saveCharacterBackupFunction", &Save}}, Access::SignedIn, 5'000'000};
const Functions functions{
    {"listCharacterBackupsFunction", &List}, {"getCharacterBackupFunction", &Get}, {"deleteCharacterBackupFunction", &Delete}};
const Indexes indexes{{"BackupSummaries", "owner"}};

}

}
