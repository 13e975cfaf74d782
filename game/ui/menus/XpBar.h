#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

namespace Character {
class Character;
enum class CharacterStat;
}
namespace Engine {
class Slider;
class UiText;
}

namespace UI {

// How far a character is on his way to the next level. What he learns is counted up; what a talk taught him, once it is over.
class XpBar : public Engine::Component {
public:
    void SetCharacter(Engine::Ref<::Character::Character> character);
    void Reset();

    // The total experience that the bar shows.
    int ProxyValue() const { return _proxyValue; }
    void SetProxyValue(int total);

protected:
    void OnDestroyed() override;

private:
    static constexpr float CountDuration = 0.5f, PauseAfterDialogue = 0.5f;

    void OnLocaleChanged();
    int CurrentExperience() const;
    // Only a run through the dungeons leads past the highest level.
    bool CanGoPastMaxLevel() const;
    void UpdateMaxValue();
    void UpdateValue(::Character::CharacterStat stat);
    Engine::Routine WaitForDialogueToEnd();

    Engine::Ref<Engine::Slider> _slider;
    Engine::Ref<Engine::UiText> _label, _levelLabel;
    bool _appendShortHandToLabel = false;

    Engine::Ref<::Character::Character> _character;
    Engine::Tween _valueTween;
    Engine::RoutineHandle _waitForDialogueToEndRoutine;
    int _previousLevel = -1;  // -1: none was shown yet
    int _proxyValue = 0;

    REFLECTED
};

}
