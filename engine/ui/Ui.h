#pragma once

namespace Engine {

// The interface's place in the frame: events after the input devices, layout before drawing, and
// its picture over those of the cameras.
class Ui {
public:
    static void Install();
    static void Uninstall();
};

}
