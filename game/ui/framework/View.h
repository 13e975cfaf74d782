#pragma once
#include "game/core/InputBlocking.h"
#include "game/input/PriorityComponent.h"

namespace UI::Views {

class ViewManager;

// What a view is opened with. A view looks at the kind of data and ignores what isn't for it.
class ViewData {
public:
    virtual ~ViewData() = default;
};

// A full-screen menu, or a panel inside one. Its object is active exactly while it is open; a ViewManager opens and closes it. With an
// input priority it claims keys and pads, a mere panel has none.
class View : public ControllerSupport::PriorityComponent {
public:
    bool IsOpen() const { return _isOpen; }
    // Runs before the view is active, and only when it is opened anew: one that comes back from the stack keeps what it showed.
    virtual void LoadData(const ViewData* /*data*/) {}
    virtual void Open();
    virtual void Close();
    // For buttons: opens it on the world's interface, or closes it there, whoever opened it.
    void OpenViaViewManager();
    void CloseViaViewManager();
    Engine::Ref<ViewManager> SubViewManager() const { return _subViewManager; }
    // So it can't open while somebody fights or travels between worlds.
    virtual bool BelongsToWorld() const { return true; }

protected:
    void OnCreated() override;  // a derived class calls its base's first
    void OnEnabled() override;
    void OnDisabled() override;
    bool ClaimsInput() const override { return InputPriority() > 0; }

private:
    void SwitchWorldCamera(bool isOn);

    bool _isWorldInputBlockingView = true;
    bool _disableWorldCameraWhileOpen = false;
    bool _consumeUnloadUnusedAssetsWhenClosed = false;
    Engine::Ref<ViewManager> _subViewManager;
    bool _isOpen = false;
    ::Util::InputBlocking::Scope _worldInput;

    REFLECTED
};

}
