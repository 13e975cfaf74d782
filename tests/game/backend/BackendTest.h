#pragma once
#include "engine/device/CrashReports.h"
#include "engine/device/ServiceLog.h"
#include "game/backend/FirebaseWrapper.h"
#include "tests/fixture/GameTest.h"

#include <gmock/gmock.h>

// The backend's client against the embedded backend, signed in.
class BackendTest : public GameTest {
protected:
    using Client = Backend::FirebaseWrapper;

    BackendTest();
    // The same device starts the game anew.
    void Restart();
    void CreateClient();

    // Callbacks that write down what came: "Hard: No network connection."
    Client::OnSuccess<> Done() {
        return {_owner, [this] { Answers.push_back("done"); }};
    }
    Client::OnFailure Failed() {
        return {_owner, [this](Backend::FailureType type, const std::string& text) {
                    Answers.push_back((type == Backend::FailureType::Hard ? "Hard: " : "Soft: ") + text);
                }};
    }
    std::vector<std::string> TakeAnswers() { return std::exchange(Answers, {}); }
    // What the crash reporter was told as non-fatal errors.
    static std::vector<std::string> Reports() { return static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get()).Errors(); }
    static std::string ReportedUser() { return static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get()).User(); }

    Engine::Ref<Client> Backend;
    std::vector<std::string> Answers;
    std::shared_ptr<int> _owner = std::make_shared<int>();
};
