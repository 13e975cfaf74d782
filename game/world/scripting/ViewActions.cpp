/*
 * Opens views of the interface, and closes the topmost one, on behalf of content. Several actions
 * ask the interface for a view by its type; the others switch on an existing object, go through
 * YarnBridge, or leave the opening to the leaderboard or a noticeboard. Only the leaderboard and
 * noticeboard actions carry a setting, so the others are reflected without fields.
 */
#include "game/world/scripting/ViewActions.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/dialogue/YarnBridge.h"
#include "game/economy/BloodstoneCraftingView.h"
#include "game/economy/ShrineMenu.h"
#include "game/presentation/UIManager.h"
#include "game/progression/BrutalsView.h"
#include "game/ui/menus/CauldronView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/world/areas/Noticeboard.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/MapView.h"

REFLECT(World::Actions::CloseTopViewAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenCauldronView, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenForgeAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenBrutalsViewAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenShrineMenuAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenFastTravelAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenFarseerBarrelAction, World::Actions::CustomAction)
END
REFLECT(World::Actions::OpenLeaderboardAction, World::Actions::CustomAction)
    FIELD(LeaderboardType)
END
REFLECT(World::Actions::OpenNoticeboardAction, World::Actions::CustomAction)
    FIELD(_noticeboard)
END

namespace World::Actions {

// Looked up anew at each call, so no action holds on to an interface that may have been replaced.
static Engine::Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }

void CloseTopViewAction::InvokeInternal() { Interface()->CloseTopView(); }
void OpenCauldronView::InvokeInternal() { Interface()->OpenView<::UI::CauldronView>(); }
void OpenForgeAction::InvokeInternal() { Interface()->OpenView<::UI::Bloodstone_Crafting::BloodstoneCraftingView>(); }
void OpenBrutalsViewAction::InvokeInternal() { Interface()->OpenView<::UI::Brutals::BrutalsView>(); }
// The menu is not requested by type like the views above; the object that owns it is there already
// and is made active.
void OpenShrineMenuAction::InvokeInternal() { Interface()->ShrineMenu->Owner().SetActive(true); }
void OpenFastTravelAction::InvokeInternal() {
    ::Map::MapManager::Instance->MapMode = ::Map::MapMode::FastTravel;
    // The mode is set before the view opens, so that the map can find FastTravel from its first
    // moment.
    Interface()->OpenView<::UI::MapView>();
}
void OpenFarseerBarrelAction::InvokeInternal() { ::YarnBridge::OpenFarseerBarrel(); }

// The empty braces give the type its zero value, so it is never left undefined before reflection
// fills the field.
OpenLeaderboardAction::OpenLeaderboardAction() : LeaderboardType{} {}
void OpenLeaderboardAction::InvokeInternal() { Interface()->Leaderboard->OpenTab(LeaderboardType); }

// Content has to name a noticeboard, because the action has no other one to fall back on.
void OpenNoticeboardAction::InvokeInternal() { _noticeboard->OpenNoticeboard(); }

}
