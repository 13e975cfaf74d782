/*
 * Turns a badge number into the text markup that shows its sprite, enlarged on request.
 */
#include "game/core/SupporterManager.h"

#include "engine/object/Error.h"

namespace Core {

std::string SupporterManager::GetBadgeSpriteAsset(int badge, bool isScaledUp) {
    static constexpr const char* Badges[HighestBadge] = {"Supporter", "Patron", "Guardian"};
    if (badge == 0) return "";
    if (badge < 0 || badge > HighestBadge) throw Engine::OutOfRangeError("badge", badge);
    // Numbers start at 1, the table at 0: badge 2 reads entry 1, Patron.
    const std::string sprite = std::string("<sprite=\"") + Badges[badge - 1] + "\" index=0>";
    return isScaledUp ? "<size=150%><voffset=-0.1e>" + sprite + "</size></voffset>" : sprite;
}

}
