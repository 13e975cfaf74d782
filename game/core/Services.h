#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"

#include <string>

class GameDialogueRunner;
class ItemRepository;
class UIManager;
class VignetteController;
namespace Backend {
class FirebaseWrapper;
}
namespace Character {
class DungeonPlayer;
class Player;
}
namespace Core {
class SaveManager;
}
namespace QuestSystem {
class QuestManager;
}
namespace Skills {
class SkillRepository;
}
namespace UI {
class NotificationsManager;
}
namespace World::Cutscenes {
class IntroCutscene;
}

// The hub of the world scene, created before everything else there: it loads the character, lets the world start, and holds
// what the rest of the game reaches through it.
class Services : public Engine::Component {
public:
    // The live hub; none before the first world scene.
    static Engine::Ref<Services> Instance;
    // The world is still starting; the application is paused or about to end.
    static bool IsStarting;
    static bool IsQuittingOrPaused;
    // The frame in which the world had started, and the version that had written the loaded save.
    static int StartedFrame;
    static std::string LoadedSaveVersion;
    // Leaves the world as it is; saving is up to the caller.
    static void GoToTitle(const std::string& startScene = "StartScene");

    static Engine::Ref<::Backend::FirebaseWrapper> FirebaseWrapper();
    static Engine::Ref<::Core::SaveManager> SaveManager();

    Engine::Ref<::UIManager> UIManager() const { return _uiManager; }
    const Engine::Asset<::ItemRepository>& ItemRepository() const { return _itemRepository; }
    const Engine::Asset<::Skills::SkillRepository>& SkillRepository() const { return _skillRepository; }
    Engine::Ref<::QuestSystem::QuestManager> QuestManager;
    Engine::Ref<::UI::NotificationsManager> NotificationsManager;
    Engine::Ref<GameDialogueRunner> DialogueRunner;
    Engine::Ref<::VignetteController> VignetteController;
    Engine::Ref<::Character::Player> Player;
    Engine::Ref<::Character::DungeonPlayer> DungeonPlayer;
    Engine::Ref<::Character::Player> CurrentPlayer;  // the one of the two that the player controls now
    Engine::Ref<Engine::Object> PlayerSpawnPoint;    // where a new character stands
    Engine::Ref<::World::Cutscenes::IntroCutscene> IntroCutscene;

    // In unscaled seconds. Enemies leave the player alone for a moment after it.
    float LastDialogueEndOrBattleEndTime = 0;

    static void Init();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationQuit() override;

private:
    void LoadSelectedSlot();
    Engine::Routine WaitForGameToLoadRoutine();
    Engine::Routine NewLocalDayRoutine();
    Engine::Routine NewServerVerifiedDayRoutine();

    Engine::Ref<::UIManager> _uiManager;
    Engine::Asset<::ItemRepository> _itemRepository;
    Engine::Asset<::Skills::SkillRepository> _skillRepository;
    Engine::DateTime _pauseTime;
    bool _isPaused = false;

    REFLECTED
};
