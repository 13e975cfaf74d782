#pragma once

namespace Engine {

// The engine's part of all services.
class DeviceServices {
public:
    static void Install();
    static void Uninstall();
};

}
