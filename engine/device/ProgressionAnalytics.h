#pragma once
#include "engine/device/DeviceService.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {

class LocalProgressionAnalytics;

// Shows the game's makers how far players come, where they fail, and what they earn and spend.
class ProgressionAnalytics : public DeviceService<ProgressionAnalytics, LocalProgressionAnalytics> {
public:
    enum class Status { Start, Complete, Fail };
    enum class Flow { Source, Sink };

    virtual void Start() = 0;
    // Anything worth counting; colons part its levels.
    virtual void SendDesign(const std::string& identifier) = 0;
    // One to three levels: a world, a phase in it, a step in that.
    virtual void SendProgression(Status status, const std::vector<std::string>& levels, std::optional<int> score = {}) = 0;
    virtual void SendResource(
        Flow flow, const std::string& currency, int amount, const std::string& itemType, const std::string& itemId) = 0;
};

// Writes: design "Tutorial:Begin" - progression Complete "PlayerLevel" "Level_6_to_7" - resource Sink "Gold" 30 "Weapon" "Mace"
class LocalProgressionAnalytics final : public ProgressionAnalytics {
public:
    void Start() override;
    void SendDesign(const std::string& identifier) override;
    void SendProgression(Status status, const std::vector<std::string>& levels, std::optional<int> score) override;
    void SendResource(Flow flow, const std::string& currency, int amount, const std::string& itemType, const std::string& itemId) override;
};

}
