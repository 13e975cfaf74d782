/*
 * Plays one sound event for whichever of button, toggle and slider it finds beside it. Without an
 * event it looks for no control, and SetupListeners then has nothing to attach to.
 */
#include "game/ui/framework/ButtonSound.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

REFLECT(UI::ButtonSound, Engine::UiComponent)
    FIELD(_buttonSoundEvent)
END

namespace UI {

void ButtonSound::OnCreated() {
    UiComponent::OnCreated();
    if (!_buttonSoundEvent) return;
    _button = Get<Engine::Button>();
    _toggle = Get<Engine::Toggle>();
    _slider = Get<Engine::Slider>();
    SetupListeners();
}

void ButtonSound::SetupListeners() {
    if (_button) _button->Clicked.AddAfterRemoving(Engine::Bind<&ButtonSound::Play>(this));
    if (_toggle) _toggle->Changed.AddAfterRemoving(Engine::Bind<&ButtonSound::PlayForToggle>(this));
    if (_slider) _slider->Changed.AddAfterRemoving(Engine::Bind<&ButtonSound::PlayForSlider>(this));
}

// A press comes before its click, so listeners bound since the last time are overtaken just before
// the sound is due.
void ButtonSound::OnPointerDown(const Engine::PointerEvent&) { SetupListeners(); }
void ButtonSound::Play() const { Engine::Sound::Play(_buttonSoundEvent); }

}
