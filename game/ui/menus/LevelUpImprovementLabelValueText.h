#pragma once
#include "game/ui/menus/LabelValueText.h"

namespace Character {
enum class CharacterLevelUpImprovement;
}

namespace UI {

// What all the player's choices of one level-up improvement have brought him so far.
class LevelUpImprovementLabelValueText : public LabelValueText {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowName();
    void ShowValue();

    ::Character::CharacterLevelUpImprovement _levelUpImprovement{};

    REFLECTED
};

}
