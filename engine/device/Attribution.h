#pragma once
#include "engine/device/DeviceService.h"
#include "engine/object/Callback.h"
#include "engine/routine/Routine.h"

#include <map>
#include <string>

namespace Engine {

class LocalAttribution;

// Tells the game's makers through which advertisement a player came.
class Attribution : public DeviceService<Attribution, LocalAttribution> {
public:
    // What the service found out, as JSON, or what went wrong.
    struct Answers {
        Callback<void(std::string)> ConversionData, ConversionFailure, AppOpened, AppOpenFailure;
    };

    virtual void SetDebugging(bool isDebugging) = 0;
    virtual void Initialise(const std::string& developerKey, const std::string& appId, Answers answers) = 0;
    virtual void Start() = 0;
    virtual void SendEvent(const std::string& name, const std::map<std::string, std::string>& values = {}) = 0;
    // The service's own log, seen only while debugging.
    virtual void WriteDebugLine(const std::string& what, const std::string& details) = 0;
    // Empty when the service gave none.
    virtual std::string InstallId() const = 0;
};

class LocalAttribution final : public Attribution {
public:
    void SetDebugging(bool isDebugging) override { _isDebugging = isDebugging; }
    void Initialise(const std::string& developerKey, const std::string& appId, Answers answers) override;
    void Start() override;
    void SendEvent(const std::string& name, const std::map<std::string, std::string>& values) override;
    void WriteDebugLine(const std::string& what, const std::string& details) override;
    std::string InstallId() const override { return SimulatedInstallId; }

    std::string SimulatedInstallId;

private:
    Routine AnswerLater();

    Answers _answers;
    bool _isDebugging = false;
};

}
