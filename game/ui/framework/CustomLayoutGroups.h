#pragma once
#include "engine/ui/LinearLayoutGroup.h"

namespace UI::Util {

// Rows and columns whose content depends on their own size: they are laid out a few times more, so that nested content settles
// within one frame.
class CustomHorizontalLayoutGroup : public Engine::HorizontalLayoutGroup {
protected:
    void Arrange(Engine::Axis axis) override;

private:
    int _extraTimesToRebuild = 2;
    int _frame = -1;

    REFLECTED
};

class CustomVerticalLayoutGroup : public Engine::VerticalLayoutGroup {
protected:
    void Arrange(Engine::Axis axis) override;

private:
    int _extraTimesToRebuild = 2;
    int _frame = -1;

    REFLECTED
};

}
