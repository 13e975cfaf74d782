#include "engine/dialogue/DialogueLine.h"

#include "engine/object/Guard.h"
#include "engine/text/Localization.h"

namespace Engine {

std::string DialogueLine::Text() const {
    // Whoever has a line that can't be filled says what is wrong with it, and the talk goes on.
    try {
        return Localization::Get("Dialogue", TextId, Values);
    } catch (const FormatError& error) {
        Errors::Report(error, TextId);
        return error.what();
    }
}

}
