/*
 * Declares a row that holds its own copy of a log message, so the text can be read back for the
 * clipboard or the detailed view.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/ui/framework/consoles/LogMessage.h"

namespace Engine {
class Image;
class UiText;
}

namespace UI::Cheats {

// A row of the log console.
class LogEntry : public Engine::Component {
public:
    const ::UI::Cheats::LogMessage& LogMessage() const { return _logMessage; }
    // Can be called again on the same entry, as the bottom strip does for each message it shows.
    void SetEntry(const ::UI::Cheats::LogMessage& message, const Engine::Color& backgroundColor);
    void SetVisibility(bool isVisible);
    Engine::Color GetLogTypeColor(LogType type) const;
    // Shows the whole message.
    void OnClick();

private:
    Engine::Ref<Engine::Image> _background, _icon;
    Engine::Ref<Engine::UiText> _text;
    Engine::Color _normalColor, _warningColor{1, 0.8f, 0.3f, 1}, _errorColor{1, 0.35f, 0.3f, 1};
    ::UI::Cheats::LogMessage _logMessage;

    REFLECTED
};

}
