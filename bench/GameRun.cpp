/*
 * Runs the game from a temporary folder that is named after the process, so that runs side by side
 * don't meet. The constructor makes the folder and chooses the clock, Write adds content, and
 * Start then hands the folders to the engine. OpenWorld calls Start itself and goes on through the
 * startup waves and the first scene, running frames until the services are ready.
 */
#include "bench/GameRun.h"

#include "engine/object/Log.h"
#include "engine/object/Loop.h"
#include "engine/object/Startup.h"
#include "engine/scene/SceneLoader.h"
#include "game/core/Bootstrap.h"
#include "game/core/DeploymentKeys.h"
#include "game/core/Services.h"

#include <unistd.h>

#include <fstream>

namespace Benchmarks {

using namespace Engine;

GameRun::GameRun(bool hasSteadyFrames) : _folder(std::filesystem::temp_directory_path() / ("lodestar-bench-" + std::to_string(getpid()))) {
    Log::SetQuiet(true);
    Clock::SetCurrent(hasSteadyFrames ? &_clock : nullptr);
    std::filesystem::create_directories(_folder / "content");
}

GameRun::~GameRun() {
    // The engine stops first, while its clock and folder still exist. The clock is a member, so it
    // may not stay current beyond this destructor.
    StopEngine();
    Clock::SetCurrent(nullptr);
    std::filesystem::remove_all(_folder);
}

void GameRun::Write(const std::string& path, const std::string& text) const {
    std::filesystem::create_directories((_folder / "content" / path).parent_path());
    std::ofstream(_folder / "content" / path) << text;
}

void GameRun::Start() const {
    StartEngine({Display::None, _folder.string(), {(_folder / "content").string(), "content", "build/play/content"}});
    Core::DeploymentKeys::CreateMissing();
    Startup::Run(StartupWave::Resets);
}

void GameRun::OpenWorld() {
    Start();
    Startup::Run(StartupWave::BeforeFirstScene);
    Core::Bootstrap::SCENE_TO_LOAD = "WorldScene";
    SceneLoader::Load("FirstScene");
    SceneLoader::FinishAll();
    Startup::Run(StartupWave::AfterFirstScene);
    while (!::Services::Instance || ::Services::IsStarting) Frame();
}

void GameRun::Frame() {
    // Moves the steady clock on by 20 ms before the frame reads it. Without steady frames that
    // clock isn't the current one.
    _clock.Step();
    Loop::RunFrame();
}

}
