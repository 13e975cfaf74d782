/*
 * Finds the badge sprite for a supporter number from 0 through HighestBadge; any other number
 * gives empty text without a lookup.
 */
#include "game/ui/online/SupporterBadge.h"

#include "game/core/SupporterManager.h"

namespace UI::Chat {

std::string SupporterBadge(int supporterStatus, bool isEnlarged) {
    const bool isKnown = supporterStatus >= 0 && supporterStatus <= ::Core::SupporterManager::HighestBadge;
    return isKnown ? ::Core::SupporterManager::GetBadgeSpriteAsset(supporterStatus, isEnlarged) : "";
}

}
