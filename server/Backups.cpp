// Whole characters, kept for the day a phone is lost. Players know each other's GUIDs, so only the owner reaches his own.
#include "server/Server.h"

namespace Server {

namespace {

std::string Place(const Request& request, const std::string& guid) { return request.CallerId + "/" + guid; }

std::vector<Document> Summaries(const Request& request) {
    return request.Data.Find(CloudQuery("BackupSummaries").Equal("owner", request.CallerId));
}

Value Save(const Request& request) {
    constexpr std::size_t MostCharacters = 30;  // three phones full
    const Value character = ReadMap(request, "characterData");
    const std::string guid = TextOf(character, "guid");
    if (guid.empty()) throw Refusal("The character has no identity.");
    const bool isNew = request.Data.Get("BackupSummaries", Place(request, guid)).IsNull();
    if (isNew && Summaries(request).size() >= MostCharacters) throw Refusal("There is no room for further characters.");
    const auto field = [&](const char* key) {
        const Value* value = character.Find(key);
        return value ? *value : Value();
    };
    // The list is asked for at every start and must not read whole characters.
    request.Data.Set("BackupSummaries", Place(request, guid),
        Value::MapOf({{"owner", request.CallerId},
            {"summary",
                Value::MapOf({{"guid", guid}, {"createdBy", field("createdBy")}, {"appsFlyerID", field("appsFlyerID")},
                    {"name", field("name")}, {"playerLevel", field("playerLevel")}, {"characterCreatedAt", field("characterCreatedAt")},
                    {"playTime", field("playTime")}, {"lastUpdatedAtServer", request.Now}})}}));
    request.Data.Set("Backups", Place(request, guid), character);
    return Value::MapOf({{"guid", guid}});
}

Value List(const Request& request) {
    Value::List characters;
    for (const Document& document : Summaries(request))
        if (const Value* summary = document.Data.Find("summary"); summary && summary->IsMap()) characters.push_back(*summary);
    return Value::MapOf({{"characters", std::move(characters)}});
}

Value Get(const Request& request) {
    const Value character = request.Data.Get("Backups", Place(request, request.Text("guid")));
    if (character.IsNull()) throw Refusal("There is no such character.");
    return Value::MapOf({{"characterData", character}});
}

Value Delete(const Request& request) {
    const std::string place = Place(request, request.Text("guid"));
    request.Data.Delete("Backups", place);
    request.Data.Delete("BackupSummaries", place);
    return {};
}

// The largest character, in which each quotation mark is written as two.
const Functions large{{{"saveCharacterBackupFunction", &Save}}, Access::SignedIn, 20'000'000};
const Functions functions{
    {"listCharacterBackupsFunction", &List}, {"getCharacterBackupFunction", &Get}, {"deleteCharacterBackupFunction", &Delete}};
const Indexes indexes{{"BackupSummaries", "owner"}};

}

}
