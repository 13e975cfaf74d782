#pragma once
#include "engine/object/Shared.h"
#include "game/backend/PVPSeasonData.h"
#include "game/backend/UserData.h"

namespace Backend {

// What the online screens begin with.
struct StartupData {
    Engine::Shared<::Backend::UserData> UserData;
    Engine::Shared<::Backend::PVPSeasonData> PVPSeasonData;
};

}
