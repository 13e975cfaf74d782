#pragma once
#include "game/input/PriorityComponent.h"

#include <string>

namespace UI {

// Shows another player's character.
class InspectOnlineCharacter : public ControllerSupport::PriorityComponent {
public:
    void OpenUserId(const std::string& uid, bool isLocalPlayer, bool mayChallenge);

    REFLECTED
};

}
