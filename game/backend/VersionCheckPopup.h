#pragma once
#include "engine/object/Shared.h"

#include <string>

namespace Backend {

struct VersionStatus;

// Tells the player that his game is too old: to be played at all, or only to be up to date.
class VersionCheckPopup {
public:
    static void Show(const Engine::Shared<VersionStatus>& status);  // none: nothing
    static void ShowUpdateRequired(const std::string& message);
    static void ShowUpdateRecommended(const std::string& message);
    static void OpenStorePage();
};

}
