/*
 * Takes in chat lines and gives out those kept for a channel. A new line must pass checks of its
 * text, its channel, the writer's own pace and the limits for his address before it is stored. It
 * is saved with the writer's name and status as they are at that moment, and then the channel is
 * cut back to its newest lines. Reading leaves out whatever lacks the form that IsReadable asks
 * for.
 */
#include "engine/object/Guid.h"
#include "engine/text/Culture.h"
#include "server/Users.h"

#include <algorithm>

namespace Server {

namespace {

constexpr std::size_t LongestMessage = 1000, LongestClientId = 36;  // bytes
constexpr double LinesOfNewcomers = 60, LinesOfAll = 600;           // a minute, from one address: each goes to all who listen
// In milliseconds, like request.Now. With five lines in the last ten seconds, the sixth is
// refused.
constexpr std::int64_t BurstTime = 10'000;
constexpr int LargestBurst = 5;

bool IsLineBreak(char16_t c) { return (c >= u'\n' && c <= u'\r') || c == u'\x85' || c == u'\u2028' || c == u'\u2029'; }

// In one line.
std::string MessageOf(const Request& request) {
    const std::string& given = request.Text("message", SIZE_MAX);
    if (given.size() > LongestMessage) throw Refusal("The message is too long.");
    if (Engine::IsBlank(given)) throw Refusal("The message is empty.");
    // In UTF-16 each of these line breaks is a single unit, so it can be replaced in place. A
    // carriage return with a line feed becomes two spaces.
    std::u16string message = Engine::ToUtf16(given);
    std::ranges::replace_if(message, IsLineBreak, u' ');
    return Engine::ToUtf8(message);
}

// However much newcomers write, half of the place is for what others have said.
void ForgetAllButTheLast(const Request& request, const std::string& channel) {
    constexpr int Kept = 100, OfNewcomers = Kept / 2;
    int kept = 0, ofNewcomers = 0;
    // Newest first, so the oldest go. If the newest 60 are of newcomers and 70 older ones are of
    // others, 50 of each stay, and 10 and 20 are deleted.
    for (const Document& message : request.Data.Find(CloudQuery("ChatMessages").Equal("channel", channel).OrderBy("timestamp", true))) {
        const bool isOfNewcomer = IsTrue(message.Data, "isOfNewcomer");
        if (kept == Kept || (isOfNewcomer && ofNewcomers == OfNewcomers)) {
            request.Data.Delete("ChatMessages", message.Id);
            continue;
        }
        ++kept;
        ofNewcomers += isOfNewcomer;
    }
}

Value AddMessage(const Request& request) {
    const std::string message = MessageOf(request), &channel = request.Text("channel");
    if (!HasText(request.Backend.ReadContent("chat.json"), "channels", channel)) throw Refusal("There is no such channel.");
    // His newest 20 lines in all channels, so changing the channel doesn't help. More than five
    // are read because lines dated ahead come first and don't count; up to 15 of them still leave
    // room for a full burst.
    const auto own =
        request.Data.Find(CloudQuery("ChatMessages").Equal("uid", request.CallerId).First(4 * LargestBurst, "timestamp", true));
    const auto burst = std::ranges::count_if(own, [&](const Document& one) {
        const std::int64_t age = request.Now - IntegerOf(one.Data, "timestamp");
        return age >= 0 && age <= BurstTime;  // what a wrong clock has dated ahead says nothing about now
    });
    if (burst >= LargestBurst) throw Refusal("You write too fast.");

    // A newcomer must pass both limits. One who is refused here never gets to the limit for all.
    if (request.IsNewcomer && !request.IsAllowedToAddress("write as a newcomer", LinesOfNewcomers))
        throw Refusal("Many who are new here are writing now. Wait a moment.");
    if (!request.IsAllowedToAddress("write", LinesOfAll)) throw Refusal("Many are writing now. Wait a moment.");

    const Value user = Users::Caller(request);
    // Relies on Users::Caller to give a user with both displayName and supporterStatus.
    Value chat = Value::MapOf({{"message", message}, {"uid", request.CallerId}, {"displayName", *user.Find("displayName")},
        {"channel", channel}, {"timestamp", request.Now}, {"supporterStatus", *user.Find("supporterStatus")}});
    if (!TextOf(user, "activeTitle").empty()) chat["title"] = TextOf(user, "activeTitle");
    if (const std::string id = TextOf(request.Payload, "clientid"); !id.empty()) {
        if (id.size() > LongestClientId) throw Refusal("The message can't be read.");
        chat["clientid"] = id;
    }
    // ForgetAllButTheLast tells newcomers' lines by this mark. It stays with the line, even when
    // its writer is no newcomer any more.
    if (request.IsNewcomer) chat["isOfNewcomer"] = true;
    request.Data.Set("ChatMessages", Engine::Guid::New().ToText(), chat);
    // Must come after the line is stored, so that the new one is counted among those that are
    // kept.
    ForgetAllButTheLast(request, channel);
    return {};
}

bool IsReadable(const Value& message) {
    const Value *time = message.Find("timestamp"), *badge = message.Find("supporterStatus");
    for (const char* key : {"message", "uid", "displayName"})
        if (const Value* text = message.Find(key); !text || !text->Text()) return false;
    // The badge may be missing, but one that is there must be a 32-bit integer. The time must be
    // there.
    return time && time->Integer() && (!badge || (badge->Integer() && std::in_range<std::int32_t>(*badge->Integer())));
}

Value GetRecentMessages(const Request& request) {
    Value::List messages;
    for (const Document& document :
        request.Data.Find(CloudQuery("ChatMessages").Equal("channel", request.Text("channel")).OrderBy("timestamp"))) {
        // One bad line is passed over, so that it doesn't cost the reader all the others.
        if (!IsReadable(document.Data)) continue;
        Value message = document.Data;
        // The id is the document's own key, which AddMessage doesn't write into the data.
        message["id"] = document.Id;
        messages.push_back(std::move(message));
    }
    return Value::MapOf({{"messages", std::move(messages)}});
}

const Functions functions{{"addChatMessage", &AddMessage}, {"getRecentMessages", &GetRecentMessages}};
const Urgent urgent{"addChatMessage"};
const Queries queries{{"ChatMessages", "channel", "timestamp", Whose::Everybodys}};
// The first serves the lookups by channel, the second the burst check, which takes a writer's
// newest lines.
const Indexes indexes{{"ChatMessages", "channel"}, {"ChatMessages", "uid", "timestamp"}};

}

}
