/*
 * Turns an event and its parameters into one line of the service log, in the order given.
 */
#include "engine/device/EventAnalytics.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"

namespace Engine {

void LocalEventAnalytics::Send(const std::string& event, const std::vector<AnalyticsParameter>& parameters) {
    std::string line = Format("event \"{0}\"", event);
    for (const auto& [name, value] : parameters) {
        line += " " + name + "=";
        // Text is quoted and numbers are bare, so the text "7" and the number 7 stay different.
        if (const auto* text = std::get_if<std::string>(&value)) line += "\"" + *text + "\"";
        else std::visit([&](const auto& number) { line += Format("{0}", number); }, value);
    }
    ServiceLog::Write(std::move(line));
}

}
