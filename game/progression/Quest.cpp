/*
 * Holds the written content of a quest and answers questions about it; how far a player has come
 * isn't kept here. After reading, CheckWriting refuses a quest with mistakes, and the lookups by
 * id or quality rely on that, since they stop at the first match. Init links the parts to their
 * quest before they are used. Texts shown to the player are found by keys built from ids and enum
 * names, and VisitTexts builds the same keys for the English originals.
 */
#include "game/progression/Quest.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/core/ContentKinds.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/ResourceType.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/world/scripting/CustomAction.h"

#include <algorithm>
#include <set>

REFLECT(QuestSystem::QuestReward)
    FIELD(resourceType)
    FIELD(amount)
    AFTER_READING(ExpectNames)
END
REFLECT(QuestSystem::QuestEnding)
    FIELD(questSolutionQuality)
    FIELD(endingText)
    FIELD(rewards)
END
REFLECT(QuestSystem::Quest, Engine::AssetObject)
    FIELD(id)
    FIELD(title)
    FIELD(description)
    FIELD(questType)
    FIELD(questTags)
    FIELD(eventID)
    FIELD(onReset)
    FIELD(questParts)
    FIELD(questEndings)
    FIELD(nextQuest)
    AFTER_READING(CheckWriting)
END

namespace QuestSystem {

using ::Localization::LocalizationHelper;

// Each of these would be met only by whoever plays that far.
void Quest::CheckWriting() const {
    // Mistakes are collected and raised together at the end, so that one reading shows them all,
    // separated by semicolons.
    std::string mistakes;
    const auto tell = [&](const std::string& mistake) { mistakes += (mistakes.empty() ? "" : "; ") + mistake; };
    // Only a quality other than NotAnEnding, given at the last part, lets QuestManager end a quest
    // from there. The first test also keeps back() away from an empty list.
    if (questParts.empty()) tell("this quest has no parts");
    else if (questParts.back()->progressMechanic == ProgressMechanic::Automatic)
        tell("this quest never ends: its last part must be Manual");
    std::set<int> parts;
    for (const auto& part : questParts) {
        // Parts are found by id, so a second part with the same id could never be reached. Ids 1,
        // 2, 2 give "there are two parts 2".
        if (!parts.insert(part->id).second) tell(Engine::Format("there are two parts {0}", part->id));
        std::set<std::string> enemies;
        for (const auto& requirement : part->questPartRequirements) {
            using enum QuestPartRequirementType;
            const bool counts = requirement->Type == KilledEnemy || requirement->Type == KilledEnemyGlobal;
            // Both kinds of kill share one set: an enemy counted once as KilledEnemy and once as
            // KilledEnemyGlobal in the same part is a mistake too. Another part may count it
            // again.
            if (counts && !enemies.insert(requirement->questPartRequirementData1).second)
                tell(Engine::Format("part {0} counts each {1} twice", part->id, requirement->questPartRequirementData1));
        }
    }
    std::set<QuestSolutionQuality> qualities;
    for (const QuestEnding& ending : questEndings) {
        if (ending.questSolutionQuality == QuestSolutionQuality::NotAnEnding) tell("NotAnEnding is no ending");
        else if (!qualities.insert(ending.questSolutionQuality).second)
            tell("there are two endings " + Engine::EnumName(ending.questSolutionQuality));
    }
    if (!mistakes.empty()) throw Engine::FormatError(mistakes);
}

QuestReward::QuestReward() : resourceType{} {}
void QuestReward::ExpectNames() const {
    // For an item, amount is its id and so has to name an item; for other types it is a quantity
    // and there is nothing to look up.
    if (resourceType == ::ResourceType::Item) Engine::ContentNames::Expect(Content::ItemNames, std::to_string(amount));
}
Quest::Quest() : eventID{} {}

void Quest::Init() {
    // The link back is set first, so that a part's Init can already reach its quest. It points at
    // this object, which has to outlive the use of its parts.
    for (const auto& part : questParts) {
        part->quest = this;
        part->Init();
    }
}

std::string Quest::TextKey(const std::string& name) const { return Engine::Format("Quests/{0}/{1}", id, name); }

std::string Quest::GetTitle() const { return LocalizationHelper::GetLocalizedString(TextKey("Title")); }
std::string Quest::GetDescription() const { return LocalizationHelper::GetLocalizedString(TextKey("Description")); }
// The key holds the name of the quality, so renaming a value of that enum loses the translations
// of its endings.
std::string Quest::GetEndingText(const QuestEnding& ending) const {
    return LocalizationHelper::GetLocalizedString(TextKey(Engine::EnumName(ending.questSolutionQuality)));
}

Engine::Shared<QuestPart> Quest::GetQuestPart(int partId) const {
    const auto found = std::ranges::find_if(questParts, [partId](const auto& part) { return part->id == partId; });
    return found == questParts.end() ? nullptr : *found;
}

const QuestEnding* Quest::GetQuestEnding(QuestSolutionQuality quality) const {
    const auto found = std::ranges::find(questEndings, quality, &QuestEnding::questSolutionQuality);
    // Points into questEndings and holds only as long as that list isn't changed.
    return found == questEndings.end() ? nullptr : &*found;
}

// Gives the position in the list, which needn't follow the ids: with parts 10, 5, 7 the index of 5
// is 1.
int Quest::GetQuestPartIndex(int partId) const {
    const auto found = std::ranges::find_if(questParts, [partId](const auto& part) { return part->id == partId; });
    if (found == questParts.end())
        throw Engine::OutOfRangeError("questPartId", Engine::Format("Quest {0} does not have a QuestPart with id {1}", id, partId));
    return static_cast<int>(found - questParts.begin());
}

// These keys must stay the same as those the getters look up, or translators would fill entries
// that nobody reads.
void Quest::VisitTexts(const std::function<void(const std::string&, const std::string&)>& visit) const {
    visit(TextKey("Title"), title);
    visit(TextKey("Description"), description);
    for (const auto& part : questParts) {
        visit(TextKey(part->TextName()), part->description);
        for (const auto& requirement : part->questPartRequirements)
            visit(TextKey(part->TextName() + "/" + requirement->TextName()), requirement->requirementText);
    }
    for (const QuestEnding& ending : questEndings) visit(TextKey(Engine::EnumName(ending.questSolutionQuality)), ending.endingText);
}

}
