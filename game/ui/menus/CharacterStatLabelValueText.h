/*
 * A label bound to one stat of one character at a time: binding it to another, or to null, first
 * drops the old listener.
 */
#pragma once
#include "game/character/CharacterStat.h"
#include "game/ui/menus/LabelValueText.h"

namespace Character {
class Character;
}

namespace UI {

// One number of a character with its name, kept up to date.
class CharacterStatLabelValueText : public LabelValueText {
public:
    void SetCharacter(Engine::Ref<::Character::Character> character);

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void ShowName();
    void ShowValue(::Character::CharacterStat stat);
    void Unbind();

    ::Character::CharacterStat _characterStat{};
    // Hides the whole row, not just the number.
    bool _hideIfValueIsZero = false;
    Engine::Ref<::Character::Character> _character;

    REFLECTED
};

}
