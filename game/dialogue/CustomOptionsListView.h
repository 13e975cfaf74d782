#pragma once
#include "engine/object/Component.h"

namespace UI {

// Shows the answers that the player may give: its children, while its canvas group is visible.
class CustomOptionsListView : public Engine::Component {
public:

    REFLECTED
};

}
