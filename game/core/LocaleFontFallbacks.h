#pragma once
#include "engine/routine/Routine.h"

#include <array>
#include <string>

namespace Util {

// The typefaces of Chinese, Korean, Japanese and Thai are large. Each is loaded when the player's language needs it, or when some
// text asks for one of its characters; that text is then set again.
class LocaleFontFallbacks {
public:
    static constexpr std::array<const char*, 4> CanonicalOrder{
        "Font/NotoSerifSC-Regular SDF", "Font/NotoSerifKR-Regular SDF", "Font/NotoSerifJP-Regular SDF", "Font/NotoSerifThai-Regular SDF"};

    // After the first scene: takes over the fallbacks of all texts.
    static void Register();
    // Over when the language's font has come, or can't come, or none is needed.
    static Engine::Routine WaitForLocaleFont(std::string localeCode);
    // Empty when the language needs none.
    static std::string GetLocaleFontPath(const std::string& localeCode);
    static std::string GetCharacterFontPath(char32_t character);
    static bool IsOnDemandFont(const std::string& address);
    static void EnsureLoaded(const std::string& path);
    // At the end of the game the fallbacks are as they were configured.
    static void Restore();
};

}
