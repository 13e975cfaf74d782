#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "engine/scene/PersistentGuid.h"

#include <optional>
#include <string>
#include <vector>

class PersistentItem;
namespace Battles {
class BattleController;
}
namespace Character {
class Character;
enum class NpcID;
}

namespace QuestSystem {

class QuestPart;

enum class QuestPartRequirementType { None = 0, YarnVariableValue, ItemInInventory, ItemEquipped, KilledEnemy, KilledEnemyGlobal };

// What an automatic part of a quest waits for. The two operands say what:
//
//     kind               questPartRequirementData1    questPartRequirementData2
//     YarnVariableValue  the variable, "$fedTheCat"   at least this number, exactly this text, or true or false
//     ItemInInventory    the item's id
//     ItemEquipped       the item's id
//     KilledEnemy        the enemy, Wolf              how many since the part began
//     KilledEnemyGlobal  the enemy                    how many in the character's whole life
//
// In its text {0} is the variable's value, or the item; {1} the second operand; {2} the number of kills.
class QuestPartRequirement : public Engine::SharedObject {
public:
    // Those that listen now.
    static std::vector<Engine::Shared<QuestPartRequirement>> RunningQuestPartRequirements;

    QuestPart* questPart = nullptr;
    int id = 0;
    std::string requirementText;
    QuestPartRequirementType Type{};
    std::string questPartRequirementData1, questPartRequirementData2;
    bool hasQuestMarker = false;
    Engine::GuidReference guidMarker;

    void Init();
    void Start();
    void Stop();
    bool IsRunning() const;
    // Silent for whoever only shows it; else a changed answer is told.
    bool EvaluateQuestPartRequirement(bool silent);
    std::string GetRequirementText() const;
    std::string TextName() const;

    static void InitRunning() { RunningQuestPartRequirements.clear(); }

private:
    using Defeated = std::vector<Engine::Ref<::Character::Character>>;

    void ExpectNames() const;
    void Listen(bool starts);
    void OnFloatChanged(float value);
    void OnBoolChanged(bool value);
    void OnStringChanged(std::string value);
    void OnItem(Engine::Shared<::PersistentItem> item);
    void OnOpponentsDefeated(Engine::Ref<::Battles::BattleController> battle, Defeated defeated);

    bool Evaluate() const;
    bool EvaluateYarnVariable() const;
    bool EvaluateKilledEnemy() const;
    ::Character::NpcID Enemy() const;
    int GlobalKills() const;
    int QuestKills() const;
    void NotifyKill() const;

    bool _lastEvaluation = false;
    int _cachedKilledEnemyGlobalCount = 0;

    REFLECTED
};

}
