#pragma once
#include "engine/ui/Graphic.h"

#include <string>

namespace Engine {

// A text in the interface, with rich-text tags, inside its rectangle.
class UiText : public Graphic {
public:
    const std::string& Text() const { return _text; }
    void SetText(std::string text);

private:
    std::string _text;

    REFLECTED
};

}
