#pragma once
#include "engine/device/DeviceService.h"

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

namespace Engine {

// Named ahead because the base template takes it as an argument; it must be complete only where
// Get or Local is used.
class LocalEventAnalytics;

struct AnalyticsParameter {
    std::string Name;
    std::variant<std::string, std::int64_t, double> Value;

    AnalyticsParameter(std::string name, std::string text) : Name(std::move(name)), Value(std::move(text)) {}
    // The variant holds only the wide types: an int is kept as std::int64_t, and a float, below,
    // as double.
    AnalyticsParameter(std::string name, int number) : Name(std::move(name)), Value(std::int64_t(number)) {}
    AnalyticsParameter(std::string name, float number) : Name(std::move(name)), Value(double(number)) {}
};

// Counts named events of all players, each with its parameters in order.
class EventAnalytics : public DeviceService<EventAnalytics, LocalEventAnalytics> {
public:
    virtual void Send(const std::string& event, const std::vector<AnalyticsParameter>& parameters) = 0;
};

// Writes: event "level_up" newLevel=7
class LocalEventAnalytics final : public EventAnalytics {
public:
    void Send(const std::string& event, const std::vector<AnalyticsParameter>& parameters) override;
};

}
