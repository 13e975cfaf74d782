#pragma once
#include "engine/ui/UiComponent.h"

#include <vector>

namespace Engine {

// Shows one of several pages, and a mark on its tab. The tabs' buttons call Show with their number.
class TabBar : public UiComponent {
public:
    void Show(int index);

private:
    std::vector<Ref<Object>> _pages, _marks;

    REFLECTED
};

}
