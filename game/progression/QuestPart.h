#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "engine/scene/PersistentGuid.h"

#include <string>
#include <vector>

namespace QuestSystem {

class Quest;
class QuestPartRequirement;

enum class ProgressMechanic { Manual = 0, Automatic };

// One step of a quest. A manual one waits until a talk or an action moves the quest on; an automatic one does so itself, as soon as
// all its requirements hold. The last step is always manual, since somebody must choose the ending.
class QuestPart : public Engine::SharedObject {
public:
    Quest* quest = nullptr;  // whose part it is
    int id = 0;
    std::string description;
    ::QuestSystem::ProgressMechanic progressMechanic{};
    bool hasQuestMarker = false;
    Engine::GuidReference guidMarker;
    std::vector<Engine::Shared<QuestPartRequirement>> questPartRequirements;

    void Init();
    // Becomes the current part. One whose requirements hold already moves the quest on inside this call.
    void Start();
    void EvaluateQuestPart();
    void Stop();

    std::string GetDescription() const;
    std::string TextName() const;  // in the keys of its texts
    const std::vector<Engine::Shared<QuestPartRequirement>>& GetQuestPartRequirements() const { return questPartRequirements; }
    // That of an automatic part is shown by its requirements.
    bool HasQuestMarker() const { return hasQuestMarker && progressMechanic == ProgressMechanic::Manual; }
    bool DoesPartOrRequirementsHaveQuestMarker() const;

    REFLECTED
};

}
