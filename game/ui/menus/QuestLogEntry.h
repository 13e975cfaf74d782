/*
 * Declares a row that shows a quest and reports back to its owner through two callbacks, one for a
 * click and one for the first moment it is seen whole. SetQuest supplies the quest, its state and
 * both callbacks.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

namespace Engine {
class Image;
class RectTransform;
class ShineEffect;
class Sprite;
class UiText;
}
namespace QuestSystem {
class Quest;
}

namespace UI {

// One row of the quest log. Where something has happened since, a light runs over it once it is seen.
class QuestLogEntry : public Engine::Component {
public:
    using Callback = Engine::Callback<void(Engine::Ref<QuestLogEntry>)>;

    // An empty onShiny means no light; otherwise it is called once, when the light starts.
    void SetQuest(const Engine::Shared<::QuestSystem::Quest>& quest, bool isCompleted, Callback onClick, Callback onShiny);
    const Engine::Shared<::QuestSystem::Quest>& Quest() const { return _quest; }
    void SetHighlight(bool isHighlighted);
    void OnClick() { _onClickCallback(this); }
    void OnTrackedSideQuestChanged(const Engine::Shared<::QuestSystem::Quest>& current);

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    Engine::Asset<Engine::Sprite> _mainQuestTypeSprite, _sideQuestTypeSprite, _hiddenQuestTypeSprite, _dungeonSideQuestTypeSprite,
        _eventQuestTypeSprite;
    Engine::Ref<Engine::UiText> _title;
    Engine::Ref<Engine::Image> _questTypeIcon;
    Engine::Ref<Engine::Object> _trackedIcon, _completedIcon, _highlight;
    Engine::Ref<Engine::ShineEffect> _shiny;

    Engine::Shared<::QuestSystem::Quest> _quest;
    // Belongs to the nearest scroll view above the row; null until OnStarted has found it.
    Engine::Ref<Engine::RectTransform> _viewport;
    Callback _onClickCallback, _onShinyCallback;

    REFLECTED
};

}
