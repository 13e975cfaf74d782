#pragma once
#include <string>

namespace UI::Chat {

// The sign of a player who supports the makers, to stand before his name in a text; empty for everybody else.
std::string SupporterBadge(int supporterStatus, bool isEnlarged = false);

}
