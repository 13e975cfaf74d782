#pragma once
#include <exception>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// What went wrong with a request, as a value that can be kept and shown.
struct CloudFault {
    // Why a connection failed; everything else that goes wrong has no status.
    enum class Connection { None, NameNotResolved, NotMade, TimedOut };

    std::string TypeName;  // in full: "Engine.Cloud.ConnectionError"
    std::string Message;
    Connection Status = Connection::None;
    // What caused it. Only an aggregate, in which a task collects its faults, has more than one.
    std::vector<CloudFault> Inner;
    bool IsAggregate = false;

    static CloudFault Of(const std::exception_ptr& error);
    static CloudFault OfConnection(Connection status);

    // The faults of an aggregate and of the aggregates inside it, else the fault alone.
    std::vector<const CloudFault*> Flattened() const;
    bool IsOfConnection() const;
};

// How a request ended: with a result, with a fault - perhaps without details - or cancelled.
template <class T>
struct CloudResult {
    enum class State { Done, Faulted, Cancelled };

    State Ended = State::Done;
    T Value{};
    std::optional<CloudFault> Fault;

    CloudResult() = default;
    CloudResult(T value) : Value(std::move(value)) {}
    CloudResult(CloudFault fault) : Ended(State::Faulted), Fault(std::move(fault)) {}
    CloudResult(State ended, T value, std::optional<CloudFault> fault) : Ended(ended), Value(std::move(value)), Fault(std::move(fault)) {}

    bool IsDone() const { return Ended == State::Done; }
    bool IsCancelled() const { return Ended == State::Cancelled; }
};

}
