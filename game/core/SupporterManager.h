#pragma once
#include <string>

namespace Core {

// Players who support the makers carry a badge beside their names.
class SupporterManager {
public:
    static constexpr int HighestBadge = 3;

    // As a text that shows it: none for 0. Other numbers than 0 to 3 are an error.
    static std::string GetBadgeSpriteAsset(int badge, bool isScaledUp = false);
};

}
