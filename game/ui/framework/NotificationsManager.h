#pragma once
#include "engine/object/Component.h"

namespace UI {

// Shows short notices, one at a time.
class NotificationsManager : public Engine::Component {
public:

    REFLECTED
};

}
