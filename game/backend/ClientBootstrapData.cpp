/*
 * Turns the server's reply into version status, news, season and events. The first two are picked
 * out by hand, the others go through the general reader. Setup and CleanUp then pass the call on
 * to each event, and do nothing when the reply had no events.
 */
#include "game/backend/ClientBootstrapData.h"

#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/PVPSeasonData.h"
#include "game/backend/ReplyReading.h"
#include "game/backend/VersionStatus.h"

namespace Backend {

using Engine::Shared;
using Engine::Value;

// A missing value and one of another type both count as false; TextOf likewise makes them an empty
// text.
static bool IsTrue(const Value* value) { return value && value->Bool() && *value->Bool(); }
static std::string TextOf(const Value* value) { return value && value->Text() ? *value->Text() : ""; }

static Shared<VersionStatus> ParseVersionStatus(const Value* section) {
    // Null tells callers that the server said nothing of the version, unlike a status whose flags
    // are both false.
    if (!section || !section->IsMap()) return {};
    return Engine::MakeShared<VersionStatus>(
        VersionStatus{IsTrue(section->Find("isSupported")), IsTrue(section->Find("shouldUpdate")), TextOf(section->Find("message"))});
}

// News without a readable date are left out.
static std::vector<DevNewsMessage> ParseDevNews(const Value* section) {
    std::vector<DevNewsMessage> news;
    if (!section || !section->AsList()) return news;
    for (const Value& item : *section->AsList()) {
        const Value* date = item.Find("date");
        // A missing date and an unreadable one both end as nullopt, so one bad item doesn't cost
        // the others.
        if (const auto time = date ? TimeOf(*date) : std::nullopt)
            news.push_back({TextOf(item.Find("id")), time->ToLocal(), TextOf(item.Find("title")), TextOf(item.Find("message"))});
    }
    return news;
}

ClientBootstrapData::ClientBootstrapData(const Value& reply)
    : VersionStatus(ParseVersionStatus(reply.Find("versionStatus"))), DevNews(ParseDevNews(reply.Find("devNews"))) {
    if (const Value* season = reply.Find("pvpSettings")) PVPSeasonData = Read<Shared<::Backend::PVPSeasonData>>(*season);
    if (const Value* events = reply.Find("events")) Events = Read<Shared<EventsData>>(*events);
    // Setup, CleanUp and the searches of EventsData use each entry without a null check, so nulls
    // must go here.
    if (Events) std::erase(Events->Events, nullptr);
}

void ClientBootstrapData::Setup() const {
    if (!Events) return;
    for (const auto& event : Events->Events) event->Setup();
}

void ClientBootstrapData::CleanUp() const {
    if (!Events) return;
    for (const auto& event : Events->Events) event->CleanUp();
}

}
