#include "game/progression/QuestsInGame.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "game/core/LocalizationHelper.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"

#include <algorithm>
#include <set>

REFLECT(QuestSystem::QuestsInGame, Engine::AssetObject)
    FIELD(quests)
    FIELD(_folder)
    AFTER_READING(Collect)
END

namespace QuestSystem {

void QuestsInGame::Collect() {
    if (!_folder.empty())
        for (const std::string& file : Engine::AssetStore::FilesBelow(_folder, ".yaml")) {
            if (!file.ends_with("/Quest.yaml")) continue;
            const auto quest = Engine::LoadAsset<Quest>(file.substr(0, file.rfind('.')));
            // What a character does moves its requirements, and an asset is for reading.
            quests.push_back(std::static_pointer_cast<Quest>(Engine::DeepCopy(*quest)));
        }
    std::ranges::stable_sort(quests, {}, [](const auto& quest) { return quest->id; });
    for (const auto& quest : quests)
        quest->VisitTexts([](const std::string& key, const std::string& english) {
            Engine::Localization::AddEntry("en", ::Localization::LocalizationHelper::GameTable, key, english);
        });
}

Engine::Shared<Quest> QuestsInGame::GetQuestById(int id) const {
    const auto found = std::ranges::lower_bound(quests, id, {}, [](const auto& quest) { return quest->id; });
    return found != quests.end() && (*found)->id == id ? *found : nullptr;
}

std::vector<std::string> QuestsInGame::ValidateQuestsInGame() const {
    std::vector<std::string> mistakes;
    std::set<int> ids;
    for (const auto& quest : quests) {
        const auto tell = [&](const std::string& mistake) { mistakes.push_back(Engine::Format("Quest {0} ", quest->id) + mistake); };
        if (!ids.insert(quest->id).second) tell("is there twice.");
        if (quest->questParts.empty()) tell("has no parts.");
        else if (quest->questParts.back()->progressMechanic == ProgressMechanic::Automatic)
            tell("never ends: its last part must be Manual.");
        std::set<int> parts;
        for (const auto& part : quest->questParts) {
            if (!parts.insert(part->id).second) tell(Engine::Format("has two parts {0}.", part->id));
            std::set<std::string> enemies;
            for (const auto& requirement : part->questPartRequirements) {
                const bool counts = requirement->Type == QuestPartRequirementType::KilledEnemy ||
                    requirement->Type == QuestPartRequirementType::KilledEnemyGlobal;
                if (counts && !enemies.insert(requirement->questPartRequirementData1).second)
                    tell(Engine::Format("counts each {0} twice in part {1}.", requirement->questPartRequirementData1, part->id));
            }
        }
        std::set<QuestSolutionQuality> qualities;
        for (const QuestEnding& ending : quest->questEndings) {
            if (ending.questSolutionQuality == QuestSolutionQuality::NotAnEnding) {
                tell("has an invalid quest ending quality assigned.");
                break;
            }
            if (!qualities.insert(ending.questSolutionQuality).second) {
                tell("has duplicate quest endings with the same solution quality.");
                break;
            }
        }
    }
    return mistakes;
}

}
