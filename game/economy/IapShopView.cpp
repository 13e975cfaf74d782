#include "game/economy/IapShopView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::IapShopView, UI::Views::View)
END

namespace UI {

void IapShopView::OpenTab(int) {}

}
