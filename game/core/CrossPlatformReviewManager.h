#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <string>

namespace Util {

// Asks the player for a rating: with the store's own question inside the game, or else on the game's page in the store.
class CrossPlatformReviewManager : public Engine::Component {
public:
    static Engine::Ref<CrossPlatformReviewManager> Instance;

    // Fetches what the question needs, ahead of the moment.
    Engine::Routine RequestReviewFlow();
    // Ends when the player is back.
    Engine::Routine LaunchReviewFlow();

    // The player has been through it, whatever he did there.
    static bool HasDoneReviewFlow();
    static void SetHasDoneReviewFlow(bool hasDone);

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    std::optional<std::string> _playReviewInfo;  // serves one launch

    REFLECTED
};

}
