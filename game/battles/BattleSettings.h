#pragma once
#include "engine/object/Component.h"

namespace Engine {
class Button;
class Selectable;
class Slider;
class Toggle;
class UiText;
}

namespace Battles::UI {

class BattleAbilitySortingPopup;

// The few settings that a player may want in the middle of a fight. They are those of the settings page.
class BattleSettings : public Engine::Component {
protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void OnMusicToggled(bool isOn);
    void OnMusicVolumeChanged(float volume);
    void OnEffectsToggled(bool isOn);
    void OnEffectsVolumeChanged(float volume);
    void OnAutoBattleToggled(bool isOn);
    Engine::Ref<Engine::Selectable> Selected() const;
    void Navigate();
    void ShowSelection(bool isShown);

    Engine::Ref<Engine::Toggle> _musicToggle, _sfxToggle, _enableAutoBattle;
    Engine::Ref<Engine::Slider> _musicSlider, _sfxSlider;
    Engine::Ref<Engine::UiText> _musicSliderLabel, _sfxSliderLabel;
    Engine::Ref<Engine::Button> _sortSkillsButton;
    Engine::Ref<BattleAbilitySortingPopup> _sortingPopup;

    int _selectedRow = 0, _selectedCol = 0;
    bool _isAdjustingSlider = false;
    double _navigationCooldown = 0;  // a held stick moves on when it is over
    Engine::Ref<Engine::Selectable> _lastSelected;

    REFLECTED
};

}
