#pragma once
#include <string>

namespace Engine {

// Who has called whom up to here, a line each, the innermost first. For reports: it takes its time.
std::string StackTrace();

}
