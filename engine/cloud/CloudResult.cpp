/*
 * Makes faults out of exceptions and failed connections, and searches nested ones for their
 * causes.
 */
#include "engine/cloud/CloudResult.h"

#include "engine/object/Error.h"

#include <algorithm>

namespace Engine {

// The pointer must hold an exception. A DatabaseError becomes "Engine.DatabaseError"; what is
// neither kind caught here is thrown on to the caller.
CloudFault CloudFault::Of(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Error& known) {
        return {std::string("Engine.") + known.KindName(), known.what(), {}, {}, false};
    } catch (const std::exception& other) {
        return {"Engine.Cloud.InternalError", other.what(), {}, {}, false};
    }
}

CloudFault CloudFault::OfConnection(Connection status) {
    const char* const message = status == Connection::NameNotResolved ? "The name of the server can't be resolved."
        : status == Connection::NotMade                               ? "The server can't be reached."
                                                                      : "The server didn't answer.";
    // The status sits on the inner fault only, which is why IsOfConnection looks through the
    // flattened ones.
    return {"Engine.Cloud.AggregateError", "A request failed.", Connection::None,
        {{"Engine.Cloud.ConnectionError", message, status, {}, false}}, true};
}

// The pointers lead into this fault and hold only while it lives unchanged. An aggregate with
// nothing inside gives an empty list.
std::vector<const CloudFault*> CloudFault::Flattened() const {
    if (!IsAggregate) return {this};
    std::vector<const CloudFault*> faults;
    for (const CloudFault& inner : Inner)
        for (const CloudFault* fault : inner.Flattened()) faults.push_back(fault);
    return faults;
}

bool CloudFault::IsOfConnection() const {
    return std::ranges::any_of(Flattened(), [](const CloudFault* fault) { return fault->Status != Connection::None; });
}

}
