#pragma once
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/framework/View.h"

#include <vector>

namespace UI::Brutals {

class DailyBrutalsPanel;
class WorldBrutalsPanel;

// The great hunts: a page for those whom the world has, and one for that of the day.
class BrutalsView : public Views::View {
public:
    void OpenTab(int index);
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void SelectFirstCard();

    std::vector<ButtonAndViewConnection> _tabs;  // the world's, the day's
    Engine::Ref<DailyBrutalsPanel> _dailyBrutalsPanel;
    Engine::Ref<WorldBrutalsPanel> _worldBrutalsPanel;
    int _currentTabIndex = 1;

    REFLECTED
};

}
