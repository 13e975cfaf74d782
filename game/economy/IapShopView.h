#pragma once
#include "game/ui/framework/View.h"

namespace UI {

// The in-app store.
class IapShopView : public UI::Views::View {
public:
    REFLECTED
};

}
