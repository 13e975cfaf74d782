#pragma once
#include "game/ui/framework/View.h"

#include <vector>

namespace UI {
class CharacterStatsView;
class InventoryView;
class QuestLogView;
class RelicsPanel;
class SettingsView;
class SkillsView;
}

// The character menu: six tabs, one of them shown. Callers choose the tab first, then open the view.
class CharacterView : public UI::Views::View {
public:
    struct TabGroupToViewConnection {
        Engine::Ref<Engine::Object> selectedTab, unselectedTab, view;  // the tab's two looks, and what it shows
    };

    // Only while the tab changes: what comes, and what goes.
    Engine::Ref<Engine::Object> IsMovingToView, IsComingFromView;

    // For the tab buttons, with what the tab shows.
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Object> view);
    void OpenView(Engine::Ref<Engine::Object> view) { ButtonForSubMenuPressed(view); }
    void OpenInventoryTab();
    void OpenCharacterTab();
    void OpenSkillsTab();
    void OpenQuestsTab();
    void OpenSettingsTab();

    // The menu of the world's interface, open at the skills.
    static void OpenSkillTree();

    Engine::Ref<UI::InventoryView> InventoryView() const { return _inventoryView; }
    Engine::Ref<UI::CharacterStatsView> CharacterStatsView() const { return _characterStatsView; }
    Engine::Ref<UI::SkillsView> SkillsView() const { return _skillsView; }
    Engine::Ref<UI::RelicsPanel> RelicsPanel() const { return _relicsPanel; }
    Engine::Ref<UI::SettingsView> SettingsView() const { return _settingsView; }
    void Open() override;

protected:
    void OnFrame() override;

private:
    // A menu without this tab shows the settings, never nothing.
    void OpenTab(Engine::Ref<Engine::Component> tab);
    bool TabWantsCancel() const;
    void NavigateTabs();

    std::vector<TabGroupToViewConnection> _tabGroupToViewConnections;
    Engine::Ref<UI::InventoryView> _inventoryView;
    Engine::Ref<UI::CharacterStatsView> _characterStatsView;
    Engine::Ref<UI::SkillsView> _skillsView;
    Engine::Ref<UI::QuestLogView> _questLogView;
    Engine::Ref<UI::RelicsPanel> _relicsPanel;
    Engine::Ref<UI::SettingsView> _settingsView;
    int _currentTabIndex = 0;

    REFLECTED
};
