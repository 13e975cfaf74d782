#include "game/economy/StorageView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::StorageView, UI::Views::View)
END

namespace UI {

void StorageView::Load() {}

}
