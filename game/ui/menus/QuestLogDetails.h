#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <string>
#include <vector>

enum class ResourceType;
namespace Engine {
class Button;
class ScrollView;
class Template;
class UiText;
}
namespace QuestSystem {
class Quest;
class QuestPart;
struct QuestEnding;
}

namespace UI {

class QuestRewardEntry;

// What the log tells of one quest: what it is about, what comes next or how it ended, and what it pays.
class QuestLogDetails : public Engine::Component {
public:
    void SetQuest(const Engine::Shared<::QuestSystem::Quest>& quest);  // none: nothing is shown
    std::vector<Engine::Ref<QuestRewardEntry>> GetRewardEntries() const { return _rewards; }
    void ScrollToReward(Engine::Ref<QuestRewardEntry> reward);
    // The quest can be the one that the map shows.
    bool CanBeTracked() const;
    void TrackedButtonPressed();
    // Nobody has marked the way: other players may know it.
    void NoTrackingButtonPressed();

private:
    std::string Describe(const ::QuestSystem::QuestPart& part) const;
    void SetUpRewards(const ::QuestSystem::QuestEnding* ending);

    Engine::Ref<Engine::Object> _contentRoot;
    Engine::Ref<Engine::UiText> _title, _mainDescription, _secondaryDescription;
    Engine::Ref<Engine::ScrollView> _rewardsScrollRect;
    Engine::Ref<Engine::Button> _trackButton, _noTrackingAvailable;
    Engine::Asset<Engine::Template> _goldReward, _shardsReward, _bloodStonesReward, _essenceReward, _experienceReward, _itemReward;

    Engine::Shared<::QuestSystem::Quest> _quest;
    std::vector<Engine::Ref<QuestRewardEntry>> _rewards;

    REFLECTED
};

}
