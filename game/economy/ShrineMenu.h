#pragma once
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"

namespace Engine {
class CanvasGroup;
}

namespace UI {

// The player rests at a shrine for as long as this is open: he kneels, is healed, and comes back here when he loses a fight.
class ShrineMenu : public ControllerSupport::PriorityComponent {
public:
    // Menu and crafting drawer stand side by side: which of them a pad moves in.
    static bool HasNavigationFocus;

    // To be built: what it offers once the player has got there.
    static bool IsMaridLairUnlocked() { return false; }
    static bool IsDungeonUnlocked() { return false; }

    void Leave();

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Engine::Routine Open();
    Engine::Routine Close();
    void Rest();
    void SetIsResting(bool isResting);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::LocalizedString _shrineNotificationLocalizedString;
    Engine::RoutineHandle _openAndCloseRoutine;

    REFLECTED
};

}
