#pragma once

namespace Backend {

// The kind of a duel.
enum class MatchType {
    RANKED = 0,
    FRIENDLY,
};

}
