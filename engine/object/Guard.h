#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace Engine {

class Component;

// Where errors go that no game code caught: to the log and to whoever listens, usually the crash reporter.
class Errors {
public:
    using Listener = void (*)(const std::exception& error, std::string_view where);

    // `where` names the component, routine or callback that failed.
    static void Report(const std::exception& error, std::string_view where);
    static void ReportCurrent(std::string_view where);  // inside a catch block
    static void Report(std::exception_ptr error, std::string_view where);
    static void SetListener(Listener listener);
};

// "Bootstrap.OnFrame on Root/Boot"
std::string PlaceOf(const Component& component, std::string_view call);

// Every call from the engine into game code goes through a guard: an error is reported and the next call is made.
// `where` is only called when something failed.
template <class Action, class Where>
void Guard(Action&& action, Where&& where) {
    try {
        action();
    } catch (...) {
        Errors::ReportCurrent(where());
    }
}

}
