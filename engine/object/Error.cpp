/*
 * Builds the messages of errors and turns any standard exception into one line for logs.
 */
#include "engine/object/Error.h"

#include <cxxabi.h>
#include <cstdlib>
#include <memory>

namespace Engine {

NullReferenceError::NullReferenceError(std::string_view what) : Error(std::string(what)) {}

OutOfRangeError::OutOfRangeError(std::string_view parameter, std::string_view actualValue)
    : ArgumentError("value out of range: " + std::string(parameter) + " = " + std::string(actualValue)) {}

OutOfRangeError::OutOfRangeError(std::string_view parameter, long long actualValue)
    : OutOfRangeError(parameter, std::to_string(actualValue)) {}

// An exception that does not derive from Error is listed under the plain name "Exception".
std::string Describe(const std::exception& error) {
    const auto* own = dynamic_cast<const Error*>(&error);
    return std::string(own ? own->KindName() : "Exception") + ": " + error.what();
}

void ThrowNullReference(const char* typeName) {
    int status = 0;
    // The demangled name comes from malloc, hence free as the deleter. When demangling fails, the
    // message shows the raw type name.
    const std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(typeName, nullptr, nullptr, &status), &std::free);
    throw NullReferenceError(std::string("none was used: ") + (status == 0 ? readable.get() : typeName));
}

}
