/*
 * Fills one row of the quest log and plays its light once the row lies wholly inside the scroll
 * view's window. SetQuest has to run first, as clicks, tracking news and the light use the quest
 * and callbacks it stores. OnStarted finds the window, and without one the light never plays.
 */
#include "game/ui/menus/QuestLogEntry.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"

REFLECT(UI::QuestLogEntry, Engine::Component)
    FIELD(_mainQuestTypeSprite)
    FIELD(_sideQuestTypeSprite)
    FIELD(_hiddenQuestTypeSprite)
    FIELD(_dungeonSideQuestTypeSprite)
    FIELD(_eventQuestTypeSprite)
    FIELD(_title)
    FIELD(_questTypeIcon)
    FIELD(_trackedIcon)
    FIELD(_completedIcon)
    FIELD(_highlight)
    FIELD(_shiny)
    OPERATION(OnClick)
END

namespace UI {

using ::QuestSystem::QuestManager;

void QuestLogEntry::OnStarted() {
    Component::OnStarted();
    for (auto parent = Owner().Parent(); parent && !_viewport; parent = parent->Parent())
        if (const auto view = parent->Get<Engine::ScrollView>()) _viewport = view->Viewport();
}

void QuestLogEntry::SetQuest(const Engine::Shared<::QuestSystem::Quest>& quest, bool isCompleted, Callback onClick, Callback onShiny) {
    using enum ::QuestSystem::QuestType;
    _quest = quest;
    _onClickCallback = std::move(onClick);
    _onShinyCallback = std::move(onShiny);
    _title->SetText(quest->GetTitle());
    const std::pair<::QuestSystem::QuestType, const Engine::Asset<Engine::Sprite>*> signs[] = {{Main, &_mainQuestTypeSprite},
        {Side, &_sideQuestTypeSprite}, {Hidden, &_hiddenQuestTypeSprite}, {DungeonSide, &_dungeonSideQuestTypeSprite},
        {Event, &_eventQuestTypeSprite}};
    // A type without a sign here keeps the picture the icon already has.
    for (const auto& [type, sign] : signs)
        if (type == quest->questType) _questTypeIcon->SetPicture(*sign);
    _trackedIcon->SetActive(!isCompleted && QuestManager::IsQuestTracked(quest));
    // The mark needs an ending that fits the quality reached, not just a finished quest.
    _completedIcon->SetActive(isCompleted && quest->GetQuestEnding(QuestManager::GetQuestSolutionQuality(quest->id)));
}

void QuestLogEntry::SetHighlight(bool isHighlighted) { _highlight->SetActive(isHighlighted); }

void QuestLogEntry::OnTrackedSideQuestChanged(const Engine::Shared<::QuestSystem::Quest>& current) {
    // The news is about side quests, so the icon of a main quest stays as SetQuest left it.
    if (_quest->questType != ::QuestSystem::QuestType::Main) _trackedIcon->SetActive(current == _quest);
}

void QuestLogEntry::OnFrame() {
    Component::OnFrame();
    if (!_onShinyCallback || !_viewport) return;
    const Engine::Rect own = Get<Engine::RectTransform>()->WorldBounds(), window = _viewport->WorldBounds();
    // A window from 100 to 500 lets a row from 120 to 180 shine; one that starts at 100 just
    // touches the edge and waits.
    if (own.Y <= window.Y || own.Y + own.Height >= window.Y + window.Height) return;
    _shiny->Play();
    // Emptied before the call, so the light runs once for each SetQuest.
    std::exchange(_onShinyCallback, {})(this);
}

}
