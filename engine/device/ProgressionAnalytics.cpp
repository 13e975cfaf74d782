/*
 * Writes each report of progress or resources as one line of the service log, with names and
 * identifiers in quotes and numbers bare.
 */
#include "engine/device/ProgressionAnalytics.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"

namespace Engine {

void LocalProgressionAnalytics::Start() { ServiceLog::Write("progression analytics start"); }

void LocalProgressionAnalytics::SendDesign(const std::string& identifier) { ServiceLog::Write(Format("design \"{0}\"", identifier)); }

void LocalProgressionAnalytics::SendProgression(Status status, const std::vector<std::string>& levels, std::optional<int> score) {
    // In the order of Status, whose value is the index; a new status needs its name at the same
    // place.
    static constexpr const char* Names[] = {"Start", "Complete", "Fail"};
    std::string line = Format("progression {0}", Names[static_cast<int>(status)]);
    for (const std::string& level : levels) line += " \"" + level + "\"";
    // A score of 0 is written too; only an absent one is left out.
    if (score) line += Format(" score {0}", *score);
    ServiceLog::Write(std::move(line));
}

void LocalProgressionAnalytics::SendResource(
    Flow flow, const std::string& currency, int amount, const std::string& itemType, const std::string& itemId) {
    ServiceLog::Write(
        Format("resource {0} \"{1}\" {2} \"{3}\" \"{4}\"", flow == Flow::Source ? "Source" : "Sink", currency, amount, itemType, itemId));
}

}
