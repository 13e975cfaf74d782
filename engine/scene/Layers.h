#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// The 32 layers of scene objects by name, as content/settings/layers.yaml lists them.
class Layers {
public:
    static int Find(std::string_view nameOrNumber);  // -1 for an unknown one
    static const std::string& NameOf(int layer);
    static std::vector<std::string> Names();
    static unsigned Mask(std::initializer_list<std::string_view> names);

    // The list is read anew when it is next needed.
    static void Reset();
};

}
