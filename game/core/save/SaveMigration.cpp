/*
 * Repairs a loaded document in place so that the present game can play it. MigrateSaveData runs
 * the steps in a fixed order: some compare saveVersion with a limit, others look only at the
 * content and so run at each load. The steps reach into lists such as activeQuests and skills
 * without a null check, so the loader makes the missing containers first. No step raises
 * saveVersion. An exception ends the remaining steps and is logged, while the changes made before
 * it stay.
 */
#include "engine/text/Culture.h"
#include "game/core/Analytics.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/PersistentItem.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

// What documents of old versions need before they can be played. The steps run in this order; each looks at the version that
// had saved the document.
namespace Core {

using ::Character::NpcID;
using ::Skills::SkillID;

// An empty text counts as 0.0.0, older than any real release; a part that is no number raises a
// FormatError. "1.1.130" gives {1, 1, 130}.
std::vector<int> SaveManager::GetVersionAsIntArray(const std::string& version) {
    if (version.empty()) return {0, 0, 0};
    std::vector<int> parts;
    for (std::string_view rest = version;;) {
        const auto dot = rest.find('.');
        const auto part = Engine::ParseInt(rest.substr(0, dot));
        if (!part) throw Engine::FormatError("\"" + version + "\" is no version");
        parts.push_back(*part);
        if (dot == std::string_view::npos) return parts;
        rest.remove_prefix(dot + 1);
    }
}

// Compares number by number, so "1.1.99" is below "1.1.130", which a comparison of the texts would
// turn round.
int SaveManager::CompareVersions(const std::string& left, const std::string& right) {
    return CompareVersions(GetVersionAsIntArray(left), GetVersionAsIntArray(right));
}
int SaveManager::CompareVersions(const std::vector<int>& left, const std::vector<int>& right) {
    // Vectors compare part by part, and a shorter one that matches so far is the lesser: {1, 1}
    // against {1, 1, 0} gives -1.
    return left < right ? -1 : left > right ? 1 : 0;
}

// Turns the FormatError of the parser into an answer. The empty text passes, as it parses to
// 0.0.0.
static bool IsVersion(const std::string& text) {
    try {
        SaveManager::GetVersionAsIntArray(text);
        return true;
    } catch (const Engine::FormatError&) {
        return false;
    }
}

std::optional<std::string> SaveManager::GetHighestSaveVersion(const ::SaveDataDTO& document) {
    const std::string* version = document.YarnStrings ? document.YarnStrings->Find(HighestSaveVersionKey) : nullptr;
    return version && IsVersion(*version) ? std::optional(*version) : std::nullopt;
}

namespace {

constexpr int HighestOldBloodstones = 5000;

// A chest once gave its loot twice: at most one item of each id goes, from the inventory first.
void RemoveDoubledLoot(::SaveDataDTO& save) {
    if (save.saveVersion != "1.1.104" && save.saveVersion != "1.1.105") return;
    if (!save.openedChests || !save.IsChestOpened(Engine::Guid::Parse("f6cbf972-4a7b-4087-82f3-b2999ac8df73"))) return;
    std::vector<int> ids{201, 205, 206, 207, 209, 210, 212, 214, 215};
    // Both lists share `ids`, and an id leaves it with the first item removed. With two items 205
    // in the inventory and one in the storage, a single one goes, from the inventory.
    for (const auto& items : {save.inventory, save.storage}) {
        if (!items) continue;
        std::erase_if(*items, [&](const auto& item) {
            const auto id = std::find(ids.begin(), ids.end(), item->ItemID);
            if (id == ids.end()) return false;
            ids.erase(id);
            return true;
        });
    }
}

// Part 2 stands only when at least one of the two flags is set; otherwise the quest goes back to
// part 1.
void RepairQuest2085(::SaveDataDTO& save) {
    auto* quest = save.activeQuests->Find(2085);
    if (!quest || quest->QuestPartId != 2 || !save.YarnBooleans) return;
    if (!save.YarnBooleans->Get("$SQ85GavinTold") && !save.YarnBooleans->Get("$SQ85RachelTold")) quest->QuestPartId = 1;
}

// Without a highest version, or with one below 1.1.130, the amount is capped: 7200 becomes 5000
// and 300 stays. A character that a newer game had saved before an older one did gets the amount
// noted in the dialogue variable instead, without the cap.
void LimitBloodstones(::SaveDataDTO& save) {
    const auto highest = SaveManager::GetHighestSaveVersion(save);
    if (!highest || SaveManager::CompareVersions(*highest, "1.1.130") < 0)
        save.playerBloodStones = std::min(save.playerBloodStones, HighestOldBloodstones);
    else
        save.playerBloodStones =
            ::Util::ExtensionMethods::FloatExtensions::RoundToInt(save.YarnFloats->Get(SaveManager::HighestSaveVersionBloodstonesKey));
}

void RepairPlayerName(::SaveDataDTO& save) {
    std::string name = save.YarnStrings->Get("$playerName");
    std::erase(name, '"');
    (*save.YarnStrings)["$playerName"] = name.empty() ? "Noname" : name;
}

// An ending of nothing but white space counts as missing too, since the search finds no other
// character in it.
void RepairQuest2090Ending(::SaveDataDTO& save) {
    const auto* quest = save.activeQuests->Find(2090);
    if (!quest || quest->QuestPartId != 6) return;
    const std::string ending = save.YarnStrings->Get("$sq2090Ending");
    if (ending.find_first_not_of(" \t\r\n") == std::string::npos) (*save.YarnStrings)["$sq2090Ending"] = "Common";
}

// The empty document begins with a None, which stands before what was read.
template <class T>
void KeepOneNoneAtTheEnd(const SaveList<T>& list) {
    if (!list) return;
    // {None, A, B} becomes {A, B, None}. A second run changes nothing, so this needs no version
    // check.
    std::erase(*list, T::None);
    list->push_back(T::None);
}

// The level moves to the new id and replaces a level already there. At level 0 the old entry goes
// and the new id is left alone.
void RenameSkill(::SaveDataDTO& save, SkillID from, SkillID to) {
    const int level = save.skills->Get(from);
    save.skills->Remove(from);
    if (level > 0) (*save.skills)[to] = level;
}

// The kills are forgotten while the quest is at parts 1 to 4 or 6. A quest that isn't active
// counts as part 1, so its kills go as well; at part 5 they stay.
void RepairKillsOfOzul(::SaveDataDTO& save) {
    constexpr int Quest = 1032;
    if (save.defeatedEnemies->Get(NpcID::FinaleOzul) <= 0 || save.completedQuests->Contains(Quest)) return;
    const auto* quest = save.activeQuests->Find(Quest);
    const int part = quest ? quest->QuestPartId : 1;
    if ((part >= 1 && part <= 4) || part == 6) save.defeatedEnemies->Remove(NpcID::FinaleOzul);
}

}

void SaveManager::MigrateSaveData(const Engine::Shared<::SaveDataDTO>& document) {
    if (!document) return;
    ::SaveDataDTO& save = *document;
    // First lessons ask for it at every step; such a character needs none.
    if (!IsVersion(save.saveFirstCreatedVersion)) save.saveFirstCreatedVersion.clear();
    // An empty saveVersion is below each limit. One that can't be parsed raises its error at the
    // first use inside the try block, after the first two repairs.
    const auto isBelow = [&](const char* version) { return CompareVersions(save.saveVersion, version) < 0; };
    try {
        RemoveDoubledLoot(save);
        RepairQuest2085(save);
        if (isBelow("1.1.130")) LimitBloodstones(save);
        if (isBelow("1.1.150"))
            for (const int quest : {3010, 3013}) {
                // Gone from both lists, the quest counts neither as active nor as completed.
                save.activeQuests->Remove(quest);
                save.completedQuests->Remove(quest);
            }
        RepairPlayerName(save);
        RepairQuest2090Ending(save);
        KeepOneNoneAtTheEnd(save.discoveredHandHeldTypes);
        KeepOneNoneAtTheEnd(save.discoveredBelltowerBuffs);
        // Each rename has its own limit: a document of 1.3.122 skips this one and still gets the
        // next.
        if (isBelow("1.3.122")) RenameSkill(save, SkillID::Regrowth, SkillID::LinkHealthPlayer);
        if (isBelow("1.3.123")) RenameSkill(save, SkillID::SeekerOfSets, SkillID::SeekerOfShards);
        RepairKillsOfOzul(save);
        if (isBelow("1.4.114")) save.SetAllRelicsAsSeen();
    } catch (...) {
        ::Util::Analytics::LogErrorToCrashlytics("Failed to migrate save data!");
        ::Util::Analytics::LogCurrentExceptionToCrashlytics();
    }
}

}
