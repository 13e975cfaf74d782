#pragma once
#include "engine/object/Component.h"

namespace Util {

// Remarks of designers about an object.
class EditorNotes : public Engine::Component {
private:
    std::string _notes;

    REFLECTED
};

}
