#include "game/ui/online/SupporterBadge.h"

namespace UI::Chat {

std::string SupporterBadge(int supporterStatus, bool isEnlarged) {
    static constexpr const char* Signs[] = {"Supporter", "Patron", "Guardian", "ForgeFire"};  // from status 1
    if (supporterStatus < 1 || supporterStatus > static_cast<int>(std::size(Signs))) return "";
    const std::string sign = std::string("<sprite=\"") + Signs[supporterStatus - 1] + "\">";
    return isEnlarged ? "<size=130%>" + sign + "</size> " : sign + " ";
}

}
