/*
 * Formats log messages and shows them as coloured rows. SetEntry keeps a copy of the message,
 * which OnClick later passes to the console for its detailed view.
 */
#include "game/ui/framework/consoles/LogEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/ui/framework/consoles/LogConsole.h"

REFLECT_ENUM(UI::Cheats::LogType, Error, Assert, Warning, Log, Exception)
REFLECT(UI::Cheats::LogEntry, Engine::Component)
    FIELD(_background)
    FIELD(_icon)
    FIELD(_text)
    FIELD(_normalColor)
    FIELD(_warningColor)
    FIELD(_errorColor)
    OPERATION(OnClick)
END

namespace UI::Cheats {

std::string LogMessage::GetTimeString() const {
    char text[16];
    // Ticks divided by the ticks in a millisecond gives whole milliseconds, and the remainder by
    // 1000 drops the full seconds: 5250 leaves 250.
    const auto milliseconds = static_cast<int>(Time.Ticks() / (Engine::TimeSpan::TicksPerSecond / 1000) % 1000);
    // "09:05:03.250" takes 12 characters and the closing zero, which fits in 16.
    std::snprintf(text, sizeof text, "%02d:%02d:%02d.%03d", Time.Hour(), Time.Minute(), Time.Second(), milliseconds);
    return text;
}

void LogMessage::CleanLogString() {
    if (LogString.starts_with("The character with Unicode value ")) std::erase(LogString, '\\');
}

Engine::Color LogEntry::GetLogTypeColor(LogType type) const {
    switch (type) {
        case LogType::Error:
        case LogType::Assert:
        case LogType::Exception: return _errorColor;
        case LogType::Warning: return _warningColor;
        default: return _normalColor;
    }
}

void LogEntry::SetEntry(const ::UI::Cheats::LogMessage& message, const Engine::Color& backgroundColor) {
    _logMessage = message;
    if (_background) _background->SetColor(backgroundColor);
    _text->SetText("<color=#999999FF>" + message.GetTimeString() + "</color> " + message.LogString);
    // Without an icon the type's colour goes onto the background and replaces the colour set
    // above.
    if (const auto& tinted = _icon ? _icon : _background) tinted->SetColor(GetLogTypeColor(message.LogType));
}

void LogEntry::SetVisibility(bool isVisible) { Owner().SetActive(isVisible); }

void LogEntry::OnClick() {
    if (LogConsole::Instance) LogConsole::Instance->InspectLogMessage(_logMessage);
}

}
