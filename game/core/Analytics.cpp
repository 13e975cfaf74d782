#include "game/core/Analytics.h"

#include "engine/device/CrashReports.h"
#include "engine/object/Error.h"
#include "engine/object/Scene.h"

namespace Util {

using Engine::CrashReports;

void Analytics::LogToCrashlytics(const std::string& message) { CrashReports::Get().Breadcrumb("(Log) " + message); }
void Analytics::LogWarningToCrashlytics(const std::string& message) { CrashReports::Get().Breadcrumb("(Warning) " + message); }
void Analytics::LogErrorToCrashlytics(const std::string& message) { CrashReports::Get().Breadcrumb("(Error) " + message); }
void Analytics::LogExceptionToCrashlytics(const std::exception& error) { CrashReports::Get().NonFatal(Engine::Describe(error)); }
void Analytics::LogExceptionToCrashlytics(const std::string& message) { CrashReports::Get().NonFatal("Exception: " + message); }

void Analytics::LogCurrentExceptionToCrashlytics() {
    try {
        throw;
    } catch (const std::exception& error) {
        LogExceptionToCrashlytics(error);
    } catch (...) {
        LogExceptionToCrashlytics("unknown error");
    }
}

void Analytics::UpdateCurrentScenesCrashlyticsKey() {
    std::string text;
    for (const auto& scene : Engine::Scene::Open())
        text += (text.empty() ? "[" : " [") + scene->Name() + (scene.get() == &Engine::Scene::Active() ? ", active]" : "]");
    CrashReports::Get().SetKey("Current Scenes", text);
}

void Analytics::UpdateAdStateCrashlyticsKey(const std::string& adState) { CrashReports::Get().SetKey("Ad State", adState); }

}
