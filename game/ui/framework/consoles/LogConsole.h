/*
 * Declares the console that receives log messages, lists them as rows and can show the newest in a
 * strip. Messages wait in _queuedLogMessages until OnLate moves them into rows, and pausing stops
 * that move but not the receiving. The strip has its own switches by LogType, independent of the
 * list's three filters by Category.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Log.h"
#include "engine/object/Vector.h"
#include "engine/scene/Template.h"
#include "game/ui/framework/consoles/LogMessage.h"

#include <array>
#include <deque>
#include <vector>

namespace Engine {
class CanvasGroup;
class Image;
class Toggle;
class UiText;
}

namespace UI::Cheats {

class LogEntry;

// The engine's log, for developers: listed by kind, filtered, paused, copied. While it is hidden, a strip at the bottom of the
// screen may show the newest message.
class LogConsole : public Engine::Component {
public:
    // Set by InitLogConsole and cleared by CleanUpLogConsole and Init; OnLogMessage, being static,
    // reaches the console through it and drops the message when it is null.
    static Engine::Ref<LogConsole> Instance;

    void InitLogConsole();
    void CleanUpLogConsole();
    void QueueMessage(const std::string& text, const std::string& stackTrace, LogType type);
    void LoadMessagesInQueue();
    void SetBottomLog(const LogMessage& message);
    void CloseBottomLog();
    void Clear();
    void ToggleShowNormal() { ToggleShow(Normal); }
    void ToggleShowWarnings() { ToggleShow(Warnings); }
    void ToggleShowErrors() { ToggleShow(Errors); }
    void TogglePaused();
    void InspectLogMessage(const LogMessage& message);
    void CopyCurrentlyInspectedLogMessageToClipboard();
    void CopyAllLogsToClipboard();
    void OnBottomLogNormalToggleChanged(bool isOn) { SetBottomLogSwitch(LogType::Log, isOn); }
    void OnBottomLogWarningToggleChanged(bool isOn) { SetBottomLogSwitch(LogType::Warning, isOn); }
    void OnBottomLogErrorToggleChanged(bool isOn) { SetBottomLogSwitch(LogType::Error, isOn); }
    void OnBottomLogExceptionToggleChanged(bool isOn) { SetBottomLogSwitch(LogType::Exception, isOn); }
    void OnBottomLogAssertToggleChanged(bool isOn) { SetBottomLogSwitch(LogType::Assert, isOn); }

    // For whoever logs by itself. What goes wrong here goes no further.
    void LogFormat(LogType type, const std::string& text);
    void LogException(const std::exception& error);

    const std::vector<Engine::Ref<LogEntry>>& Entries() const { return _allLogEntries; }
    static void Init();

protected:
    void OnStarted() override;
    void OnLate() override;
    void OnDestroyed() override;

private:
    // Categories is not a kind but the count, 3, which sizes _entries and _shows, so it must stay
    // last.
    enum Category { Normal, Warnings, Errors, Categories };
    static Category CategoryOf(LogType type);
    static void OnLogMessage(Engine::LogLevel level, const std::string& text, const std::string& stackTrace);
    void ToggleShow(Category category);
    void SetBottomLogSwitch(LogType type, bool isOn);
    void ShowCopiedNotice();

    Engine::Ref<Engine::Object> _entriesParent;
    Engine::Asset<Engine::Template> _logEntry;
    Engine::Ref<Engine::Image> _normalToggleBackground, _warningToggleBackground, _errorToggleBackground;
    Engine::Ref<Engine::UiText> _normalCountLabel, _warningCountLabel, _errorCountLabel;
    Engine::Ref<Engine::Object> _stackTracePanel;
    Engine::Ref<Engine::UiText> _stackTraceText;
    Engine::Ref<Engine::Object> _copiedToClipboardText;
    Engine::Ref<Engine::CanvasGroup> _copiedToClipboardCanvasGroup;
    Engine::Ref<LogEntry> _bottomLog;
    Engine::Ref<Engine::Toggle> _bottomLogNormalToggle, _bottomLogWarningToggle, _bottomLogErrorToggle, _bottomLogExceptionToggle,
        _bottomLogAssertToggle;
    Engine::Ref<Engine::UiText> _pauseText;
    Engine::Color _firstEntryColor{0.3207547f, 0.3207547f, 0.3207547f, 1}, _secondEntryColor{0.2726415f, 0.2726415f, 0.2726415f, 0.85f};

    // Keeps growing while _paused is set; the first load after that works it off in order.
    std::deque<LogMessage> _queuedLogMessages;
    std::array<std::vector<Engine::Ref<LogEntry>>, Categories> _entries;
    // The rows of _entries once more, in order of arrival; Clear destroys them through this list
    // and empties both.
    std::vector<Engine::Ref<LogEntry>> _allLogEntries;
    // Indexed by Category; applies to rows already there and to those made later.
    std::array<bool, Categories> _shows{true, true, true};
    // The order is Error, Assert, Warning, Log, Exception, so the one that starts on is Exception.
    // InitLogConsole overwrites these with the saved choices.
    std::array<bool, 5> _bottomLogSwitches{false, false, false, false, true};  // by LogType
    // A copy, so that it can still go to the clipboard after Clear has destroyed its row.
    LogMessage _currentlyInspectingLogMessage;
    bool _paused = false;
    static bool _isLogging;

    REFLECTED
};

}
