#pragma once
#include <string>

namespace Backend {

// Hard: no usable answer came. Soft: the server answered and refused, or a needed part of the answer is missing.
enum class FailureType {
    Hard = 0,
    Soft,
};

// What a player reads of a failure. The text of a hard one is for reports.
std::string ReasonForPlayer(FailureType type, const std::string& text);

}
