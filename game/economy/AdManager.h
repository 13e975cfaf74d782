#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Ads {

enum class AdPlacement;

// Small rewards that the player may take a few times a day, each at its place.
class AdManager : public Engine::Component {
public:
    static Engine::Ref<AdManager> Instance;

    // To be built: shows an advertisement; the callback is told whether it was watched to its end.
    Engine::Routine TryShowAdRoutine(AdPlacement placement, Engine::Callback<void(bool)> callback);

    static constexpr int MaxAdsPerDay = 12;  // at all places together

    // A placement has uses left today.
    static bool MayPlayAdToday(AdPlacement placement);
    static int GetAdsLeftToday(AdPlacement placement);
    static void IncreaseAdsWatched(AdPlacement placement, int count);
    // Grants what is left of today's barrels.
    static void OpenFarseerBarrel();

protected:
    void OnCreated() override;

    REFLECTED
};

namespace AdPlacementExtensions {
int GetMaxAdsPerDay(AdPlacement placement);
}

}
