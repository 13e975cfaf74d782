#pragma once
#include "engine/object/Component.h"

namespace UI {

// Where the player signs in to his account.
class FirebaseAuthenticationPopup : public Engine::Component {
public:

    REFLECTED
};

}
