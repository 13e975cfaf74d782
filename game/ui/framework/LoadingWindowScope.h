#pragma once
#include "game/ui/framework/GlobalCanvas.h"

namespace UI {

// Holds the loading window open for whoever waits, and closes it however the wait ends: by an error, or with its scene.
class LoadingWindowScope {
public:
    LoadingWindowScope() = default;
    explicit LoadingWindowScope(std::optional<std::string> text) { Show(std::move(text)); }
    LoadingWindowScope(const LoadingWindowScope&) = delete;
    LoadingWindowScope& operator=(const LoadingWindowScope&) = delete;
    ~LoadingWindowScope() { Hide(); }

    // Nothing while it is shown already. Without text it shows the usual one.
    void Show(std::optional<std::string> text = {}) {
        if (!_isShown && GlobalCanvas::Instance) GlobalCanvas::Instance->ShowLoadingWindow(std::move(text));
        _isShown = true;
    }
    void Hide() {
        if (_isShown && GlobalCanvas::Instance) GlobalCanvas::Instance->HideLoadingWindow();
        _isShown = false;
    }

private:
    bool _isShown = false;
};

}
