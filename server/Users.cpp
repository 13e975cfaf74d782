/*
 * Keeps the accounts in "Users" and the claims on names in "Names", and answers the game's
 * questions about players. Reading goes from the stored record through Complete, which fills gaps
 * and drops unfit values, to Season::Today; writing goes through Users::Set, which adds the place
 * on the season's board. Functions that change an account take it from Caller, alter that copy and
 * hand it back to Set. A name is claimed by TakeName before the record that bears it is stored.
 */
#include "server/Users.h"

#include "server/Challenges.h"
#include "server/Characters.h"
#include "server/Matches.h"
#include "server/Season.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Server {

// Holds for chosen names and for those made by NewName.
static constexpr std::size_t LongestName = 20;

static std::string LowerCase(std::string text) {
    // As unsigned char, because tolower is undefined for negative values other than EOF.
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return text;
}

// Also the pattern by which Complete judges stored records: a field added here appears in old
// accounts with this first value, and its type decides what is accepted there.
Value Users::NewRecord(const std::string& id, const std::string& name, std::int64_t now) {
    return Value::MapOf({{"uid", id}, {"displayName", name}, {"hasChangedUsername", false}, {"createdAt", now}, {"isAnonymous", true},
        {"lastSeasonPlayed", 0}, {"rating", Season::FirstRating}, {"lastSeasonRating", Season::FirstRating}, {"winStreak", 0}, {"wins", 0},
        {"losses", 0}, {"matchesPlayed", 0}, {"hasSeasonalChestToOpen", false}, {"totalWins", 0}, {"totalLosses", 0},
        {"titles", Value::List()}, {"activeTitle", nullptr}, {"supporterStatus", 0}, {"reincarnateEnemyRecord", 0}, {"ClearedDepth", 0}});
}

// Games read most numbers as 32 bits.
static bool Fits(std::string_view key, const Value& known, const Value& value) {
    // Times in milliseconds are beyond 32 bits, so createdAt is exempt. Any other known number
    // above 2147483647 is dropped for its first value.
    if (known.Integer()) return value.Integer() && (key == "createdAt" || std::in_range<std::int32_t>(*value.Integer()));
    if (known.AsList()) return value.AsList() && std::ranges::all_of(*value.AsList(), [](const Value& entry) { return entry.Text(); });
    // A first value of null, as activeTitle has, stands for a text that may be missing.
    return known.IsNull() ? value.IsNull() || value.Text() : (known.Text() && value.Text()) || (known.Bool() && value.Bool());
}

static Value Complete(const std::string& id, const Value& stored) {
    Value user = Users::NewRecord(id, "Nobody", 0);
    for (const auto& [key, value] : stored.EntriesOfMap()) {
        const Value* known = user.Find(key);
        // Fields that NewRecord doesn't know are kept unchecked; a known one of the wrong type
        // keeps its first value.
        if (!known || Fits(key, *known, value)) user[key] = value;
    }
    // The document's id wins over a stored uid, since Set writes to the document that uid names.
    user["uid"] = id;
    return user;
}

Value Users::Get(const Request& request, const std::string& id) {
    const Value stored = request.Data.Get("Users", id);
    // What is returned is a view for this season. Nothing is stored until somebody passes it to
    // Set.
    return stored.IsMap() ? Season::Today(Complete(id, stored), Season::Current(request)) : Value();
}

void Users::Set(const Request& request, const Value& user) {
    Value stored = user;
    // The place follows from the rating, the wins and losses and the last season played. A write
    // that goes around this would leave the account in its old position on the board.
    stored[Season::Place] = Season::PlaceOf(user);
    request.Data.Set("Users", TextOf(user, "uid"), stored);
}

std::vector<Value> Users::First(const Request& request, int count, const char* number, bool isDescending) {
    const std::int64_t season = Season::Current(request);
    std::vector<Value> users;
    // The order is that of the stored numbers, before Today changes them. Records that aren't maps
    // are skipped, so there can be fewer than asked for.
    for (const Document& document : request.Data.Find(CloudQuery("Users").First(count, number, isDescending)))
        if (document.Data.IsMap()) users.push_back(Season::Today(Complete(document.Id, document.Data), season));
    return users;
}

bool Users::TakeName(const Request& request, const std::string& name, const std::string& userId) {
    const std::string key = LowerCase(name);
    const Value owner = request.Data.Get("Names", key);
    // His own name counts as free for him. That lets a player change only the case of it, as
    // "Raven" and "RAVEN" share the key "raven".
    if (!owner.IsNull()) return TextOf(owner, "uid") == userId;
    request.Data.Set("Names", key, Value::MapOf({{"uid", userId}}));
    return true;
}

// Four digits, as long as enough of these names are free.
static std::string NewName(const Request& request, const std::string& userId) {
    static constexpr std::array First{"Ashen", "Hooded", "Silent", "Crimson", "Gilded", "Pale", "Moonlit", "Wandering"};
    static constexpr std::array Second{"Raven", "Lantern", "Pilgrim", "Wolf", "Thorn", "Candle", "Knight", "Moth"};
    constexpr std::size_t TriesWithEachLength = 10;
    for (std::size_t tries = 0;; ++tries) {
        std::string name = std::string(First[static_cast<std::size_t>(RandomBelow(First.size()))]) +
            Second[static_cast<std::size_t>(RandomBelow(Second.size()))];
        // Tries 0 to 9 use up to 4 digits, 10 to 19 up to 5, and so on while the name keeps within
        // its limit. The longest pair, such as "WanderingLantern", has 16 letters and stays at 4.
        const std::size_t digits = std::min(4 + tries / TriesWithEachLength, LongestName - name.size());
        const auto end = static_cast<std::int64_t>(std::pow(10, digits));
        // With 4 digits this gives 10 to 9999.
        name += std::to_string(10 + RandomBelow(end - 10));
        // Asking and claiming are one call, so a name returned here already belongs to this
        // player.
        if (Users::TakeName(request, name, userId)) return name;
    }
}

Value Users::Caller(const Request& request) {
    Value user = Get(request, request.CallerId);
    const bool isNew = user.IsNull();
    if (isNew) user = NewRecord(request.CallerId, NewName(request, request.CallerId), request.Now);
    // Taken from the session each time. For a known player it is stored only when the calling
    // function sets the record.
    user["isAnonymous"] = request.IsGuest;
    if (isNew) Set(request, user);
    return user;
}

// --- what the game asks for ---

namespace {

void KeepCharacter(const Request& request) { Characters::Keep(request, request.CallerId, Characters::Read(request)); }

Value UserAndSeason(const Request& request) {
    return Value::MapOf({{"userData", Users::Caller(request)}, {"pvpSettings", Season::Settings(request)}});
}

// The chat begins with it. So in a town without room nobody is refused because his character has grown: others go on seeing him as he was.
Value ClientInitChatAndPVP(const Request& request) {
    const Value character = Characters::Read(request);
    if (request.Backend.HasRoom()) Characters::Keep(request, request.CallerId, character);
    Challenges::WithdrawOwn(request);
    return UserAndSeason(request);
}

Value UpdateLatestCharacter(const Request& request) {
    KeepCharacter(request);
    return {};
}

// Whoever waits for a duel asks for this every few seconds.
Value GetUserData(const Request& request) {
    Matches::LookAgain(request);
    return Value::MapOf({{"userData", Users::Caller(request)}});
}
Value GetDisplayName(const Request& request) { return Value::MapOf({{"displayName", *Users::Caller(request).Find("displayName")}}); }

Value GetLatestCharacter(const Request& request) {
    const Value character = Characters::Get(request, request.Text("playerID"));
    if (character.IsNull()) throw Refusal("This player has no character yet.");
    return Value::MapOf({{"latestCharacter", Characters::WithoutPrivateFields(character)}});
}

Value GetLatestCharacterAndUserData(const Request& request) {
    // Refuses first when there is no character, before the account is looked up.
    Value reply = GetLatestCharacter(request);
    const Value user = Users::Get(request, request.Text("playerID"));
    if (user.IsNull()) throw Refusal("This player is unknown.");
    reply["userData"] = user;
    return reply;
}

Value ChangeDisplayName(const Request& request) {
    const std::string& name = request.Text("displayName");
    // Bytes from 128 on are excluded before isalnum, whose answer for them depends on the locale.
    // So a byte is a letter or digit, and size() counts them.
    const bool isPlain = std::all_of(name.begin(), name.end(), [](unsigned char c) { return c < 128 && std::isalnum(c); });
    if (name.size() < 3 || name.size() > LongestName || !isPlain) throw Refusal("A name has 3 to 20 letters and digits.");
    Value user = Users::Caller(request);
    if (IsTrue(user, "hasChangedUsername")) throw Refusal("You have changed your name already.");
    // Last of the checks, because it claims the name at once: a later refusal would leave the name
    // taken.
    if (!Users::TakeName(request, name, request.CallerId)) throw Refusal("This name is taken.");
    const std::string old = LowerCase(TextOf(user, "displayName"));
    // Frees the old name for others. When only the case changes, both have the same key, and
    // deleting it would give up the name he keeps.
    if (old != LowerCase(name)) request.Data.Delete("Names", old);
    user["displayName"] = name;
    user["hasChangedUsername"] = true;
    Users::Set(request, user);
    return {};
}

Value AddUserTitle(const Request& request) {
    const std::string& title = request.Text("title");
    // DEV and MOD can't be had this way even if the content lists them.
    if (!HasText(request.Backend.ReadContent("titles.json"), "titles", title) || title == "DEV" || title == "MOD")
        throw Refusal("There is no such title.");
    Value user = Users::Caller(request);
    // Complete accepts nothing but a list of texts for "titles", so AsList has something to point
    // to.
    if (!HasText(user, "titles", title)) user["titles"].AsList()->push_back(title);
    if (IsTrue(request.Payload, "setActive")) user["activeTitle"] = title;
    Users::Set(request, user);
    return {};
}

Value SetActiveTitle(const Request& request) {
    const std::string& title = request.Text("title");
    Value user = Users::Caller(request);
    if (!title.empty() && !HasText(user, "titles", title)) throw Refusal("You don't have this title.");
    // An empty title takes the active one off, which is stored as null.
    user["activeTitle"] = title.empty() ? Value() : Value(title);
    Users::Set(request, user);
    return {};
}

Value GetAvailableTitles(const Request& request) {
    const Value user = Users::Caller(request);
    return Value::MapOf({{"titles", *user.Find("titles")}, {"activeTitle", *user.Find("activeTitle")}});
}

Value ReportPlayer(const Request& request) {
    constexpr double MostPerMinute = 10;  // from one address: each is kept until the host has read it
    const std::string& reported = request.Text("reportedPlayerId");
    if (reported == request.CallerId || Users::Get(request, reported).IsNull()) throw Refusal("This player can't be reported.");
    const std::string id = request.CallerId + "/" + reported;
    // The id joins both players, so one can report another once, while a report in the other
    // direction is a separate document.
    if (!request.Data.Get("Reports", id).IsNull()) throw Refusal("You have reported this player already.");
    if (!request.IsAllowedToAddress("report", MostPerMinute)) throw Refusal("Many players are being reported now. Wait a moment.");
    request.Data.Set("Reports", id, Value::MapOf({{"by", request.CallerId}, {"reported", reported}, {"at", request.Now}}));
    return {};
}

// Listed apart because their requests carry a whole character and may be longer than the others.
const Functions ofCharacters{{{"clientInitChatAndPVP", &ClientInitChatAndPVP}, {"updateLatestCharacter", &UpdateLatestCharacter}},
    Access::SignedIn, Characters::LongestRequest};
const Urgent urgent{"clientInitChatAndPVP"};
const Functions functions{{"getPVPSeasonDataAndUserData", &UserAndSeason}, {"getUserData", &GetUserData},
    {"getDisplayName", &GetDisplayName}, {"getLatestCharacterForUserID", &GetLatestCharacter},
    {"getLatestCharacterAndUserDataForUserID", &GetLatestCharacterAndUserData}, {"changeDisplayNameIfNameIsFree", &ChangeDisplayName},
    {"addUserTitle", &AddUserTitle}, {"setActiveTitle", &SetActiveTitle}, {"getAvailableTitles", &GetAvailableTitles},
    {"reportPlayer", &ReportPlayer}};

}

}
