#pragma once
#include "engine/object/DateTime.h"

#include <string>

namespace Backend {

// A piece of news from the game's makers.
struct DevNewsMessage {
    // Earlier news come first.
    std::strong_ordering CompareTo(const DevNewsMessage& other) const { return date <=> other.date; }

    std::string id;
    Engine::DateTime date;  // local
    std::string title, message;
};

}
