#pragma once
#include "engine/object/Ref.h"

namespace UI {

class HUD;

// Whoever wants the picture for himself holds one of these; it shows the world's display again when its owner goes.
class HiddenHud {
public:
    HiddenHud() = default;
    HiddenHud(const HiddenHud&) = delete;
    HiddenHud& operator=(const HiddenHud&) = delete;
    ~HiddenHud() { Show(); }
    void Hide();  // once, however often it is called
    void Show();

private:
    Engine::Ref<HUD> _hud;
};

}
