/*
 * Opens a template as a page over the game and keeps the choice made there. Its buttons, Escape or
 * a pad's B set the answer; the service that opened the page polls for it and then closes the
 * page.
 */
#include "engine/device/PhonePage.h"

#include "engine/input/Input.h"
#include "engine/input/InputDevice.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiText.h"

REFLECT(Engine::PhonePage, Engine::Component)
    FIELD(_facts)
    FIELD(_answerOfBack)
    OPERATION(Choose)
END

namespace Engine {

Ref<PhonePage> PhonePage::Open(const std::string& name) {
    const auto page = Instantiate(LoadAsset<Template>("phone/" + name));
    page->SurviveSceneLoads();
    return page->Get<PhonePage>();
}

void PhonePage::Close() { Owner().Destroy(); }
void PhonePage::ShowFacts(const std::string& facts) { _facts->SetText(facts); }

void PhonePage::OnFrame() {
    const InputDevice* keyboard = Input::CurrentKeyboard();
    const InputDevice* gamepad = Input::CurrentGamepad();
    // While _answerOfBack is NoAnswer, these keys leave the page waiting.
    if ((keyboard && keyboard->WasPressed(Key::Escape)) || (gamepad && gamepad->WasPressed(PadControl::B))) Choose(_answerOfBack);
}

}
