// The account, what others see of the player, and the backups of his characters.
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/ServerFunctions.h"
#include "game/backend/StartupData.h"
#include "game/core/save/SaveDataDTO.h"

namespace Backend {

using Engine::Shared;
using Engine::Value;

namespace {

// Calls that fetch the user data at startup share these two error texts; only the function's name
// differs.
constexpr ServerFunction Startup(const char* name) { return {name, "No user data found.", "Failed to parse player data."}; }

Shared<UserData> ReadUser(const Value& reply) { return Read<Shared<UserData>>(Needed(reply, "userData")); }

// Shared by GetUserDataAndPVPSeasonData and ClientInitChatAndPVP, whose replies must therefore
// both hold userData and pvpSettings.
StartupData ReadStartupData(const Value& reply) {
    const Value &user = Needed(reply, "userData"), &season = Needed(reply, "pvpSettings");
    return {Read<Shared<UserData>>(user), Read<Shared<PVPSeasonData>>(season)};
}

// Hands the character on as JSON text without turning it into a type, which is left to the caller.
// A missing entry and one that isn't a map, such as a list, are told apart: the second raises a
// text of its own.
std::string ReadLatestCharacter(const Value& reply) {
    const Value* character = reply.Find("latestCharacter");
    if (!character) throw MissingData();
    if (!character->IsMap()) throw MissingData("Invalid data format for latestCharacter.");
    return character->ToJson();
}

// The character travels as one string of JSON inside the payload, not as a nested map, so what
// receives it has to parse that string again.
Value CharacterPayload(const std::string& characterJson) { return Value::MapOf({{"characterDataJson", characterJson}}); }

}

void FirebaseWrapper::FetchUserData(OnSuccess<Shared<UserData>> onSuccess, OnFailure onFailure) {
    Ask(*this, Startup("getUserData"), {}, &ReadUser, onSuccess, onFailure);
}

void FirebaseWrapper::GetUserDataAndPVPSeasonData(OnSuccess<StartupData> onSuccess, OnFailure onFailure) {
    Ask(*this, Startup("getPVPSeasonDataAndUserData"), {}, &ReadStartupData, onSuccess, onFailure);
}

void FirebaseWrapper::ClientInitChatAndPVP(const std::string& characterJson, OnSuccess<StartupData> onSuccess, OnFailure onFailure) {
    Ask(*this, Startup("clientInitChatAndPVP"), CharacterPayload(characterJson), &ReadStartupData, onSuccess, onFailure);
}

void FirebaseWrapper::SendCurrentCharacterData(const std::string& characterJson, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "updateLatestCharacter", CharacterPayload(characterJson), onSuccess, onFailure);
}

void FirebaseWrapper::GetLatestCharacterDataForUser(const std::string& playerId, OnSuccess<std::string> onSuccess, OnFailure onFailure) {
    Ask(*this, {"getLatestCharacterForUserID", "No data found for latestCharacter.", "Failed to parse player data."},
        Value::MapOf({{"playerID", playerId}}), &ReadLatestCharacter, onSuccess, onFailure);
}

void FirebaseWrapper::GetLatestOnlineCharacterDTOForUser(
    const std::string& playerId, OnSuccess<OnlineCharacterDTO> onSuccess, OnFailure onFailure) {
    // onFailure goes two ways: to the request itself, and into the lambda for JSON that arrives
    // but can't be read. The lambda holds copies of both callbacks, as it may run after this
    // function has returned.
    GetLatestCharacterDataForUser(playerId,
        {this,
            [onSuccess, onFailure](const std::string& json) {
                // Declared outside the try so that onSuccess runs after it. Were onSuccess called
                // inside, an error thrown by the receiver would be reported as a parse failure,
                // and both callbacks would have run.
                std::optional<OnlineCharacterDTO> character;
                try {
                    character = OnlineCharacterDTO::FromJson(json);
                } catch (const std::exception& error) {
                    return onFailure(FailureType::Hard, std::string("Failed to parse JSON to OnlineCharacterDTO: ") + error.what());
                }
                onSuccess(*character);
            }},
        onFailure);
}

void FirebaseWrapper::GetLatestCharacterAndUserDataForUserID(
    const std::string& playerId, OnSuccess<Shared<UserData>, OnlineCharacterDTO> onSuccess, OnFailure onFailure) {
    Ask(
        *this,
        {"getLatestCharacterAndUserDataForUserID", "Either no UserData or OnlineCharacterDTO found.",
            "Failed to parse UserData or OnlineCharacterDTO."},
        Value::MapOf({{"playerID", playerId}}),
        [](const Value& reply) {
            // Both entries are looked up before either is read. The tuple's order is that of
            // onSuccess's parameters: user data first, then the character.
            const Value &user = Needed(reply, "userData"), &character = Needed(reply, "latestCharacter");
            return std::tuple(Read<Shared<UserData>>(user), OnlineCharacterDTO::FromJson(character.ToJson()));
        },
        onSuccess, onFailure);
}

void FirebaseWrapper::FetchPlayerOnlineName(OnSuccess<std::string> onSuccess, OnFailure onFailure) {
    Ask(
        *this, {"getDisplayName", "No name found.", "Failed to parse player name."}, {},
        [](const Value& reply) {
            // A name that isn't text counts as missing. An empty text is passed on as it is.
            const std::string* name = Needed(reply, "displayName").Text();
            if (!name) throw MissingData();
            return *name;
        },
        onSuccess, onFailure);
}

void FirebaseWrapper::ChangeDisplayName(const std::string& name, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "changeDisplayNameIfNameIsFree", Value::MapOf({{"displayName", name}}), onSuccess, onFailure);
}

void FirebaseWrapper::AddUserTitle(const std::string& title, bool setActive, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "addUserTitle", Value::MapOf({{"title", title}, {"setActive", setActive}}), onSuccess, onFailure);
}

void FirebaseWrapper::SetActiveTitle(const std::string& title, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "setActiveTitle", Value::MapOf({{"title", title}}), onSuccess, onFailure);
}

void FirebaseWrapper::GetAvailableTitles(OnSuccess<std::vector<std::string>, std::string> onSuccess, OnFailure onFailure) {
    Ask(
        *this, {"getAvailableTitles", "No titles found.", "Failed to parse titles data."}, {},
        [](const Value& reply) {
            // The titles are needed, the active one is not: when it is missing or null, onSuccess
            // gets the list with an empty string as second value.
            const Value* active = reply.Find("activeTitle");
            return std::tuple(ReadList<std::string>(Needed(reply, "titles")), active && !active->IsNull() ? TextFormOf(*active) : "");
        },
        onSuccess, onFailure);
}

void FirebaseWrapper::ReportPlayer(const std::string& playerId, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "reportPlayer", Value::MapOf({{"reportedPlayerId", playerId}}), onSuccess, onFailure);
}

void FirebaseWrapper::SaveCharacterBackup(
    const Shared<::SaveDataDTO>& document, OnSuccess<std::string> onSuccess, OnFailure onFailure, std::optional<double> knownPlayTime) {
    // The document is read at once, so it must not be null.
    Value payload = Value::MapOf({{"characterData", document->GetRawJson()}});
    // Left out of the payload when unknown, so that it can't be taken for a play time of 0; a
    // known 0 is still sent.
    if (knownPlayTime) payload["knownPlayTime"] = *knownPlayTime;
    // The guid in the reply is what GetCharacterBackup and DeleteCharacterBackup later take.
    Ask(
        *this, {"saveCharacterBackupFunction", "Failed to get character ID from response.", "Failed to parse character backup response."},
        std::move(payload), [](const Value& reply) { return TextFormOf(Needed(reply, "guid")); }, onSuccess, onFailure);
}

void FirebaseWrapper::ListCharacterBackups(OnSuccess<std::vector<CharacterBackupSummaryDTO>> onSuccess, OnFailure onFailure) {
    Ask(
        *this, {"listCharacterBackupsFunction", "", "Failed to parse character backups list."}, {},
        [](const Value& reply) {
            // Whoever has no backups yet may get no list.
            const Value* characters = reply.Find("characters");
            // A null entry counts as no list too, and having no backups is a success with an empty
            // vector, not a failure.
            return characters && !characters->IsNull() ? ReadList<CharacterBackupSummaryDTO>(*characters)
                                                       : std::vector<CharacterBackupSummaryDTO>();
        },
        onSuccess, onFailure);
}

void FirebaseWrapper::GetCharacterBackup(const std::string& guid, OnSuccess<Shared<::SaveDataDTO>> onSuccess, OnFailure onFailure) {
    // SaveDataDTO is read from text, so the entry is turned back into JSON first.
    Ask(
        *this, {"getCharacterBackupFunction", "Character backup not found.", "Failed to parse character backup data."},
        Value::MapOf({{"guid", guid}}), [](const Value& reply) { return ::SaveDataDTO::FromJson(Needed(reply, "characterData").ToJson()); },
        onSuccess, onFailure);
}

void FirebaseWrapper::DeleteCharacterBackup(const std::string& guid, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "deleteCharacterBackupFunction", Value::MapOf({{"guid", guid}}), onSuccess, onFailure);
}

}
