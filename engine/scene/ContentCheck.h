#pragma once

namespace Engine {

// Reads every scene, template and definition below content/, without running anything, so that all their mistakes are reported
// at once. For tests and tools.
void CheckContent();

}
