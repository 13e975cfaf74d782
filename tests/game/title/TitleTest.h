#pragma once
#include "engine/object/Object.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/title/StartSceneController.h"
#include "tests/fixture/GameTest.h"
#include "tests/game/SavedCharacters.h"

namespace UI {
class ConfirmPopup;
}

// The real boot and title scenes, without a window.
class TitleTest : public GameTest {
protected:
    explicit TitleTest(Engine::Display display = Engine::Display::None);

    // Up to the wait for the cloud.
    void Boot();
    // The title step is there and may be ended. Answers how long that took.
    double WaitForTitle();
    // Boots, and goes on to the menu.
    void OpenMenu();
    // The real start-up, a second time on the same device.
    void Restart();

    StartScene::StartSceneController& Title() const;
    Engine::Object& At(const char* path) const;  // below the title's interface: "Edges/Menu/Continue"
    bool IsShown(const char* path) const { return At(path).IsActiveInHierarchy(); }
    using GameTest::Tap;
    void Tap(const Engine::Object& object);
    static UI::ConfirmPopup& Question();
    static bool IsLoadingWindowShown();
    // Somebody with an account instead of the guest.
    void MakeAccount(const std::string& email = "ann@example.org");
    // What the cloud keeps for who is signed in: "Ann, Bob".
    std::string Backups();
    void Upload(const std::string& name, double playTime);
    static std::string Slots();  // "1 Ann, 3 Bob"
};
