/*
 * Fills the details of one quest: texts, track buttons and reward tiles. SetQuest is the way in;
 * it stores the quest, which CanBeTracked and the track button then read, picks the ending that
 * matters and hands it to SetUpRewards. That one replaces all tiles on each call, so entries taken
 * from GetRewardEntries are good only until the next SetQuest.
 */
#include "game/ui/menus/QuestLogDetails.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/text/Culture.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/core/Services.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/ui/menus/QuestRewardEntry.h"
#include "game/ui/online/ChatView.h"
#include "game/util/UiExtensions.h"

REFLECT(UI::QuestLogDetails, Engine::Component)
    FIELD(_contentRoot)
    FIELD(_title)
    FIELD(_mainDescription)
    FIELD(_secondaryDescription)
    FIELD(_rewardsScrollRect)
    FIELD(_trackButton)
    FIELD(_noTrackingAvailable)
    FIELD(_goldReward)
    FIELD(_shardsReward)
    FIELD(_bloodStonesReward)
    FIELD(_essenceReward)
    FIELD(_experienceReward)
    FIELD(_itemReward)
    OPERATION(TrackedButtonPressed)
    OPERATION(NoTrackingButtonPressed)
END

namespace UI {

using ::QuestSystem::QuestEnding;
using ::QuestSystem::QuestManager;
using ::QuestSystem::QuestSolutionQuality;

void QuestLogDetails::SetQuest(const Engine::Shared<::QuestSystem::Quest>& quest) {
    _quest = quest;
    _contentRoot->SetActive(static_cast<bool>(quest));
    const auto quests = Services::Instance->QuestManager;
    const auto part = quest ? quests->GetActiveQuestPartForQuest(quest->id) : nullptr;
    // CanBeTracked reads _quest, so this has to follow the assignment above. With no quest both
    // buttons are hidden, as there is no part.
    _trackButton->Owner().SetActive(CanBeTracked());
    _noTrackingAvailable->Owner().SetActive(part && !part->DoesPartOrRequirementsHaveQuestMarker());
    if (!quest) return SetUpRewards(nullptr);
    _title->SetText(quest->GetTitle());
    _mainDescription->SetText(quest->GetDescription());
    // While a part is active the quest has no result yet, so the Common ending tells what it pays;
    // without one the quality reached decides. There may be no ending for it: then the text is
    // empty and no tile is made.
    const QuestEnding* const ending =
        quest->GetQuestEnding(part ? QuestSolutionQuality::Common : QuestManager::GetQuestSolutionQuality(quest->id));
    _secondaryDescription->SetText(part ? Describe(*part) : ending ? quest->GetEndingText(*ending) : "");
    SetUpRewards(ending);
}

// Puts the part's description above its requirements, one line each, leaving out blank ones. With
// both, the description gets a large bullet and the requirements are indented; a description alone
// has no bullet, and requirements alone have no indent.
std::string QuestLogDetails::Describe(const ::QuestSystem::QuestPart& part) const {
    const std::string description = part.GetDescription();
    const bool hasDescription = !Engine::IsBlank(description);
    std::string lines;
    for (const auto& requirement : part.GetQuestPartRequirements()) {
        std::string text = requirement->GetRequirementText();
        if (Engine::IsBlank(text)) continue;
        // Met requirements are struck through and dimmed. The bullet is put in front afterwards,
        // so it stays outside these tags.
        if (requirement->EvaluateQuestPartRequirement(true)) text = "<s><alpha=#88>" + text + "<alpha=#FF></s>";
        text = "<sprite=\"BulletPointSmall\" index=0>" + text;
        if (hasDescription) text = "<indent=4%>" + text + "</indent>";
        lines += (lines.empty() ? "" : "\n") + text;
    }
    if (!hasDescription) return lines;
    return lines.empty() ? description : "<sprite=\"BulletPointLarge\" index=0>" + description + "\n" + lines;
}

// --- rewards ---

void QuestLogDetails::SetUpRewards(const QuestEnding* ending) {
    for (const auto& reward : std::exchange(_rewards, {}))
        if (reward) reward->Owner().Destroy();
    _rewardsScrollRect->StopMovement();
    _rewardsScrollRect->SetContentOffset({});
    const auto add = [this](const Engine::Asset<Engine::Template>& tile, ResourceType type, int amount) {
        _rewards.push_back(Engine::Instantiate(tile, &_rewardsScrollRect->Content()->Owner())->Get<QuestRewardEntry>());
        _rewards.back()->SetReward(type, amount);
    };
    const std::pair<ResourceType, const Engine::Asset<Engine::Template>*> kinds[] = {{ResourceType::Gold, &_goldReward},
        {ResourceType::Shards, &_shardsReward}, {ResourceType::BloodStone, &_bloodStonesReward}, {ResourceType::Essence, &_essenceReward},
        {ResourceType::XP, &_experienceReward}};
    for (const auto& [type, tile] : kinds) {
        // Rewards of one kind are added up: gold of 50 and 30 makes one tile of 80, and a sum of
        // zero makes none. Items get a tile for each reward, behind these.
        int sum = 0;
        if (ending)
            for (const auto& reward : ending->rewards) sum += reward.resourceType == type ? reward.amount : 0;
        if (sum > 0) add(*tile, type, sum);
    }
    if (ending)
        for (const auto& reward : ending->rewards)
            if (reward.resourceType == ResourceType::Item) add(_itemReward, reward.resourceType, reward.amount);
    _rewardsScrollRect->Owner().SetActive(!_rewards.empty());
}

void QuestLogDetails::ScrollToReward(Engine::Ref<QuestRewardEntry> reward) {
    _rewardsScrollRect->StopMovement();
    ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToElement(_rewardsScrollRect, reward->Get<Engine::RectTransform>());
}

// --- the way there ---

bool QuestLogDetails::CanBeTracked() const {
    if (!_quest || !::QuestSystem::QuestTypeExtensions::IsTrackableSideQuestType(_quest->questType)) return false;
    const auto part = Services::Instance->QuestManager->GetActiveQuestPartForQuest(_quest->id);
    // A quest already tracked can't be tracked again; its button then stays hidden, and so does
    // the other one, because a marker exists.
    return part && part->DoesPartOrRequirementsHaveQuestMarker() && !QuestManager::IsQuestTracked(_quest);
}
void QuestLogDetails::TrackedButtonPressed() {
    _trackButton->Owner().SetActive(false);
    Services::Instance->QuestManager->AddQuestToTracked(_quest);
}
void QuestLogDetails::NoTrackingButtonPressed() { Services::Instance->UIManager()->ChatView->OpenTab(0); }

}
