#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/scene/Template.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/ScreenRecords.h"

#include <vector>

namespace Engine {
class InputAction;
class ScrollView;
}

namespace UI::Util {
class PanelFitter;
}

namespace UI {

class SkillsViewEntry;
class SkillsViewInspector;

// The page of the character menu with the skill trees. A tree is a panel full of entries, each with its place; the twigs between them
// grow by themselves, from every skill to those that it unlocks.
class SkillsView : public Engine::Component {
public:
    // Cancel is meant for the inspector.
    bool ConsumeCloseButton() const;
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);
    void Inspect(Engine::Ref<SkillsViewEntry> entry);
    Engine::Ref<SkillsViewInspector> Inspector() const { return _skillsViewInspector; }

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    static constexpr float ScrollSpeed = 1000;

    // An upright phone has room for one of them: the tree, or what is told about a skill.
    void ShowTreeOrBook();
    void GrowTwigs(Engine::Object& tree) const;
    void UpdateSkillPointsLabel(bool drawAttention);
    void DrawAttention(Engine::UiText& label) const;
    void OnSkillLevelChanged(::Skills::SkillID /*skill*/) { UpdateSkillPointsLabel(false); }
    void CacheCurrentTabEntries();
    void SwitchTab(int step);
    void SelectEntry(Engine::Ref<SkillsViewEntry> entry, bool autoInspect);
    void SelectLeftmostEntry(bool autoInspect);
    void ScrollToEntry(const SkillsViewEntry& entry);
    Engine::Ref<SkillsViewEntry> FindNearestInDirection(Engine::Vector2 direction) const;

    std::vector<ButtonAndViewConnection> _buttonAndViewConnections;
    Engine::Asset<Engine::Template> _connectionTemplate;
    Engine::Ref<SkillsViewInspector> _skillsViewInspector;
    Engine::Ref<Engine::UiText> _skillPointsLabel, _skillPointsBesideTree;
    std::vector<Engine::Ref<Engine::UiText>> _skillPointsNames;  // "skill points", or one of them
    Engine::Ref<::UI::Util::PanelFitter> _panels;
    Engine::Ref<Engine::Object> _trees, _book;
    std::vector<Engine::Ref<Engine::Object>> _onlyOneByOne;  // the way back to the tree, and what the hidden book would tell
    Engine::Shared<Engine::InputAction> _levelUpAction, _levelDownAction;
    Engine::Color _defaultSkillPointsLabelColor, _defaultSkillPointsLabelOutlineColor;
    int _currentTabIndex = 0;
    Engine::Ref<SkillsViewEntry> _selectedEntry;  // of a pad
    std::vector<Engine::Ref<SkillsViewEntry>> _currentTabEntries;
    Engine::Ref<Engine::ScrollView> _treeScrollRect;

    REFLECTED
};

}
