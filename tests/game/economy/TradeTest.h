#pragma once
#include "engine/scene/SceneLoader.h"
#include "game/character/Player.h"
#include "game/core/save/SaveManager.h"
#include "game/presentation/UIManager.h"
#include "tests/game/ui/InterfaceTest.h"

// The world as players get it, with a save of its own: it can be left and loaded again.
class TradeTest : public InterfaceTest {
protected:
    TradeTest() {
        ::Core::SaveManager::Instance->Reset();
        ::Core::SaveManager::Instance->CurrentSaveSlot = 1;
        LoadWorld();
    }
    void LoadWorld() {
        Engine::SceneLoader::Load("WorldScene");
        Engine::SceneLoader::FinishAll();
        SettleWorld();
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static Engine::Ref<UIManager> Interface() { return ::UIManager::Current(); }
};
