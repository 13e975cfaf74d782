#include "game/economy/AdManager.h"

namespace Ads {

// No advertisement exists yet.
bool AdManager::MayPlayAdToday(AdPlacement) { return false; }
void AdManager::OpenFarseerBarrel() {}

}
