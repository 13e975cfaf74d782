#pragma once
#include "engine/text/SmartText.h"

namespace Localization::Sources {

// What every text may name: {hi}...{/hi} around words to highlight, and the variables of the dialogue scripts.
std::optional<Engine::SmartArgument> HighlightSource(std::string_view selector);
std::optional<Engine::SmartArgument> YarnVariableSource(std::string_view selector);
void Register();

}
