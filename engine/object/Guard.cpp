/*
 * Leads errors caught around game code down one path: whatever was thrown becomes a
 * std::exception, is logged with its place and then goes to the listener, if one is set.
 */
#include "engine/object/Guard.h"

#include "engine/object/Component.h"
#include "engine/object/Error.h"
#include "engine/object/Log.h"

namespace Engine {

static Errors::Listener errorListener = nullptr;

void Errors::SetListener(Listener listener) { errorListener = listener; }

void Errors::Report(const std::exception& error, std::string_view where) {
    Log::Write(LogLevel::Exception, Describe(error) + " in " + std::string(where));
    if (errorListener) errorListener(error, where);
}

void Errors::Report(std::exception_ptr error, std::string_view where) {
    try {
        std::rethrow_exception(error);
    } catch (...) {
        ReportCurrent(where);
    }
}

void Errors::ReportCurrent(std::string_view where) {
    try {
        // Rethrows the exception in flight to learn its type; with none in flight this ends the
        // process.
        throw;
    } catch (const std::exception& error) {
        Report(error, where);
    } catch (...) {
        Report(Error("an error of unknown kind"), where);
    }
}

std::string PlaceOf(const Component& component, std::string_view call) {
    std::string place = component.GetType().FullName() + "." + std::string(call);
    // A component past its life may have no owner left to ask.
    if (component.Lives()) place += " on " + component.Owner().Path();
    return place;
}

}
