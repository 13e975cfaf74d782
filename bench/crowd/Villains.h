#pragma once
#include <cstdint>

// A few who do to a town what harms all others most: they announce long texts, open boards without pause, search for duels with characters that
// are full of nothing, fill the chat, and send long texts where short ones belong. Each kind has an address of its own, 127.0.0.2 and so on.
// Until the process is ended.
void LiveAsVillains(std::uint16_t port);
