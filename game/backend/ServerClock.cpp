/*
 * Asks the backend for the time and judges whether the phone's clock is near enough to it. A clock
 * that is off is still an answer, false, and is reported to Crashlytics; `onFailure` is for when
 * there is no backend or its request fails.
 */
#include "game/backend/ServerClock.h"

#include "engine/object/DateTime.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/Analytics.h"

#include <cmath>

namespace Backend {

void ServerClock::CompareWithDevice(Engine::Callback<void(bool)> onAnswer, Engine::Callback<void(FailureType, std::string)> onFailure) {
    const auto backend = FirebaseWrapper::Instance;
    if (!backend) return onFailure(FailureType::Hard, "No connection");
    backend->GetServerTimeInLocalTime({backend,
                                          [onAnswer](Engine::DateTime time) {
                                              using ::Util::Analytics;
                                              // Read when the answer comes, so that the wait for
                                              // it isn't counted as a difference.
                                              const Engine::DateTime now = Engine::DateTime::Now();
                                              // Both directions count alike: 5 minutes apart still
                                              // agrees, 6 ahead or behind doesn't.
                                              const bool agrees = std::abs((time - now).TotalMinutes()) <= MostMinutesApart;
                                              if (!agrees) {
                                                  Analytics::LogToCrashlytics(
                                                      "Server Time: " + time.ToIso() + ", Local Time: " + now.ToIso());
                                                  Analytics::LogExceptionToCrashlytics("Server time is not in sync with local time.");
                                              }
                                              onAnswer(agrees);
                                          }},
        onFailure);
}

}
