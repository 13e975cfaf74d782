#pragma once

namespace Ads {

enum class AdPlacement;

// Small rewards that the player may take a few times a day, each at its place.
class AdManager {
public:
    static constexpr int MaxAdsPerDay = 12;  // at all places together

    // A placement has uses left today.
    static bool MayPlayAdToday(AdPlacement placement);
    static int GetAdsLeftToday(AdPlacement placement);
    static void IncreaseAdsWatched(AdPlacement placement, int count);
    // Grants what is left of today's barrels.
    static void OpenFarseerBarrel();
};

namespace AdPlacementExtensions {
int GetMaxAdsPerDay(AdPlacement placement);
}

}
