#pragma once
#include "engine/object/Shared.h"

#include <memory>

namespace Engine {

// What the phone's system, or a company behind it, does for the game. A port to a phone sets the real services when the engine
// has started. Until then stand-ins answer: they do what the service does at its best, write down what they are told (see
// ServiceLog), and fail when a test says so. Answers come in a later frame; all of it belongs to the main thread.
template <class Service, class StandIn>
class DeviceService : public SharedObject {
public:
    static Service& Get() {
        if (!_current) _current = std::make_shared<StandIn>();
        return *_current;
    }
    // None: a new stand-in, at its next use.
    static void Set(std::shared_ptr<Service> service) { _current = std::move(service); }
    // For tests; an error when a real service is set.
    static StandIn& Local() { return dynamic_cast<StandIn&>(Get()); }

private:
    static inline std::shared_ptr<Service> _current;
};

}
