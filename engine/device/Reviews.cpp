/*
 * Answers a review request with a fixed text and lets a launch end, each a frame later, unless a
 * test's flag makes it throw.
 */
#include "engine/device/Reviews.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"

namespace Engine {

Task<std::string> LocalReviews::Request() {
    ServiceLog::Write("review request");
    co_await NextFrame();
    if (FailsRequests) throw Error("there is no store here");
    co_return "a review";
}

Task<> LocalReviews::Launch(std::string review) {
    ServiceLog::Write(Format("review launch with {0}", review));
    co_await NextFrame();
    if (FailsLaunches) throw Error("the store didn't answer");
}

}
