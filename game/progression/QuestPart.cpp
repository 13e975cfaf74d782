/*
 * Runs one step of a quest: gives its requirements their way back to it, starts and stops their
 * listening, and asks QuestManager to go on once all of them hold. Init has to come before Start,
 * since the requirements reach the part and its quest through the pointer set there. Texts are
 * looked up by keys made from the quest's key and the part's id.
 */
#include "game/progression/QuestPart.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPartRequirement.h"

#include <algorithm>

REFLECT_ENUM(QuestSystem::ProgressMechanic, Manual, Automatic)
REFLECT(QuestSystem::QuestPart, Engine::SharedObject)
    FIELD(id)
    FIELD(description)
    FIELD(progressMechanic)
    FIELD(hasQuestMarker)
    FIELD(guidMarker)
    FIELD(questPartRequirements)
END

namespace QuestSystem {

void QuestPart::Init() {
    for (const auto& requirement : questPartRequirements) {
        requirement->questPart = this;
        requirement->Init();
    }
}

void QuestPart::Start() {
    if (progressMechanic != ProgressMechanic::Automatic) return;
    // Listening comes first and the check after it, so that what held before this part began
    // counts too.
    for (const auto& requirement : questPartRequirements) requirement->Start();
    EvaluateQuestPart();
}

void QuestPart::EvaluateQuestPart() {
    // Without requirements this stays true, and an automatic part moves on at once.
    bool doAllHold = true;
    // All of them, since each remembers its answer and tells of a change.
    for (const auto& requirement : questPartRequirements) doAllHold = requirement->EvaluateQuestPartRequirement(false) && doAllHold;
    const auto quests = ::Services::Instance->QuestManager;
    // Whoever heard of a change may have moved the quest on already.
    if (doAllHold && quests->IsQuestPartActive(quest->id, id)) quests->ProgressQuest(quest->id);
}

void QuestPart::Stop() {
    for (const auto& requirement : questPartRequirements) requirement->Stop();
}

std::string QuestPart::TextName() const { return Engine::Format("Part{0}", id); }

std::string QuestPart::GetDescription() const { return ::Localization::LocalizationHelper::GetLocalizedString(quest->TextKey(TextName())); }

bool QuestPart::DoesPartOrRequirementsHaveQuestMarker() const {
    return HasQuestMarker() || std::ranges::any_of(questPartRequirements, [](const auto& each) { return each->hasQuestMarker; });
}

}
