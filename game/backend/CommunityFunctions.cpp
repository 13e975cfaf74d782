// Chat, boards, codes, and what the game asks for at its start.
#include "engine/object/Application.h"
#include "engine/text/Culture.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/ServerFunctions.h"
#include "game/backend/UserData.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/ui/framework/Redeem.h"
#include "game/ui/online/LeaderboardData.h"
#include "game/ui/online/LeaderboardType.h"

namespace Backend {

using Engine::DateTime;
using Engine::Shared;
using Engine::Value;
using ::UI::LeaderboardData;
using ::UI::LeaderboardType;

namespace {

// The boards differ only in the server function they ask; the failure texts are shared. A value
// outside the enumeration raises the error in the caller, while the arguments of Ask are still
// being made, so nothing is sent.
ServerFunction Leaderboard(LeaderboardType type) {
    const auto named = [](const char* name) {
        return ServerFunction{name, "No leaderboard data found.", "Failed to parse leaderboard data."};
    };
    switch (type) {
        case LeaderboardType::SoloPvpSeasonal: return named("getSeasonalLeaderboard");
        case LeaderboardType::SoloPvpAllTime: return named("getAllTimeLeaderboard");
        case LeaderboardType::Clans: return named("getClansLeaderboard");
        case LeaderboardType::ReincarnateEnemy: return named("getReincarnateEnemyLeaderboard");
        case LeaderboardType::Dungeon: return named("getDungeonRecordLeaderboard");
    }
    throw Engine::OutOfRangeError("leaderboardType", static_cast<int>(type));
}

// Rows are numbered by their place in the reply, so the server's order decides. For the first user
// rows is still empty, which gives 0 + 1 = 1, and the next one gets 2.
std::vector<LeaderboardData> ReadRows(const Value& reply) {
    std::vector<LeaderboardData> rows;
    for (auto& user : ReadList<Shared<UserData>>(Needed(reply, "leaderboard")))
        rows.push_back({static_cast<int>(rows.size()) + 1, std::move(user)});
    return rows;
}

std::int64_t ReadTimestamp(const Value& reply) {
    const std::int64_t* time = Needed(reply, "timestamp").Integer();
    // A timestamp that isn't an integer is treated like one that is missing.
    if (!time) throw MissingData();
    return *time;
}

// Shared by both requests for the server's time, so that they fail with the same texts. The flag
// at the end is also set for the bootstrap request, which runs before sign-in too; the other
// functions here leave it out.
constexpr ServerFunction ServerTime{"getServerTime", "Invalid server time response.", "Failed to parse server time.", true};

}

// Only the channel, the text and the clientid are sent. The sender's name, uid and timestamp in
// the given message stay behind.
void FirebaseWrapper::SendChatMessage(const ChatMessage& message, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "addChatMessage",
        Value::MapOf({{"channel", message.channel}, {"message", message.message}, {"clientid", message.clientid}}), onSuccess, onFailure);
}

void FirebaseWrapper::FetchRecentMessages(
    const std::string& channel, OnSuccess<std::vector<Shared<ChatMessage>>> onSuccess, OnFailure onFailure) {
    Ask(
        *this, {"getRecentMessages", "No messages found.", "Failed to parse messages."}, Value::MapOf({{"channel", channel}}),
        [](const Value& reply) { return ReadList<Shared<ChatMessage>>(Needed(reply, "messages")); }, onSuccess, onFailure);
}

// Takes the rows alone, so a reply without "currentUser" is still good here, unlike in the
// overload below.
void FirebaseWrapper::FetchLeaderboardData(LeaderboardType type, OnSuccess<std::vector<LeaderboardData>> onSuccess, OnFailure onFailure) {
    Ask(*this, Leaderboard(type), {}, &ReadRows, onSuccess, onFailure);
}

void FirebaseWrapper::FetchLeaderboardData(
    LeaderboardType type, OnSuccess<std::vector<LeaderboardData>, Shared<UserData>> onSuccess, OnFailure onFailure) {
    Ask(
        *this, Leaderboard(type), {},
        [](const Value& reply) {
            // Both parts must be readable before onSuccess gets either. A missing or null
            // "currentUser" raises an error, and the rows already read are dropped with it.
            auto rows = ReadRows(reply);
            const Value* user = reply.Find("currentUser");
            if (!user || user->IsNull()) throw Engine::FormatError("\"currentUser\" is missing");
            // The two parts of the tuple become the two arguments of onSuccess.
            return std::tuple(std::move(rows), Read<Shared<UserData>>(*user));
        },
        onSuccess, onFailure);
}

// The number travels as text: a record of 12 is sent as "12".
void FirebaseWrapper::UpdateReincarnateEnemyRecord(int record, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "updateReincarnateEnemyRecord", Value::MapOf({{"reincarnateEnemyRecord", std::to_string(record)}}), onSuccess, onFailure);
}

void FirebaseWrapper::UpdateDungeonRecord(const std::string& recordJson, OnSuccess<> onSuccess, OnFailure onFailure) {
    Tell(*this, "updateDungeonRecord", Value::MapOf({{"dungeonRecordJson", recordJson}}), onSuccess, onFailure);
}

void FirebaseWrapper::RedeemCode(const std::string& code, OnSuccess<Redeem> onSuccess, OnFailure onFailure) {
    // Without a save manager or a loaded document the code can still be redeemed: the
    // characterGuid is then sent as null and the question's key ends after the code.
    const auto saves = ::Core::SaveManager::Instance;
    const auto document = saves ? saves->SaveDataDTO : nullptr;
    // However he writes it the next time.
    std::string name = Engine::Culture::Invariant().ToUpper(code);
    // The parameter is an unsigned char because isspace is undefined for negative values, which a
    // plain char may have for bytes beyond ASCII.
    std::erase_if(name, [](unsigned char c) { return std::isspace(c); });
    // Only the key of the question uses the normalised name; the server gets the code as typed.
    // "ab c1" and "AB C1" both give "Code/ABC1", followed by "/" and the guid if there is a
    // document, so each character has a question of its own.
    AskForGift(
        *this, {"redeemCodeForPlayer", "No reward found for this code.", "Failed to parse reward data."},
        GiftQuestion("Code/" + name + (document ? "/" + document->guid : "")),
        Value::MapOf({{"code", code}, {"characterGuid", document ? Value(document->guid) : Value()}}),
        [](const Value& reply) { return Redeem::FromReply(Needed(reply, "rewardData")); }, onSuccess, onFailure);
}

// --- before anybody has signed in ---

void FirebaseWrapper::GetClientBootstrapData(OnSuccess<Shared<ClientBootstrapData>> onSuccess, OnFailure onFailure) {
    Ask(
        *this, {"getClientBootstrapData", "Empty bootstrap response.", "Failed to parse bootstrap data.", true},
        Value::MapOf({{"clientVersion", Engine::Application::Version()}, {"platform", GetPlatformString()}}),
        [this](const Value& reply) {
            if (!reply.IsMap()) throw MissingData();
            // Built before the old data is touched: if a section can't be read, the error leaves
            // here and the old answer stays cached with its events running.
            const auto data = Engine::MakeShared<ClientBootstrapData>(reply);
            // The old events fall silent before the new ones speak.
            if (_cachedBootstrapData) _cachedBootstrapData->CleanUp();
            // Cached before Setup, because Setup dispatches event signals, and whoever looks at
            // CachedBootstrapData then should find the new data.
            _cachedBootstrapData = data;
            data->Setup();
            return data;
        },
        onSuccess, onFailure);
}

void FirebaseWrapper::GetServerTime(OnSuccess<std::int64_t> onSuccess, OnFailure onFailure) {
    Ask(*this, ServerTime, {}, &ReadTimestamp, onSuccess, onFailure);
}

// Reads the same reply as GetServerTime and converts it to the device's time zone: 0 would be
// midnight UTC on 1 January 1970, shown as local time.
void FirebaseWrapper::GetServerTimeInLocalTime(OnSuccess<DateTime> onSuccess, OnFailure onFailure) {
    Ask(
        *this, ServerTime, {}, [](const Value& reply) { return DateTime::FromUnixMilliseconds(ReadTimestamp(reply)).ToLocal(); }, onSuccess,
        onFailure);
}

// Asks no server, so it answers at once and also without network.
std::int64_t FirebaseWrapper::GetCurrentUnixTimestampMillis() { return DateTime::UtcNow().UnixMilliseconds(); }

}
