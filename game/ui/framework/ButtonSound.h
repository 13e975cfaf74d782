#pragma once
#include "engine/sound/SoundEvent.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

namespace Engine {
class Button;
class Slider;
class Toggle;
}

namespace UI {

// The sound of a button, toggle or slider on the same object. It comes after all other listeners, also after those that a
// screen binds anew.
class ButtonSound : public Engine::UiComponent, public Engine::PointerDownHandler {
public:
    // Attaches the sound once more, at the end. Whoever presses the control by program calls it first.
    void SetupListeners();
    void OnPointerDown(const Engine::PointerEvent& event) override;

protected:
    void OnCreated() override;

private:
    void Play() const;
    void PlayForToggle(bool /*isOn*/) { Play(); }
    void PlayForSlider(float /*value*/) { Play(); }

    Engine::Asset<Engine::SoundEvent> _buttonSoundEvent;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Toggle> _toggle;
    Engine::Ref<Engine::Slider> _slider;

    REFLECTED
};

}
