/*
 * Moves views on and off a stack. Opening closes the top view but leaves its entry, then pushes,
 * loads and opens the new one; closing the top brings back the entry beneath. Closing a view may
 * itself change the stack, so entries are looked up again afterwards.
 */
#include "game/ui/framework/ViewManager.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Views::ViewManager, Engine::Component)
    FIELD(_views)
    FIELD(UseViewStack)
END

namespace UI::Views {

void ViewManager::OpenView(Engine::Ref<View> view, const ViewData* data) {
    // What is open stays open when there is nothing to take its place.
    if (!view || !MayOpen(*view)) return;
    CloseTopView(false);
    if (UseViewStack) _viewStack.push_back(view);
    try {
        view->LoadData(data);
    } catch (...) {
        // What can't be shown gives its place back.
        if (UseViewStack) std::erase(_viewStack, view);
        OnViewClosed();
        OpenTopView();
        throw;
    }
    view->Open();
    OnViewOpened();
}

void ViewManager::CloseView(Engine::Ref<View> view) {
    if (!view) return;
    if (!UseViewStack) {
        view->Close();
        return OnViewClosed();
    }
    // Searches from the top, so the upper entry counts if a view is stacked twice.
    const auto find = [&] { return std::find(_viewStack.rbegin(), _viewStack.rend(), view); };
    const auto entry = find();
    if (entry == _viewStack.rend()) return;
    const bool wasTop = entry == _viewStack.rbegin();
    view->Close();
    // Closing may have changed the stack.
    if (const auto still = find(); still != _viewStack.rend()) _viewStack.erase(std::next(still).base());
    OnViewClosed();
    // A view closed further down leaves the top as it is.
    if (wasTop) OpenTopView();
}

void ViewManager::CloseTopView(bool removeFromStackAsWell) {
    if (!UseViewStack || _viewStack.empty()) return;
    const auto top = _viewStack.back();
    if (top) top->Close();
    if (removeFromStackAsWell) {
        // Close may already have taken the entry off; popping unchecked would remove another view.
        if (!_viewStack.empty() && _viewStack.back() == top) _viewStack.pop_back();
        OpenTopView();
    }
    OnViewClosed();
}

void ViewManager::OpenTopView() {
    if (!UseViewStack || _viewStack.empty()) return;
    const auto top = _viewStack.back();
    // A top that may not open keeps its entry and can be tried again later.
    if (top && (top->IsOpen() || !MayOpen(*top))) return;
    if (top) top->Open();
    OnViewOpened();
}

}
