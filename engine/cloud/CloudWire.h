#pragma once
#include "engine/cloud/CloudAddress.h"
#include "engine/cloud/CloudService.h"

#include <memory>

namespace Engine {

// A town on another machine, reached over one connection. It is made anew whenever it breaks, and then goes on with what it was about:
// watches continue where they were, as if nothing had happened. A call whose answer was on its way is answered with a fault instead, since
// nobody can tell whether it was done; one that could not even be sent has another fault, after which the game may try again.
//
// Game and town (town/Visitor.h) send each other JSON texts:
//   {"call": 7, "token": "...", "function": "getUserData", "payload": ...}    {"answer": 7, "value": {...}}
//                                                                            {"answer": 7, "fault": "Engine.ArgumentException", "message": "..."}
//   {"watch": 3, "token": "...", "query": {...}}                             {"watch": 3, "time": 1700000000000, "changes": [...]}  all there are
//                                                                            {"watch": 3, "changes": [...]}  each time that something changes
//                                                                            {"refused": 3}
//   {"endWatch": 3}
class CloudWire final : public CloudService {
public:
    CloudWire(CloudAddress address, Watcher watcher);
    // Waits a moment for the answers of what was asked for.
    ~CloudWire() override;

    void Call(Request request, Answer answer) override;
    void Watch(int number, const std::string& token, CloudQuery query) override;
    void EndWatch(int number) override;

private:
    class Connection;
    class NetworkThread;
    template <class Work> void Post(Work work);

    std::shared_ptr<NetworkThread> _thread;
    std::shared_ptr<Connection> _connection;
};

}
