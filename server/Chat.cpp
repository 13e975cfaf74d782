#include "engine/object/Guid.h"
#include "engine/text/Culture.h"
#include "server/Users.h"

#include <algorithm>

namespace Server {

namespace {

constexpr std::size_t LongestMessage = 1000, LongestClientId = 36, KeptMessages = 100;  // bytes; messages of a channel
constexpr std::int64_t BurstTime = 10'000;
constexpr std::ptrdiff_t LargestBurst = 5;

bool IsLineBreak(char16_t c) { return (c >= u'\n' && c <= u'\r') || c == u'\x85' || c == u'\u2028' || c == u'\u2029'; }

// In one line.
std::string MessageOf(const Request& request) {
    const std::string& given = request.Text("message", SIZE_MAX);
    if (given.size() > LongestMessage) throw Refusal("The message is too long.");
    if (Engine::IsBlank(given)) throw Refusal("The message is empty.");
    std::u16string message = Engine::ToUtf16(given);
    std::ranges::replace_if(message, IsLineBreak, u' ');
    return Engine::ToUtf8(message);
}

Value AddMessage(const Request& request) {
    const std::string message = MessageOf(request), &channel = request.Text("channel");
    if (channel.size() > 100) throw Refusal("There is no such channel.");
    const auto own =
        request.Data.Find(CloudQuery("ChatMessages").Equal("uid", request.CallerId).AtLeast("timestamp", request.Now - BurstTime));
    // What a wrong clock has dated ahead says nothing about now.
    const auto burst = std::ranges::count_if(own, [&](const Document& one) { return IntegerOf(one.Data, "timestamp") <= request.Now; });
    if (burst >= LargestBurst) throw Refusal("You write too fast.");

    const Value user = Users::Caller(request);
    Value chat = Value::MapOf({{"message", message}, {"uid", request.CallerId}, {"displayName", *user.Find("displayName")},
        {"channel", channel}, {"timestamp", request.Now}, {"supporterStatus", *user.Find("supporterStatus")}});
    if (!TextOf(user, "activeTitle").empty()) chat["title"] = TextOf(user, "activeTitle");
    if (const std::string id = TextOf(request.Payload, "clientid"); !id.empty()) {
        if (id.size() > LongestClientId) throw Refusal("The message can't be read.");
        chat["clientid"] = id;
    }
    request.Data.Set("ChatMessages", Engine::Guid::New().ToText(), chat);

    const auto all = request.Data.Find(CloudQuery("ChatMessages").Equal("channel", channel).OrderBy("timestamp", true));
    for (std::size_t i = KeptMessages; i < all.size(); ++i) request.Data.Delete("ChatMessages", all[i].Id);
    return {};
}

bool IsReadable(const Value& message) {
    const Value *time = message.Find("timestamp"), *badge = message.Find("supporterStatus");
    for (const char* key : {"message", "uid", "displayName"})
        if (const Value* text = message.Find(key); !text || !text->Text()) return false;
    return time && time->Integer() && (!badge || (badge->Integer() && std::in_range<std::int32_t>(*badge->Integer())));
}

Value GetRecentMessages(const Request& request) {
    Value::List messages;
    for (const Document& document :
        request.Data.Find(CloudQuery("ChatMessages").Equal("channel", request.Text("channel")).OrderBy("timestamp"))) {
        if (!IsReadable(document.Data)) continue;
        Value message = document.Data;
        message["id"] = document.Id;
        messages.push_back(std::move(message));
    }
    return Value::MapOf({{"messages", std::move(messages)}});
}

const Functions functions{{"addChatMessage", &AddMessage}, {"getRecentMessages", &GetRecentMessages}};
const Queries queries{{"ChatMessages", "channel", "timestamp", Whose::Everybodys}};
const Indexes indexes{{"ChatMessages", "channel"}, {"ChatMessages", "uid"}};

}

}
