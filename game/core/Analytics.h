#pragma once
#include <exception>
#include <string>

namespace Util {

// The game's one way to tell its makers what happened. Breadcrumbs and non-fatal reports go to the crash reporter.
class Analytics {
public:
    static void LogToCrashlytics(const std::string& message);
    static void LogWarningToCrashlytics(const std::string& message);
    static void LogErrorToCrashlytics(const std::string& message);
    // A non-fatal report. The text form may be called from any thread.
    static void LogExceptionToCrashlytics(const std::exception& error);
    static void LogExceptionToCrashlytics(const std::string& message);
    // For a catch block: reports whatever was caught.
    static void LogCurrentExceptionToCrashlytics();

    // Keys that every report carries: the open scenes, the state of the advertisements.
    static void UpdateCurrentScenesCrashlyticsKey();
    static void UpdateAdStateCrashlyticsKey(const std::string& adState);

    // For development only; they write nothing anywhere.
    static void Log(const std::string&) {}
    static void LogWarning(const std::string&) {}
    static void LogError(const std::string&) {}
    static void LogException(const std::exception&) {}
};

}
