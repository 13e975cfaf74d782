#include "engine/dialogue/DialogueLine.h"

#include "engine/text/Localization.h"

namespace Engine {

std::string DialogueLine::Text() const { return Localization::Get("Dialogue", TextId, Values); }

}
