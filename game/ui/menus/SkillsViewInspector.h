#pragma once
#include "engine/object/Component.h"
#include "engine/text/Localization.h"

namespace Engine {
class CanvasGroup;
class Image;
class UiEffect;
class UiText;
}
namespace Skills {
class Skill;
enum class SkillID;
}

namespace UI {

class SkillsViewEntry;

enum class UiState { Closed, Open, Opening, Closing };

// Tells everything about one skill of the tree, and buys and gives back its levels.
class SkillsViewInspector : public Engine::Component {
public:
    void InspectSkill(Engine::Ref<SkillsViewEntry> entry);
    void Open();
    void Close();
    void CloseImmediate();
    ::UI::UiState UiState() const { return _uiState; }
    bool IsOpen() const { return _uiState == ::UI::UiState::Open || _uiState == ::UI::UiState::Opening; }

    bool CanLevelUp() const;
    bool CanLevelDown() const;
    void LevelUpSkill();
    // Asks first when other skills would be lost with it.
    void LevelDownSkill();
    // For a double press: buys whatever the skill waits for, and then the skill, as far as the points go.
    void LevelUpSkillsLockingThisSkill();
    static bool RecursivelyUnlockSkill(::Skills::SkillID skill);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    const ::Skills::Skill* Skill() const;  // none before the first inspection
    std::string Describe() const;
    bool WouldLockOthers() const;
    void GiveLevelBack(::Skills::SkillID skill);
    void Refresh();
    void OnSkillLevelChanged(::Skills::SkillID /*skill*/) { UpdateLevelUpArrow(), UpdateIconGrayscale(); }
    void UpdateLevelUpArrow();
    void UpdateIconGrayscale();

    float _openAndCloseDuration = 0.5f;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::UiText> _nameText, _descriptionText, _unlockHint;
    Engine::Ref<Engine::Image> _activeIcon, _passiveIcon;
    Engine::Ref<Engine::UiEffect> _activeGrayscaleEffect, _passiveGrayscaleEffect;
    Engine::Ref<Engine::Object> _levelUpArrow, _levelDownArrow;
    Engine::LocalizedString _currentDescription, _currentAndNextDescription, _haveNotLearnedAboutDescription, _refundWarning,
        _refundDungeonWarning, _refundPoints;
    Engine::Ref<UI::SkillsViewEntry> _skillsViewEntry;
    ::UI::UiState _uiState = ::UI::UiState::Closed;
    double _lastClickTime = 0;

    REFLECTED
};

}
