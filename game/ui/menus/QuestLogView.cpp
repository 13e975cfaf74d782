/*
 * Builds two lists of quests, active and completed, and keeps one row and perhaps one reward tile
 * selected. Each enabling runs LoadQuests, which makes all rows anew and goes through
 * RestoreLastSelectedQuest to Open and Select; Select hands the quest to the details.
 * lastSelectedQuestId carries the choice from one opening to the next, and _changedQuests gathers
 * news until a row has shone. OnFrame lets a pad drive the same methods.
 */
#include "game/ui/menus/QuestLogView.h"

#include "engine/input/InputAction.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/core/Services.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/input/GameInput.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/menus/QuestLogDetails.h"
#include "game/ui/menus/QuestLogEntry.h"
#include "game/ui/menus/QuestRewardEntry.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::QuestLogView, Engine::Component)
    FIELD(_questEntry)
    FIELD(_activeQuestsButton)
    FIELD(_completedQuestsButton)
    FIELD(_activeQuestsButtonText)
    FIELD(_completedQuestsButtonText)
    FIELD(_activeQuestsParent)
    FIELD(_completedQuestsParent)
    FIELD(_questEntriesScrollRect)
    FIELD(_questLogDetails)
    FIELD(_activeTabLocalizedString)
    FIELD(_completedTabLocalizedString)
    OPERATION(OpenActive)
    OPERATION(OpenCompleted)
END

namespace UI {

using ::Core::Signals::Signals;
using ::QuestSystem::Quest;
using ::QuestSystem::QuestManager;
using ::Util::ExtensionMethods::InputExtensions;
using ::Util::ExtensionMethods::ScrollRectExtensions;
using ControllerSupport::GameInput;

// Whichever was looked at last, for as long as the game runs.
static int lastSelectedQuestId = -1;

// --- opening ---

void QuestLogView::OnStarted() {
    Component::OnStarted();
    // It hears of quests while it is closed, too.
    Signals::Get<::Core::Signals::QuestProgressed>().AddListener(Engine::Bind<&QuestLogView::OnQuestProgressed>(this));
    Signals::Get<::Core::Signals::ChangedTrackedSideQuest>().AddListener(Engine::Bind<&QuestLogView::OnTrackedSideQuestChanged>(this));
}

void QuestLogView::OnEnabled() {
    Component::OnEnabled();
    _trackAction = GameInput::FindAction("Quests/Track");
    LoadQuests();
    if (const auto map = GameInput::FindMap("Quests")) map->Enable();
}

void QuestLogView::OnDisabled() {
    if (const auto map = GameInput::FindMap("Quests")) map->Disable();
    Component::OnDisabled();
}

void QuestLogView::LoadQuests() {
    for (Rows* rows : {&_activeQuests, &_completedQuests}) {
        for (const Row& row : *rows) row->Owner().Destroy();
        rows->clear();
    }
    // Open ends in SetQuest, which replaces the old tiles, so the index is simply dropped here.
    _selectedRewardIndex = -1;
    const auto quests = Services::Instance->QuestManager;
    for (const auto& quest : quests->GetActiveQuests()) {
        if (quest->questType == ::QuestSystem::QuestType::Hidden) continue;
        const Row row = AddRow(quest, _activeQuestsParent, false);
        const bool isMain = quest->questType == ::QuestSystem::QuestType::Main;
        // On screen and in the list the main quest goes first; both orders have to agree, because
        // NavigateRows steps through the list. Side A, main M, side B become M, A, B.
        if (isMain) row->Owner().SetFirstSibling();
        _activeQuests.insert(isMain ? _activeQuests.begin() : _activeQuests.end(), row);
    }
    // Abandoned quests get no row, so the number on the tab leaves them out, too, as the other
    // tab's number does with hidden ones.
    for (const auto& quest : quests->GetCompletedQuests())
        if (QuestManager::GetQuestSolutionQuality(quest->id) != ::QuestSystem::QuestSolutionQuality::Abandoned)
            _completedQuests.push_back(AddRow(quest, _completedQuestsParent, true));
    _activeQuestsButtonText->SetText(_activeTabLocalizedString.Get(_activeQuests.size()));
    _completedQuestsButtonText->SetText(_completedTabLocalizedString.Get(_completedQuests.size()));
    RestoreLastSelectedQuest();
}

QuestLogView::Row QuestLogView::AddRow(const Engine::Shared<Quest>& quest, const Engine::Ref<Engine::Object>& parent, bool isCompleted) {
    const Row row = Engine::Instantiate(_questEntry, parent)->Get<QuestLogEntry>();
    // Only a quest with news gets the second callback, and without it the row never shines.
    const bool shines = std::ranges::find(_changedQuests, quest) != _changedQuests.end();
    row->SetQuest(quest, isCompleted, {this, &QuestLogView::Select},
        shines ? QuestLogEntry::Callback{this, &QuestLogView::OnRowShone} : QuestLogEntry::Callback());
    return row;
}

static Engine::Ref<QuestLogEntry> FindRow(const std::vector<Engine::Ref<QuestLogEntry>>& rows, auto isMeant) {
    const auto found = std::ranges::find_if(rows, [&](const auto& row) { return isMeant(*row->Quest()); });
    return found == rows.end() ? nullptr : *found;
}
static bool IsLastSelected(const Quest& quest) { return quest.id == lastSelectedQuestId; }

void QuestLogView::RestoreLastSelectedQuest() {
    const Row completed = FindRow(_completedQuests, IsLastSelected);
    Row active = FindRow(_activeQuests, IsLastSelected);
    // The completed list stays open only if it was showing and the last quest isn't active: either
    // that quest is among the completed ones or none was selected. Otherwise the active list
    // opens, on the last quest, else the main one, else the first row.
    if (IsShowingCompleted() && !active && (completed || lastSelectedQuestId == -1)) {
        OpenCompleted();
        return;
    }
    if (!active) active = FindRow(_activeQuests, [](const Quest& quest) { return quest.questType == ::QuestSystem::QuestType::Main; });
    // Set before OpenActive, since Open looks for the row by this id.
    if (active) lastSelectedQuestId = active->Quest()->id;
    OpenActive();
}

// --- the two lists ---

void QuestLogView::OpenActive() { Open(false); }
void QuestLogView::OpenCompleted() { Open(true); }

void QuestLogView::Open(bool completed) {
    SelectReward(-1);
    const struct {
        bool IsOpen;
        Engine::Ref<Engine::Object> List;
        Engine::Ref<Engine::Button> Button;
        Engine::Ref<Engine::UiText> Caption;
    } all[] = {{!completed, _activeQuestsParent, _activeQuestsButton, _activeQuestsButtonText},
        {completed, _completedQuestsParent, _completedQuestsButton, _completedQuestsButtonText}};
    for (const auto& one : all) {
        one.List->SetActive(one.IsOpen);
        if (one.IsOpen) _questEntriesScrollRect->SetContent(one.List->Get<Engine::RectTransform>());
        MarkTab(*one.Button, *one.Caption, one.IsOpen);
    }
    const Row last = FindRow(ShownRows(), IsLastSelected);
    // With an empty list last is null, and Select then clears the details and sets the id to -1.
    // Otherwise the first row is taken when the last quest isn't in this list.
    Select(last || ShownRows().empty() ? last : ShownRows().front());
}

void QuestLogView::Select(Row row) {
    // Has to come before SetQuest: the highlighted tile still exists here, and SetQuest destroys
    // it.
    SelectReward(-1);
    for (const Rows* rows : {&_activeQuests, &_completedQuests})
        for (const Row& each : *rows) each->SetHighlight(each == row);
    lastSelectedQuestId = row ? row->Quest()->id : -1;
    _questLogDetails->SetQuest(row ? row->Quest() : nullptr);
}

// --- news ---

void QuestLogView::OnQuestProgressed(Engine::Shared<Quest> quest) {
    // A quest that moves on twice is noted once. AddRow reads this list, so a row already made
    // doesn't shine until the rows are built again.
    if (std::ranges::find(_changedQuests, quest) == _changedQuests.end()) _changedQuests.push_back(quest);
}
void QuestLogView::OnRowShone(Row row) { std::erase(_changedQuests, row->Quest()); }

void QuestLogView::OnTrackedSideQuestChanged(Engine::Shared<Quest>, Engine::Shared<Quest> current) {
    // Rows of completed quests never show the tracked icon, so they are left out.
    for (const Row& row : _activeQuests)
        if (row) row->OnTrackedSideQuestChanged(current);
}

// --- a pad ---

void QuestLogView::OnFrame() {
    Component::OnFrame();
    if (!GameInput::Hears(*this) || !GameInput::IsUsingGamepad()) return;
    if (IsShowingCompleted() && InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) OpenActive();
    else if (!IsShowingCompleted() && InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) OpenCompleted();
    // Taken after the tabs, which may have changed the quest and with it the tiles.
    const auto rewards = _questLogDetails->GetRewardEntries();
    if (_selectedRewardIndex >= 0 && GameInput::WasSubmitted()) rewards[static_cast<std::size_t>(_selectedRewardIndex)]->Click();
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction)) {
        // With a tile selected, a push of (0.9, 0.2) moves along the tiles, while (0.3, 0.8) goes
        // to the rows; a new row drops the tile.
        if (_selectedRewardIndex >= 0 && std::abs(direction.Y) <= 0.5f) NavigateRewards(direction.X);
        else NavigateRows(direction.X, direction.Y);
    }
    if (InputExtensions::Triggered(_trackAction) && _questLogDetails->CanBeTracked()) _questLogDetails->TrackedButtonPressed();
}

void QuestLogView::NavigateRows(float right, float up) {
    const Rows& rows = ShownRows();
    if (rows.empty()) return;
    if (std::abs(up) <= 0.5f) {
        if (right > 0.5f && !_questLogDetails->GetRewardEntries().empty()) SelectReward(0);
        return;
    }
    const auto current = std::ranges::find_if(rows, [](const Row& row) { return IsLastSelected(*row->Quest()); }) - rows.begin();
    // Up is towards the front. With rows 0 to 4, down from 4 gives 5, is clamped to 4 and goes no
    // further, so a selected tile stays selected.
    const auto next = std::clamp<std::ptrdiff_t>(current + (up > 0 ? -1 : 1), 0, std::ssize(rows) - 1);
    if (next == current) return;
    const Row& row = rows[static_cast<std::size_t>(next)];
    Select(row);
    ScrollRectExtensions::ScrollToElement(_questEntriesScrollRect, row->Get<Engine::RectTransform>());
}

void QuestLogView::NavigateRewards(float right) {
    const int last = static_cast<int>(_questLogDetails->GetRewardEntries().size()) - 1;
    // With three tiles, right from 2 gives 3 and is held at 2. Left from 0 gives -1, which leaves
    // the tiles and returns the pad to the rows.
    if (std::abs(right) > 0.5f) SelectReward(std::min(_selectedRewardIndex + (right > 0 ? 1 : -1), last));
}

void QuestLogView::SelectReward(int index) {
    const auto rewards = _questLogDetails->GetRewardEntries();
    // Reads the index anew on each call, so the same lines take the highlight from the old tile
    // and give it to the new one; with -1 nothing happens.
    const auto show = [&](bool isSelected) {
        if (_selectedRewardIndex < 0 || _selectedRewardIndex >= std::ssize(rewards)) return;
        const auto& tile = rewards[static_cast<std::size_t>(_selectedRewardIndex)];
        Highlight::ShowAtOnce(&tile->Owner(), isSelected, 1.15f);
        if (isSelected) _questLogDetails->ScrollToReward(tile);
    };
    show(false);
    _selectedRewardIndex = index;
    show(true);
}

}
