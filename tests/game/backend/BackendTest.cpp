/*
 * Gives each test a backend client on freshly reset state; Restart keeps the engine's options
 * across the stop to start with the same ones.
 */
#include "tests/game/backend/BackendTest.h"

#include "engine/object/Startup.h"

BackendTest::BackendTest() {
    Engine::CrashReports::Set(nullptr);
    Engine::Startup::Run(Engine::StartupWave::Resets);
    CreateClient();
    Frames(4);
    // Drops the entries from starting up.
    Engine::ServiceLog::Take();
}

void BackendTest::CreateClient() { Backend = Engine::Object::Create("Backend")->Add<Client>(); }

void BackendTest::Restart() {
    const Engine::EngineOptions options = Engine::Options();
    Engine::StopEngine();
    Engine::StartEngine(options);
    Engine::Startup::Run(Engine::StartupWave::Resets);
    CreateClient();
}
