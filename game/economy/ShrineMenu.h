#pragma once
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

namespace Engine {
class CanvasGroup;
}
namespace World {
class MaridMonument;
}

namespace UI {

// The player rests at a shrine for as long as this is open: he kneels, is healed, and comes back here when he loses a fight. His
// enemies rise again. From here he reaches his shelves, other shrines, and two places that he has to find first.
class ShrineMenu : public ControllerSupport::PriorityComponent {
public:
    // Menu and crafting drawer stand side by side: which of them a pad moves in.
    static bool HasNavigationFocus;

    // What it offers once the player has got there.
    static bool IsMaridLairUnlocked();
    static bool IsDungeonUnlocked();

    // Each ends the rest.
    void FastTravel();
    void OpenStorage();
    void TeleportToMaridsSanctum();
    void TeleportToDungeon();
    void Leave();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnLate() override;

private:
    // Not before it stands there, and only one of them.
    bool CanChoose() const;
    Engine::Routine Open();
    Engine::Routine Close();
    void Rest();
    void SetIsResting(bool isResting);
    bool ShouldShowDungeonButton() const;
    void UpdateButtons();
    void Navigate();

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::LocalizedString _shrineNotificationLocalizedString;
    Engine::Ref<Engine::Object> _fastTravelRoot, _storageRoot, _maridsSanctumRoot, _dungeonRoot;
    // A place that the world doesn't have isn't offered.
    Engine::Ref<Engine::Object> _maridsSanctumTeleportTarget, _dungeonTeleportTarget;
    Engine::Ref<::World::MaridMonument> _dungeonShrine;  // who rests there has arrived already
    Engine::RoutineHandle _openAndCloseRoutine;
    PadCursor _cursor{PadCursor::Ring, 1.1f};
    bool _hadNavigationFocus = false;

    REFLECTED
};

}
