#pragma once
#include "game/title/TutorialID.h"

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace UI::Tutorials {

// A tutorial shows the player one step after another.
class TutorialBase {
public:
    // The steps on the screen now.
    static inline std::vector<TutorialID> ShowingTutorials;
    // Those of this run of the game, over or not.
    static inline std::vector<TutorialID> ShownTutorials;
    static bool IsShowingAny(std::initializer_list<TutorialID> steps) {
        return std::any_of(steps.begin(), steps.end(),
            [](TutorialID step) { return std::find(ShowingTutorials.begin(), ShowingTutorials.end(), step) != ShowingTutorials.end(); });
    }
};

}
