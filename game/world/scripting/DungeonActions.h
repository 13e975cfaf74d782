#pragma once
#include "engine/object/Shared.h"
#include "game/world/scripting/CustomAction.h"

class PersistentItem;
namespace UI {
enum class CompareItemPopupEntryAction;
}
namespace World::Dungeons {
enum class DungeonClearRewardType;
}

// What doors, chests and signs of the dungeon do.
namespace World::Actions {

class LeaveDungeonAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
class NextDungeonAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
// All enemies of the room come.
class TauntDungeonEnemiesAction : public CustomAction {
protected:
    void InvokeInternal() override;
};

class OpenDungeonClearRewardAction : public CustomAction {
public:
    OpenDungeonClearRewardAction();

protected:
    void InvokeInternal() override;

private:
    ::World::Dungeons::DungeonClearRewardType DungeonClearRewardType;

    REFLECTED
};

class OpenDungeonLootRollAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
class OpenDungeonPermanentUpgradesViewAction : public CustomAction {
protected:
    void InvokeInternal() override;
};

// Who has never been down there first hears what it is; a run that waits can be resumed.
class OpenDungeonGateViewAction : public CustomAction {
protected:
    void InvokeInternal() override;
};
class OpenDungeonPausePopupAction : public CustomAction {
protected:
    void InvokeInternal() override;
};

// Three weapons, of which the player takes one.
class OpenDungeonWeaponChest : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    void OnItemSelected(::UI::CompareItemPopupEntryAction action, Engine::Shared<::PersistentItem> item);
};

}
