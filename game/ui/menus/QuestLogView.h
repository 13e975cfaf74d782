/*
 * Declares the screen that lists a player's quests in two sets of rows, active and completed,
 * beside a pane with the chosen one's details. Both lists are held at once, and which of them
 * counts as shown follows from whether the completed list's parent object is active. Beneath the
 * rows there is a second level of selection, the rewards, tracked by an index that is -1 while the
 * rows have the focus.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"

#include <vector>

namespace Engine {
class Button;
class InputAction;
class RectTransform;
class ScrollView;
class Template;
class UiText;
}
namespace QuestSystem {
class Quest;
}

namespace UI {

class QuestLogDetails;
class QuestLogEntry;
class QuestRewardEntry;

// The player's quests: a list of those under way, one of those that are over, and beside them the chosen one. It reads them anew
// whenever it is shown.
class QuestLogView : public Engine::Component {
public:
    void OpenActive();
    void OpenCompleted();

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    using Row = Engine::Ref<QuestLogEntry>;
    using Rows = std::vector<Row>;

    void LoadQuests();
    Row AddRow(const Engine::Shared<::QuestSystem::Quest>& quest, const Engine::Ref<Engine::Object>& parent, bool isCompleted);
    void RestoreLastSelectedQuest();
    void Open(bool completed);
    // No field holds the open tab: this object's active state is the record of it. Whatever
    // switches tabs has to toggle this parent, or ShownRows returns the list that isn't on screen.
    bool IsShowingCompleted() const { return _completedQuestsParent->IsActive(); }
    // Hands out the member list itself, so adding or removing rows while looping over the result
    // would invalidate the loop.
    const Rows& ShownRows() const { return IsShowingCompleted() ? _completedQuests : _activeQuests; }
    void Select(Row row);
    void OnRowShone(Row row);
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);
    void OnTrackedSideQuestChanged(Engine::Shared<::QuestSystem::Quest> previous, Engine::Shared<::QuestSystem::Quest> current);

    void NavigateRows(float right, float up);
    void NavigateRewards(float right);
    void SelectReward(int index);  // -1: back to the rows

    Engine::Asset<Engine::Template> _questEntry;
    Engine::Ref<Engine::Button> _activeQuestsButton, _completedQuestsButton;
    Engine::Ref<Engine::UiText> _activeQuestsButtonText, _completedQuestsButtonText;
    Engine::Ref<Engine::Object> _activeQuestsParent, _completedQuestsParent;
    Engine::Ref<Engine::ScrollView> _questEntriesScrollRect;
    Engine::Ref<QuestLogDetails> _questLogDetails;
    Engine::LocalizedString _activeTabLocalizedString, _completedTabLocalizedString;

    Rows _activeQuests, _completedQuests;
    std::vector<Engine::Shared<::QuestSystem::Quest>> _changedQuests;  // their rows will shine
    Engine::Shared<Engine::InputAction> _trackAction;
    int _selectedRewardIndex = -1;

    REFLECTED
};

}
