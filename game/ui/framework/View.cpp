/*
 * Carries out the opening and closing of a view. Open and Close record the state, switch the world
 * camera and set the object active or inactive; that in turn runs OnEnabled and OnDisabled, which
 * block and release the world's input. The button methods hand over to the current UIManager and
 * do nothing without one.
 */
#include "game/ui/framework/View.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"

REFLECT(UI::Views::View, ControllerSupport::PriorityComponent)
    FIELD(_isWorldInputBlockingView)
    FIELD(_disableWorldCameraWhileOpen)
    FIELD(_consumeUnloadUnusedAssetsWhenClosed)
    FIELD(_subViewManager)
    OPERATION(OpenViaViewManager)
    OPERATION(CloseViaViewManager)
END

namespace UI::Views {

void View::OnCreated() {
    PriorityComponent::OnCreated();
    // Without a stack, the panels inside this view can be open side by side.
    if (_subViewManager) _subViewManager->UseViewStack = false;
}

void View::SwitchWorldCamera(bool isOn) {
    const auto cameras = ::CameraStuff::CameraController::Instance;
    if (_disableWorldCameraWhileOpen && cameras) cameras->SetWorldCameraEnabled(isOn);
}

void View::Open() {
    // Set before activation, so that code run by it already sees the view as open.
    _isOpen = true;
    SwitchWorldCamera(false);
    Owner().SetActive(true);
}

void View::Close() {
    _isOpen = false;
    SwitchWorldCamera(true);
    Owner().SetActive(false);
    if (_consumeUnloadUnusedAssetsWhenClosed) (void)::Util::HelperMethods::ConsumeUnloadUnusedAssets();
}

void View::OnEnabled() {
    PriorityComponent::OnEnabled();
    if (_isWorldInputBlockingView) _worldInput.Block();
}

void View::OnDisabled() {
    // Released whatever the switch says now, since it may have changed since the block.
    _worldInput.Release();
    PriorityComponent::OnDisabled();
}

void View::OpenViaViewManager() {
    if (const auto interface = ::UIManager::Current()) interface->OpenView(this);
}

void View::CloseViaViewManager() {
    if (const auto interface = ::UIManager::Current()) interface->CloseView(this);
}

}
