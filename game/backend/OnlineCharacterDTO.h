#pragma once
#include "engine/store/Value.h"

#include <string>

namespace Backend {

// A character as other players see it.
class OnlineCharacterDTO {
public:
    // Raises FormatError.
    static OnlineCharacterDTO FromJson(const std::string& json);
    std::string ToJson() const { return _record.ToJson(); }

private:
    Engine::Value _record = Engine::Value::EmptyMap();
};

}
