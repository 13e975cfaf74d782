/*
 * Hooks event delivery and layout into the frame loop, painting into the drawing, and canvas
 * fitting into changes of the screen.
 */
#include "engine/ui/Ui.h"

#include "engine/draw/Drawing.h"
#include "engine/draw/Screen.h"
#include "engine/object/Loop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiWalk.h"

namespace Engine {

void Ui::Install() {
    Loop::AddStep(Phase::UiEvents, &UiEvents::Deliver);
    Loop::AddStep(Phase::Layout, &Layout::UpdateAll);
    Drawing::AddPainter(&UiWalk::Paint);
    Screen::Changed.AddOnce(Bind<&Canvas::FitAllToScreen>());
}

void Ui::Uninstall() {
    Screen::Changed.Remove(Bind<&Canvas::FitAllToScreen>());
    // Drops pointers, waiting input and the selection without telling handlers.
    UiEvents::Reset();
}

}
