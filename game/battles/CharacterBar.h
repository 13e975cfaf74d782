#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"
#include "game/character/CharacterStat.h"

#include <string>

namespace Character {
class Character;
}
namespace Engine {
class Slider;
class UiText;
}
namespace UI {
class TimedLabel;
}

namespace Battles::UI {

class CharacterBarHolder;

// Shows one number of a character: health of its maximum, focus with what is held back, a buildup, gold. It follows every change, and
// counts to the new value.
class CharacterBar : public Engine::Component {
public:
    // None unbinds it.
    void SetCharacter(Engine::Ref<::Character::Character> character);
    void Reset();
    ::Character::CharacterStat ValueStat() const { return _valueStat; }

    // The whole focus, also what is held back for a choice that isn't made yet.
    float GetValue() const;
    float GetMaxValue() const;
    float GetReservedValue() const;
    // What is seen now.
    float ProxyValue() const { return _proxyValue; }
    void SetProxyValue(float value);
    // At once, without counting.
    void UpdateValueInstant();
    void UpdateBarInstant() { UpdateMaxValue(_valueStat); }

    void SetForceHide(bool isHidden);
    void PulseScale(float scale, float in, float stay, float out);
    void ShowInformationPopup();

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    bool IsFocusBar() const { return _valueStat == ::Character::CharacterStat::Focus; }
    void Listen(bool isOn);
    void UpdateValue(::Character::CharacterStat changed);
    void UpdateMaxValue(::Character::CharacterStat stat);
    void UpdateLabelInstant();
    void UpdateVisibility();
    void SetVisible(bool isVisible);
    void WriteLabel(float value);
    void ShowDifference(int difference);

    Engine::Ref<Engine::Object> _root;
    Engine::Ref<Engine::Slider> _slider, _reservedSlider;
    ::Character::CharacterStat _valueStat{};
    Engine::Ref<Engine::UiText> _label, _differenceLabel;
    bool _appendShortHandToLabel = false, _appendTextToLabel = false, _prependShortHandToLabel = false, _prependTextToLabel = false;
    std::string _textToAppend, _textToPrepend;
    Engine::Ref<CharacterBarHolder> _characterBarHolder;
    bool _hideIfEmpty = false, _forceHide = false;
    Engine::Ref<::UI::TimedLabel> _descriptionLabel;

    Engine::Ref<::Character::Character> _character;
    Engine::Tween _valueTween, _reservedTween;
    float _proxyValue = 0;

    REFLECTED
};

// Is there as long as any of its bars is.
class CharacterBarHolder : public Engine::Component {
public:
    void UpdateState();

    REFLECTED
};

}
