#pragma once
#include <functional>
#include <span>

namespace Engine {

class Object;

// Reads every scene, template and definition below content/, without running anything, so that all their mistakes are reported
// at once. For tests and tools.
// `look` sees each scene while it stands, for mistakes that only several things together make.
void CheckContent(const std::function<void(std::span<Object* const> roots)>& look = {});

}
