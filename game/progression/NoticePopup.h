#pragma once
#include "game/input/PriorityComponent.h"

namespace UI::Noticeboard {

// One notice of the noticeboard, to read.
class NoticePopup : public ControllerSupport::PriorityComponent {
public:
    REFLECTED
};

}
