/*
 * Sets up the two layers that world tests stand on. The constructor makes the objects of the whole
 * run once and lets them survive scene loads; after that a test opens either a small scene put
 * together from text or the shipped one. Each way in chooses the save slot first, because the
 * scene reads it as it starts.
 */
#include "tests/game/WorldTest.h"

#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "engine/object/Startup.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Template.h"
#include "game/character/Player.h"
#include "game/core/DeploymentKeys.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"

#include <cstdlib>

WorldTest::WorldTest(Engine::Display display) : GameTest(display) {
    Engine::Startup::Run(Engine::StartupWave::Resets);
    Core::DeploymentKeys::CreateMissing();
    // The template is registered as text before it is loaded by the same path without its ending.
    // Names such as Dark and Cover refer to the children listed beneath.
    AddContent("templates/WholeRun.yaml", R"(
children:
  Saves: {SaveManager: }
  Store: {IapManager: {_iapShopRepository: store/products}}
  Interface:
    GlobalCanvas: {_confirmPopup: Question, _globalFader: Dark, _loadingScreen: Cover, _loadingWindow: Wait}
    children:
      Dark: {active: false, CanvasGroup: {_alpha: 0}, GlobalFader: {_fadeGroup: Dark}}
      Cover: {active: false, CanvasGroup: {_alpha: 0}, GlobalFader: {_fadeGroup: Cover}}
      Question: {active: false, ConfirmPopup: }
      Wait: {active: false, UiText: , LoadingWindow: {_text: Wait}}
)");
    Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/WholeRun"))->SurviveSceneLoads();
}

// The services hub with the player. `hub`: more of its fields.
static std::string SmallWorld(
    const std::string& hero, const std::string& hub, const std::string& interface, const std::string& moreObjects) {
    // The pieces are pasted in as they are, so their form matters: `hub` needs lines indented by
    // six spaces to land among the fields of Services, `hero` and `interface` go between braces,
    // and `moreObjects` is indented by two.
    return R"(
objects:
  Hub:
    Services:
      _uiManager: Interface
      _itemRepository: items/repository
      _skillRepository: player/skills
      QuestManager: Quests
      Player: Player
      CurrentPlayer: Player
      PlayerSpawnPoint: Spawn
      IntroCutscene: Intro
)" + hub +
        R"(
  Quests: {QuestManager: {questsInGame: quests/all}}
  Player: {)" +
        hero +
        R"(}
  Spawn: {position: 12 -3}
  Intro: {IntroCutscene: {skipIntroCutscene: true}}
  Interface: {)" +
        interface + "}\n" + moreObjects;
}

static void ChooseSlot(int slot) {
    // The reset drops the state of an earlier world, so that the next scene loads from the slot.
    Core::SaveManager::Instance->Reset();
    Core::SaveManager::Instance->CurrentSaveSlot = slot;
}

void WorldTest::StartWorld(int slot, const std::string& moreObjects, const std::string& views) {
    ChooseSlot(slot);
    OpenScene(SmallWorld(Hero, "", "UIManager: {_views: [" + views + "]}", moreObjects));
}

void WorldTest::StartWorldWithInterface(const std::string& moreObjects, const std::string& manager, int slot) {
    ChooseSlot(slot);
    OpenScene(SmallWorld(Hero, "      NotificationsManager: Interface/Scaled/Safe/Notices",
        "template: templates/WorldInterface, UIManager: {" + manager + "}", moreObjects));
}

void WorldTest::EnterWorld() {
    ChooseSlot(1);
    Engine::SceneLoader::Load("WorldScene");
    Engine::SceneLoader::FinishAll();
    SettleWorld();
}

void WorldTest::EnterSquare() {
    EnterWorld();
    Services::Instance->Player->Owner().SetPosition({0, -1.2f, 0});
    Seconds(1.5);
}

// Read once when the program starts; null when the variable is not set, and then SavePicture does
// nothing.
static const char* const PictureFolder = std::getenv("LODESTAR_PAGES");
bool WorldTest::SavesPictures() { return PictureFolder != nullptr; }
void WorldTest::SavePicture(const std::string& name) {
    if (PictureFolder) Engine::Screen::Read().Save(std::string(PictureFolder) + "/" + name + ".png");
}
