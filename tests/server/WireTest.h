#pragma once
#include "engine/cloud/CloudWire.h"
#include "tests/server/ServerTest.h"
#include "town/Host.h"

#include <future>

// Several players, each of whom reaches the same town through the network.
class WireTest : public ServerTest {
protected:
    WireTest() { OpenTown(); }

    // Again at the same place, if it was open before.
    void OpenTown(const std::string& certificate = {}, const std::string& key = {}) {
        _town = std::make_unique<Town::Host>(Town::Host::Settings{Settings(), _port, certificate, key});
        _port = _town->Port();
    }
    void CloseTown() { _town.reset(); }
    CloudAddress Address() const { return {"localhost", std::to_string(_port), false}; }

    static CloudResult<Value> Ask(CloudService& town, CloudService::Request request) {
        std::promise<CloudResult<Value>> promise;
        town.Call(std::move(request), [&](CloudResult<Value> result) { promise.set_value(std::move(result)); });
        return promise.get_future().get();
    }
    Player Join() override {
        return Join(std::make_shared<CloudWire>(Address(), [](int, const DocumentSnapshot&) {}));
    }
    static Player Join(const std::shared_ptr<CloudService>& town) {
        const Value session = Ask(*town, {"", "signInAnonymously", {}}).Value;
        return {[town](const auto& token, const auto& function, const Value& payload) {
                    const auto result = Ask(*town, {token, function, payload});
                    EXPECT_TRUE(result.IsDone())
                        << function << ": " << (result.Fault ? result.Fault->Flattened().at(0)->Message : "cancelled");
                    return result.Value;
                },
            {TextOf(session, "uid"), TextOf(session, "token"), ""}};
    }

    std::unique_ptr<Town::Host> _town;
    std::uint16_t _port = 0;
};
