#pragma once
#include "engine/object/Component.h"

#include <string>

namespace World {

enum class AreaID;

// A region of the world with a name.
class Area : public Engine::Component {
public:
    std::string _name;
    bool _notify = false;      // entering it is announced

    // None when no such area is loaded.
    static Engine::Ref<Area> GetArea(AreaID id);
    AreaID Id() const { return _id; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    AreaID _id{};

    REFLECTED
};

}
