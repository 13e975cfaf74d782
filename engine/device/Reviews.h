#pragma once
#include "engine/device/DeviceService.h"
#include "engine/routine/Task.h"

#include <string>

namespace Engine {

class LocalReviews;

// The store's own question for a rating, shown inside the game. The store decides whether the player sees it at all.
class Reviews : public DeviceService<Reviews, LocalReviews> {
public:
    // What one launch needs. Fails where there is no such store.
    virtual Task<std::string> Request() = 0;
    // Ends when the player is back in the game.
    virtual Task<> Launch(std::string review) = 0;
};

class LocalReviews final : public Reviews {
public:
    Task<std::string> Request() override;
    Task<> Launch(std::string review) override;

    bool FailsRequests = false, FailsLaunches = false;
};

}
