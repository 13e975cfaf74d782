#pragma once

namespace Engine {

// The interface's place in the frame: events after the input devices, layout before drawing.
class Ui {
public:
    static void Install();
    static void Uninstall();
};

}
