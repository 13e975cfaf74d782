#include "engine/object/Guid.h"
#include "server/Users.h"

#include <algorithm>

namespace Server {

namespace {

constexpr std::size_t LongestMessage = 1000, KeptMessages = 100;  // bytes; messages of a channel
constexpr std::int64_t BurstTime = 10'000;
constexpr std::size_t LargestBurst = 5;

Value AddMessage(const Request& request) {
    const std::string &message = request.Text("message"), &channel = request.Text("channel");
    if (std::all_of(message.begin(), message.end(), [](unsigned char c) { return std::isspace(c); }))
        throw Refusal("The message is empty.");
    if (message.size() > LongestMessage || channel.size() > 100) throw Refusal("The message is too long.");
    const auto own =
        request.Data.Find(CloudQuery("ChatMessages").Equal("uid", request.CallerId).AtLeast("timestamp", request.Now - BurstTime));
    if (own.size() >= LargestBurst) throw Refusal("You write too fast.");

    const Value user = Users::Caller(request);
    Value chat = Value::MapOf({{"message", message}, {"uid", request.CallerId}, {"displayName", *user.Find("displayName")},
        {"channel", channel}, {"timestamp", request.Now}, {"supporterStatus", *user.Find("supporterStatus")}});
    if (!TextOf(user, "activeTitle").empty()) chat["title"] = TextOf(user, "activeTitle");
    if (const Value* id = request.Payload.Find("clientid"); id && id->Text()) chat["clientid"] = *id;
    request.Data.Set("ChatMessages", Engine::Guid::New().ToText(), chat);

    const auto all = request.Data.Find(CloudQuery("ChatMessages").Equal("channel", channel).OrderBy("timestamp", true));
    for (std::size_t i = KeptMessages; i < all.size(); ++i) request.Data.Delete("ChatMessages", all[i].Id);
    return {};
}

Value GetRecentMessages(const Request& request) {
    Value::List messages;
    for (const Document& document :
        request.Data.Find(CloudQuery("ChatMessages").Equal("channel", request.Text("channel")).OrderBy("timestamp"))) {
        Value message = document.Data;
        message["id"] = document.Id;
        messages.push_back(std::move(message));
    }
    return Value::MapOf({{"messages", std::move(messages)}});
}

const Functions functions{{"addChatMessage", &AddMessage}, {"getRecentMessages", &GetRecentMessages}};

}

}
