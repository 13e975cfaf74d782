#include "engine/ui/Ui.h"

#include "engine/object/Loop.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiEvents.h"

namespace Engine {

void Ui::Install() {
    Loop::AddStep(Phase::UiEvents, &UiEvents::Deliver);
    Loop::AddStep(Phase::Layout, &Layout::UpdateAll);
}

void Ui::Uninstall() { UiEvents::Reset(); }

}
