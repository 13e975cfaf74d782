#pragma once
#include "engine/text/SmartText.h"

#include <string>
#include <vector>

namespace Engine {

// What somebody says, or an answer that the player may give. The values were computed when it was its turn.
struct DialogueLine {
    std::string TextId;
    std::string Speaker;  // as the script has it, whatever the language; empty when nobody speaks
    std::vector<SmartArgument> Values;

    // In the language that is selected now.
    std::string Text() const;
};

struct DialogueOption {
    DialogueLine Line;
    int Index = 0;  // among all answers of the group, also those that can't be given now
    bool IsAvailable = true;
};

}
