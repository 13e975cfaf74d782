#pragma once
#include <cstddef>

namespace Engine {

// Advances all tweens in the order of their creation. For the module itself and for tools.
class TweenScheduler {
public:
    static void Install();
    static void Uninstall();
    static std::size_t Count();
};

}
