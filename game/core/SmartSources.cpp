/*
 * Resolves names inside texts, first as highlight marks and then as dialogue variables from the
 * loaded save; an empty result means the name isn't known here.
 */
#include "game/core/SmartSources.h"

#include "engine/object/Startup.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"

namespace Localization::Sources {

std::optional<Engine::SmartArgument> HighlightSource(std::string_view selector) {
    if (selector == "hi") return "<#FFDA72>";
    if (selector == "/hi") return "</color>";
    return {};
}

std::optional<Engine::SmartArgument> YarnVariableSource(std::string_view selector) {
    const auto saves = ::Core::SaveManager::Instance;
    if (!saves || !saves->SaveDataDTO) return {};
    const std::string name(selector);
    const auto save = saves->SaveDataDTO;
    // A name that stands in several tables gives its number first, then its flag, then its text.
    if (const auto* number = save->YarnFloats->Find(name)) return *number;
    if (const auto* flag = save->YarnBooleans->Find(name)) return *flag;
    if (const auto* text = save->YarnStrings->Find(name)) return *text;
    return {};
}

void Register() {
    // Cleared first, so that registering again doesn't double the sources.
    Engine::ClearSmartSources();
    Engine::AddSmartSource(&HighlightSource);
    Engine::AddSmartSource(&YarnVariableSource);
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &Register);

}
