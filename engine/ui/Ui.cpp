#include "engine/ui/Ui.h"

#include "engine/draw/Screen.h"
#include "engine/object/Loop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiEvents.h"

namespace Engine {

static void FitToScreen() { Canvas::SetScreenSize(Screen::Size()); }

void Ui::Install() {
    FitToScreen();
    Screen::Changed.Add(Bind<&FitToScreen>());
    Loop::AddStep(Phase::UiEvents, &UiEvents::Deliver);
    Loop::AddStep(Phase::Layout, &Layout::UpdateAll);
}

void Ui::Uninstall() { UiEvents::Reset(); }

}
