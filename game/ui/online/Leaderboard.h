#pragma once
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/ScreenRecords.h"

#include <vector>

namespace Engine {
class ScrollView;
}

namespace UI {

enum class LeaderboardType;

// Who is best, on one board for each kind of fame.
class Leaderboard : public ControllerSupport::PriorityComponent {
public:
    void OpenTab(LeaderboardType type);
    void Close();
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);
    // To the left with -1, to the right with 1.
    void SwitchTab(int direction);

protected:
    void OnFrame() override;
    void OnDisabled() override;

private:
    std::vector<ButtonAndViewConnection> _tabs;  // each view has a LeaderboardTab
    float _scrollSpeed = 500;

    REFLECTED
};

}
