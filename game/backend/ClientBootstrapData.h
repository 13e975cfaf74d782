#pragma once
#include "engine/object/Shared.h"
#include "game/backend/DevNewsMessage.h"

#include <vector>

namespace Engine {
class Value;
}

namespace Backend {

class PVPSeasonData;
struct EventsData;
struct VersionStatus;

// What the game asks for at its start, before anybody has signed in. The live events of the newest one run.
class ClientBootstrapData {
public:
    // Raises an error when a section can't be read. Missing sections are none.
    explicit ClientBootstrapData(const Engine::Value& reply);

    void Setup() const;
    void CleanUp() const;

    Engine::Shared<::Backend::VersionStatus> VersionStatus;
    Engine::Shared<::Backend::PVPSeasonData> PVPSeasonData;
    Engine::Shared<EventsData> Events;
    std::vector<DevNewsMessage> DevNews;
};

}
