#pragma once

namespace Engine {

class DrawList;

// The drawing module's place in the frame.
class Drawing {
public:
    // Paints over what the cameras see, each frame, in screen pixels: the interface. Painters go in the order of adding.
    using Painter = void (*)(DrawList& list);
    static void AddPainter(Painter painter);

    // The screen as things stand now, between frames.
    static void Redraw();

    static void Install();
    static void Uninstall();

private:
    static void DrawFrame();
};

}
