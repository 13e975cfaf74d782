#pragma once
#include <string>

namespace UI::Chat {

// The badge that the server names, to stand before a player's name; none for a number that this game doesn't know.
std::string SupporterBadge(int supporterStatus, bool isEnlarged = false);

}
