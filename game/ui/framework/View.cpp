#include "game/ui/framework/View.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/Services.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"

REFLECT(UI::Views::View, Engine::Component)
    FIELD(_isWorldInputBlockingView)
    FIELD(_disableWorldCameraWhileOpen)
    FIELD(_consumeUnloadUnusedAssetsWhenClosed)
    FIELD(_subViewManager)
    OPERATION(OpenViaViewManager)
    OPERATION(CloseViaViewManager)
END

namespace UI::Views {

void View::OnCreated() {
    Component::OnCreated();
    if (_subViewManager) _subViewManager->UseViewStack = false;
}

void View::SwitchWorldCamera(bool isOn) {
    const auto cameras = ::CameraStuff::CameraController::Instance;
    if (_disableWorldCameraWhileOpen && cameras) cameras->SetWorldCameraEnabled(isOn);
}

void View::Open() {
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
    Component::OnEnabled();
    if (_isWorldInputBlockingView) _worldInput.Block();
}

void View::OnDisabled() {
    _worldInput.Release();
    Component::OnDisabled();
}

void View::OpenViaViewManager() {
    const auto services = ::Services::Instance;
    if (services && services->UIManager()) services->UIManager()->OpenView(this);
}

void View::CloseViaViewManager() {
    const auto services = ::Services::Instance;
    if (services && services->UIManager()) services->UIManager()->CloseView(this);
}

}
