#include "tests/game/title/TitleTest.h"

#include "engine/cloud/Cloud.h"
#include "engine/device/CrashReports.h"
#include "engine/device/ServiceLog.h"
#include "engine/object/Scene.h"
#include "engine/object/Startup.h"
#include "engine/scene/SceneLoader.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/core/DeploymentKeys.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"

using Backend::FirebaseWrapper;

static void RunStartUp() {
    Engine::CrashReports::Set(nullptr);
    Engine::Startup::Run(Engine::StartupWave::Resets);
    Core::DeploymentKeys::CreateMissing();
    Engine::ServiceLog::Take();
}

TitleTest::TitleTest(Engine::Display display) : GameTest(display) { RunStartUp(); }

void TitleTest::Restart() {
    const Engine::EngineOptions options = Engine::Options();
    Engine::StopEngine();
    Engine::StartEngine(options);
    RunStartUp();
}

void TitleTest::Boot() {
    Engine::SceneLoader::Load("BootScene");
    Engine::SceneLoader::FinishAll();
    for (int i = 0; i < 200 && Engine::Scene::Active().Name() != "StartScene"; ++i) Frames(1);
    ASSERT_EQ(Engine::Scene::Active().Name(), "StartScene");
}

double TitleTest::WaitForTitle() {
    int frames = 0;
    for (; frames < 2000 && !At("Start/Button").Get<Engine::Selectable>()->Interactable(); ++frames) Frames(1);
    Seconds(0.6);  // until the loading screen, which takes all keys, is gone
    return frames * 0.02;
}

void TitleTest::OpenMenu() {
    Boot();
    WaitForTitle();
    Title().StartClick();
    Seconds(1.2);
}

StartScene::StartSceneController& TitleTest::Title() const { return *Engine::FindAll<StartScene::StartSceneController>(true).at(0); }

Engine::Object& TitleTest::At(const char* path) const {
    const auto found = Title().Owner().ChildByName(path);
    if (!found) throw Engine::ArgumentError(std::string("the title has no ") + path);
    return *found;
}

void TitleTest::Tap(const Engine::Object& object) { GameTest::Tap(Engine::RectTransform::Of(object)->WorldBounds().Center()); }

UI::ConfirmPopup& TitleTest::Question() { return *UI::GlobalCanvas::Instance->ConfirmPopup(); }
bool TitleTest::IsLoadingWindowShown() { return UI::GlobalCanvas::Instance->Owner().ChildByName("Loading Window")->IsActive(); }

void TitleTest::MakeAccount(const std::string& email) {
    FirebaseWrapper::Instance->Auth()->CurrentUser()->Link(email, "123456", {});
    Frames(4);
    ASSERT_TRUE(FirebaseWrapper::Instance->IsSignedInWithAccount());
}

std::string TitleTest::Backups() {
    std::string names;
    const auto owner = std::make_shared<int>();
    FirebaseWrapper::Instance->ListCharacterBackups({owner,
                                                        [&](std::vector<Backend::CharacterBackupSummaryDTO> summaries) {
                                                            for (const auto& summary : summaries)
                                                                names += (names.empty() ? "" : ", ") + summary.name;
                                                        }},
        {});
    Frames(4);
    return names;
}

void TitleTest::Upload(const std::string& name, double playTime) {
    FirebaseWrapper::Instance->SaveCharacterBackup(SavedCharacter(name, playTime), {}, {});
    Frames(4);
}

std::string TitleTest::Slots() {
    std::string text;
    for (const auto& [slot, document] : Core::SaveManager::GetAllLocalSaveSlots())
        if (document) text += (text.empty() ? "" : ", ") + std::to_string(slot) + " " + document->name;
    return text;
}
