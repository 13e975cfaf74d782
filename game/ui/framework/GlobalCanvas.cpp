#include "game/ui/framework/GlobalCanvas.h"

#include "engine/object/Reflect.h"
#include "game/ui/framework/ConfirmPopup.h"

REFLECT(UI::GlobalCanvas, Engine::Component)
    FIELD(_confirmPopup)
END

namespace UI {

Engine::Ref<GlobalCanvas> GlobalCanvas::Instance;

void GlobalCanvas::Init() { Instance = nullptr; }
void GlobalCanvas::OnCreated() {
    Component::OnCreated();
    Instance = this;
}
Engine::Tween GlobalCanvas::FadeInLoadingScreen(float, std::optional<float>, int) { return {}; }
Engine::Tween GlobalCanvas::FadeOutLoadingScreen(float, std::optional<float>) { return {}; }
void GlobalCanvas::ShowLoadingWindow(const std::string&) {}
void GlobalCanvas::HideLoadingWindow() {}

}
