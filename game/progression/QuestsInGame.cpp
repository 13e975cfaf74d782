/*
 * Gathers the quests listed in the asset and those from a folder into one list sorted by id, and
 * finds them there. Collect loads, sorts, reports double ids and then enters the English texts.
 * GetQuestById searches by halves, so whoever changes the list later must sort it again.
 */
#include "game/progression/QuestsInGame.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "game/core/LocalizationHelper.h"
#include "game/progression/Quest.h"

#include <algorithm>

REFLECT(QuestSystem::QuestsInGame, Engine::AssetObject)
    FIELD(quests)
    FIELD(_folder)
    AFTER_READING(Collect)
END

namespace QuestSystem {

void QuestsInGame::Collect() {
    if (!_folder.empty())
        for (const std::string& file : Engine::AssetStore::FilesBelow(_folder, ".yaml")) {
            // The slash demands the whole name: Cat/Quest.yaml is taken, Cat/OldQuest.yaml isn't.
            if (!file.ends_with("/Quest.yaml")) continue;
            // One that can't be read takes no other along.
            Engine::Guard(
                [&] {
                    // Assets are named without the ending, here Cat/Quest.
                    const auto quest = Engine::LoadAsset<Quest>(file.substr(0, file.rfind('.')));
                    // What a character does moves its requirements, and an asset is for reading.
                    quests.push_back(std::static_pointer_cast<Quest>(Engine::DeepCopy(*quest)));
                },
                [&] { return file; });
        }
    // Must come before the validation, which compares neighbours.
    std::ranges::stable_sort(quests, {}, [](const auto& quest) { return quest->id; });
    ValidateQuestsInGame();
    for (const auto& quest : quests)
        quest->VisitTexts([](const std::string& key, const std::string& english) {
            Engine::Localization::AddEntry("en", ::Localization::LocalizationHelper::GameTable, key, english);
        });
}

// Saves know quests by their ids. What is wrong within one it tells itself.
void QuestsInGame::ValidateQuestsInGame() const {
    const auto same = std::ranges::adjacent_find(quests, {}, [](const auto& quest) { return quest->id; });
    if (same != quests.end())
        Engine::Errors::Report(Engine::FormatError(Engine::Format("two quests have the id {0}", (*same)->id)), "quests");
}

Engine::Shared<Quest> QuestsInGame::GetQuestById(int id) const {
    // Finds the first id that isn't smaller: asked for 5 among 3 and 7 it stops at 7, and the
    // comparison below turns that into none.
    const auto found = std::ranges::lower_bound(quests, id, {}, [](const auto& quest) { return quest->id; });
    return found != quests.end() && (*found)->id == id ? *found : nullptr;
}

}
