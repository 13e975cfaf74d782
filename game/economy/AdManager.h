#pragma once

namespace Ads {

enum class AdPlacement;

// Advertisements that the player may watch for a reward.
class AdManager {
public:
    // A placement has uses left today.
    static bool MayPlayAdToday(AdPlacement placement);
    // Grants what is left of today's barrels.
    static void OpenFarseerBarrel();
};

}
