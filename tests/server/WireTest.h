/*
 * Runs a real town in the test process and lets players reach it through CloudWire. Join makes a
 * wire, signs in through Ask and returns a player whose calls block until they are answered. The
 * town can be closed and opened again on the same port during a test, and Ears gathers what a
 * watch reports, for the test to wait on.
 */
#pragma once
#include "engine/cloud/CloudWire.h"
#include "tests/server/PortOfOwn.h"
#include "tests/server/ServerTest.h"
#include "town/Host.h"

#include <cstdlib>
#include <future>
#include <mutex>
#include <thread>

// Several players, each of whom reaches the same town through the network.
class WireTest : public ServerTest {
protected:
    explicit WireTest(Store store = Store::File) : ServerTest(store) { OpenTown(); }
    // Else the next test in this process would trust the certificate of this one.
    ~WireTest() override { unsetenv("SSL_CERT_FILE"); }

    // Always at the same place.
    void OpenTown(const std::string& certificate = {}, const std::string& key = {}) {
        // CloseTown must come first if a town is open: the new one is built before the old one is
        // let go, and both want the same port.
        _town = std::make_unique<Town::Host>(Town::Host::Settings{Settings(), _port, certificate, key});
    }
    // With TLS, which games speak from then on. They trust it once SSL_CERT_FILE leads to its certificate, which is returned.
    std::string OpenTownWithCertificate() {
        const std::string key = (DataFolder / "key.pem").string(), certificate = (DataFolder / "certificate.pem").string();
        const std::string command =
            "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -addext "
            "subjectAltName=DNS:localhost -keyout " +
            key + " -out " + certificate + " 2> /dev/null";
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
        _isSecure = true;
        OpenTown(certificate, key);
        return certificate;
    }
    void CloseTown() { _town.reset(); }
    CloudAddress AddressOf(std::uint16_t port) const { return {"localhost", std::to_string(port), _isSecure}; }

    static CloudResult<Value> Ask(CloudService& town, CloudService::Request request) {
        std::promise<CloudResult<Value>> promise;
        // The callback may refer to the promise on the stack, since get waits for it without a
        // time limit.
        town.Call(std::move(request), [&](CloudResult<Value> result) { promise.set_value(std::move(result)); });
        return promise.get_future().get();
    }
    Player Join() override {
        return Join(std::make_shared<CloudWire>(AddressOf(_port), [](int, const DocumentSnapshot&) {}));
    }
    static Player Join(const std::shared_ptr<CloudService>& town) {
        const Value session = Ask(*town, {"", "signInAnonymously", {}}).Value;
        // Holds the wire, so that the connection lives as long as the player.
        return {[town](const auto& token, const auto& function, const Value& payload) {
                    const auto result = Ask(*town, {token, function, payload});
                    if (result.IsDone()) return result.Value;
                    throw InvalidOperationError(
                        function + " wasn't answered: " + (result.Fault ? result.Fault->Flattened().at(0)->Message : "cancelled"));
                },
            {TextOf(session, "uid"), TextOf(session, "token"), ""}};
    }

    // What a player has heard in the chat, in the order in which it came.
    struct Ears {
        std::mutex Mutex;
        std::string Heard;

        void Hear(const DocumentSnapshot& snapshot) {
            const std::lock_guard lock(Mutex);
            // A change other than an addition gets a question mark, such as "?one ", so that it
            // spoils the comparison.
            for (const auto& change : snapshot.Changes)
                Heard += (change.Change == DocumentChange::Kind::Added ? "" : "?") + TextOf(change.Document, "message") + " ";
        }
        std::string HeardAfter(const std::string& last) {
            // Waits for about 20 seconds at most, then returns what there is, so that the failed
            // comparison shows it.
            for (int i = 0; i < 2000; ++i) {
                {
                    const std::lock_guard lock(Mutex);
                    if (Heard.ends_with(last + " ")) return Heard;
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            }
            return Heard;
        }
    };
    static CloudQuery Chat() {
        return CloudQuery("ChatMessages").Equal("channel", "westwood").NotOlderThan("timestamp", 0).OrderBy("timestamp");
    }
    static void Say(const Player& player, const char* message) {
        // Chat sorts by timestamp, so no two messages may share a moment.
        now += 1;
        EXPECT_TRUE(player.Succeeds("addChatMessage", Map({{"channel", "westwood"}, {"message", message}})));
    }

    // Nobody else on this machine gets it, also while the town is closed.
    const PortOfOwn _ownPort;
    const std::uint16_t _port = _ownPort.Number();
    bool _isSecure = false;
    // The last member is destroyed first: the town is gone before _ownPort is.
    std::unique_ptr<Town::Host> _town;
};
