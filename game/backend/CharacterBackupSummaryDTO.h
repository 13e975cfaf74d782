#pragma once
#include <cstdint>
#include <string>

namespace Backend {

// One character in the list of the account's backups.
struct CharacterBackupSummaryDTO {
    std::string guid, createdBy, appsFlyerID, name;
    int playerLevel = 0;
    std::int64_t characterCreatedAt = 0, lastUpdatedAtServer = 0;
    double playTime = 0;
};

}
