#pragma once

namespace Backend {

// Hard: no usable answer came. Soft: the server answered and refused, or a needed part of the answer is missing.
enum class FailureType {
    Hard = 0,
    Soft,
};

}
