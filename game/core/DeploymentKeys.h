#pragma once
#include <string>

namespace Core {

// The secrets of a deployment, and where its players meet, from "keys.yaml" in the data folder: never in code, scenes or the repository.
// Losing them makes every save unreadable, so nothing replaces them, and the game doesn't start while one is missing.
class DeploymentKeys {
public:
    std::string Yek, Vi;  // key and initialisation vector of the saves, 16 bytes each
    std::string AttributionKey, AppId;
    std::string Town;  // its address ("https://town.example.org:4000"); may be missing: the game then has a backend of its own

    // Raises an error that names what is wrong with the file.
    static const DeploymentKeys& Get();
    // Random keys for a data folder that has neither keys nor saves, so that a fresh copy of the project can be played and tested.
    static void CreateMissing();
};

}
