#pragma once
#include "engine/dialogue/DialogueValue.h"

namespace Engine {

// Where the "$variables" of dialogue scripts live: usually the game's save.
class DialogueStorage {
public:
    virtual ~DialogueStorage() = default;
    // Nothing for a variable that was never written.
    virtual DialogueValue FindValue(const std::string& name) const = 0;
    virtual void SetValue(const std::string& name, const std::string& value) = 0;
    virtual void SetValue(const std::string& name, float value) = 0;
    virtual void SetValue(const std::string& name, bool value) = 0;
};

}
