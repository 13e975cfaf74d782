#pragma once
#include "game/ui/framework/GlobalCanvas.h"

#include <string>

namespace UI {

// The loading window for as long as this lives, however that ends: a routine that holds one can't leave it up.
class WaitingWindow {
public:
    explicit WaitingWindow(const std::string& text) {
        if (_canvas) _canvas->ShowLoadingWindow(text);
    }
    ~WaitingWindow() {
        if (_canvas) _canvas->HideLoadingWindow();
    }
    WaitingWindow(const WaitingWindow&) = delete;
    WaitingWindow& operator=(const WaitingWindow&) = delete;

private:
    Engine::Ref<GlobalCanvas> _canvas = GlobalCanvas::Instance;
};

}
