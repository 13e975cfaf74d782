#pragma once

namespace Character {

// Both marks content that is valid for either.
enum class Gender {
    Male = 0,
    Female,
    Both = 3,
};

}
