/*
 * Stands in for an attribution service: calls become lines in the service log, and each Start is
 * answered a frame later with an organic install.
 */
#include "engine/device/Attribution.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"
#include "engine/object/Log.h"

namespace Engine {

// The keys are secrets: they stay out of every log.
void LocalAttribution::Initialise(const std::string& developerKey, const std::string& appId, Answers answers) {
    // Kept until the answer, so this has to come before Start.
    _answers = std::move(answers);
    ServiceLog::Write(developerKey.empty() || appId.empty() ? "attribution without keys" : "attribution initialise");
}

void LocalAttribution::Start() {
    ServiceLog::Write("attribution start");
    StartRoutine(AnswerLater());
}

Routine LocalAttribution::AnswerLater() {
    // The game hears the answer after Start has returned, not in the middle of it.
    co_await NextFrame();
    _answers.ConversionData("{\"status\": \"Organic\"}");
}

void LocalAttribution::SendEvent(const std::string& name, const std::map<std::string, std::string>& values) {
    // An event "buy" with price 5 becomes: attribution event "buy" price="5". Values come in the
    // order of their keys.
    std::string line = Format("attribution event \"{0}\"", name);
    for (const auto& [key, value] : values) line += Format(" {0}=\"{1}\"", key, value);
    ServiceLog::Write(std::move(line));
}

void LocalAttribution::WriteDebugLine(const std::string& what, const std::string& details) {
    if (_isDebugging) Log::Info("attribution: {0} {1}", what, details);
}

}
