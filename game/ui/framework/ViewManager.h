#pragma once
#include "engine/object/Object.h"
#include "game/ui/framework/View.h"

#include <vector>

namespace UI::Views {

// Opens and closes views. With a stack one view is open at a time; closing it brings back the one below. Without, it is a plain
// opener for the panels inside a view.
class ViewManager : public Engine::Component {
public:
    bool UseViewStack = true;

    void OpenView(Engine::Ref<View> view, const ViewData* data = nullptr);
    // The first registered view of this kind; nothing happens without one.
    template <class T>
    void OpenView(const ViewData* data = nullptr) {
        OpenView(AccessView<T>(), data);
    }
    // The same view, open or not.
    template <class T>
    Engine::Ref<T> AccessView() const {
        for (const auto& view : _views)
            if (auto found = Engine::RefCast<T>(view)) return found;
        return {};
    }

    void CloseView(Engine::Ref<View> view);
    template <class T>
    void CloseView() {
        if (!UseViewStack) return CloseView(AccessView<T>());
        for (auto view = _viewStack.rbegin(); view != _viewStack.rend(); ++view)
            if (Engine::RefCast<T>(*view)) return CloseView(*view);
    }
    // Left on the stack, the view comes back when what covers it goes.
    void CloseTopView(bool removeFromStackAsWell = true);
    bool HasOpenView() const { return !_viewStack.empty(); }

protected:
    // What may not is closed at its place in the stack, or not opened at all.
    virtual bool MayOpen(const View& /*view*/) const { return true; }
    virtual void OnViewOpened() {}
    virtual void OnViewClosed() {}

    void OpenTopView();

private:
    std::vector<Engine::Ref<View>> _views;
    std::vector<Engine::Ref<View>> _viewStack;  // the last one is the top

    REFLECTED
};

}
