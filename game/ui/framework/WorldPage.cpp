/*
 * Makes a page give way while the stage is taken. An active page listens with OnStageChanged and
 * either calls _close or deactivates itself; a waiting one listens with ComeBack.
 */
#include "game/ui/framework/WorldPage.h"

#include "engine/object/Reflect.h"
#include "game/presentation/UIManager.h"

REFLECT(UI::WorldPage, Engine::Component)
    ORDER(-2000)  // before the page itself hears that it opens
    FIELD(_close)
    FIELD(_opensMeanwhile)
END

namespace UI {

void WorldPage::OnEnabled() {
    Component::OnEnabled();
    const auto interface = ::UIManager::Current();
    if (!interface) return;
    if (interface->IsStageTaken() && !_opensMeanwhile) return WaitForStage();
    interface->StageChanged.Add(Engine::Bind<&WorldPage::OnStageChanged>(this));
}

void WorldPage::OnDisabled() {
    if (const auto interface = ::UIManager::Current()) interface->StageChanged.Remove(Engine::Bind<&WorldPage::OnStageChanged>(this));
    Component::OnDisabled();
}

void WorldPage::OnStageChanged(bool isTaken) {
    if (!isTaken) return;
    if (_close.Calls.empty()) WaitForStage();
    else _close.Invoke();
}

void WorldPage::WaitForStage() {
    ::UIManager::Current()->StageChanged.AddAfterRemoving(Engine::Bind<&WorldPage::ComeBack>(this));
    // Deactivating runs OnDisabled, which removes only OnStageChanged. ComeBack stays subscribed
    // and can wake the page.
    Owner().SetActive(false);
}

void WorldPage::ComeBack(bool isTaken) {
    if (isTaken) return;
    ::UIManager::Current()->StageChanged.Remove(Engine::Bind<&WorldPage::ComeBack>(this));
    // Runs OnEnabled again, which subscribes OnStageChanged anew.
    Owner().SetActive(true);
}

}
