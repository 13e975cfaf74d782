#pragma once
#include "engine/object/Asset.h"
#include "game/world/scripting/CharacterAction.h"

class ItemVisuals;
enum class EquipmentType;

// What people wear and hold. It stays so while they are out of sight; the player's own things are only covered.
namespace World::Actions {

// Changes one piece of a look: `visuals` in that place, or nothing.
class ItemVisualsAction : public CharacterAction {
protected:
    static void Wear(Who character, EquipmentType type, bool isRightHand, const Engine::Asset<ItemVisuals>& visuals);
};

class EquipItemVisualsAction : public ItemVisualsAction {
protected:
    void InvokeInternal(Who character) override;

private:
    Engine::Asset<ItemVisuals> itemVisuals;
    bool equipInRightHand = true;

    REFLECTED
};

class UnequipItemVisualsAction : public ItemVisualsAction {
public:
    UnequipItemVisualsAction();

protected:
    void InvokeInternal(Who character) override;

private:
    EquipmentType equipmentType;
    bool rightHand = true;

    REFLECTED
};

// Back to how he was designed.
class ResetItemVisualsAction : public ItemVisualsAction {
public:
    ResetItemVisualsAction();

protected:
    void InvokeInternal(Who character) override;

private:
    EquipmentType equipmentType;
    bool isRightHand = false;

    REFLECTED
};

}
