/*
 * Collects log messages, turns them into rows and filters, copies or details them. OnLogMessage
 * and LogFormat both end in QueueMessage, which stores the message and may show it in the bottom
 * strip; OnLate later calls LoadMessagesInQueue, which makes the rows. Each row is held twice, in
 * its category's list for filtering and counting and in _allLogEntries for order, so the two must
 * be filled and emptied together. InitLogConsole has to run before engine messages can arrive,
 * because it sets Instance and adds the listener.
 */
#include "game/ui/framework/consoles/LogConsole.h"

#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/store/Preferences.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/ui/framework/consoles/LogEntry.h"

REFLECT(UI::Cheats::LogConsole, Engine::Component)
    FIELD(_entriesParent)
    FIELD(_logEntry)
    FIELD(_normalToggleBackground)
    FIELD(_warningToggleBackground)
    FIELD(_errorToggleBackground)
    FIELD(_normalCountLabel)
    FIELD(_warningCountLabel)
    FIELD(_errorCountLabel)
    FIELD(_stackTracePanel)
    FIELD(_stackTraceText)
    FIELD(_copiedToClipboardText)
    FIELD(_copiedToClipboardCanvasGroup)
    FIELD(_bottomLog)
    FIELD(_bottomLogNormalToggle)
    FIELD(_bottomLogWarningToggle)
    FIELD(_bottomLogErrorToggle)
    FIELD(_bottomLogExceptionToggle)
    FIELD(_bottomLogAssertToggle)
    FIELD(_pauseText)
    FIELD(_firstEntryColor)
    FIELD(_secondEntryColor)
    OPERATION(Clear)
    OPERATION(ToggleShowNormal)
    OPERATION(ToggleShowWarnings)
    OPERATION(ToggleShowErrors)
    OPERATION(TogglePaused)
    OPERATION(CloseBottomLog)
    OPERATION(CopyCurrentlyInspectedLogMessageToClipboard)
    OPERATION(CopyAllLogsToClipboard)
END

namespace UI::Cheats {

Engine::Ref<LogConsole> LogConsole::Instance;
bool LogConsole::_isLogging = false;

// Log is stored as "BottomLogNormal", the rest under their enumerator's name, such as
// "BottomLogWarning"; a changed name would lose the saved choice.
static std::string SwitchPreference(LogType type) { return "BottomLog" + (type == LogType::Log ? "Normal" : Engine::EnumName(type)); }

void LogConsole::Init() {
    Engine::Log::RemoveListener(&LogConsole::OnLogMessage);
    Instance = nullptr;
    _isLogging = false;
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &LogConsole::Init);

void LogConsole::InitLogConsole() {
    Instance = this;
    for (std::size_t i = 0; i < _bottomLogSwitches.size(); ++i) {
        const auto type = static_cast<LogType>(i);
        // Only exceptions are on until a choice has been saved, as in the defaults of the array.
        _bottomLogSwitches[i] = Engine::Preferences::GetInt(SwitchPreference(type), type == LogType::Exception ? 1 : 0) == 1;
    }
    Engine::Log::AddListener(&LogConsole::OnLogMessage);
}

void LogConsole::CleanUpLogConsole() {
    Engine::Log::RemoveListener(&LogConsole::OnLogMessage);
    Instance = nullptr;
}

void LogConsole::OnDestroyed() {
    Engine::Log::RemoveListener(&LogConsole::OnLogMessage);
    Component::OnDestroyed();
}

void LogConsole::OnStarted() {
    Component::OnStarted();
    const auto bind = [this](const Engine::Ref<Engine::Toggle>& toggle, LogType type, auto listener) {
        if (!toggle) return;
        // Shows the value before the listener is added and without an event, so that showing it
        // doesn't save it again.
        toggle->SetIsOnWithoutEvent(_bottomLogSwitches[static_cast<std::size_t>(type)]);
        toggle->Changed.Add(std::move(listener));
    };
    bind(_bottomLogNormalToggle, LogType::Log, Engine::Bind<&LogConsole::OnBottomLogNormalToggleChanged>(this));
    bind(_bottomLogWarningToggle, LogType::Warning, Engine::Bind<&LogConsole::OnBottomLogWarningToggleChanged>(this));
    bind(_bottomLogErrorToggle, LogType::Error, Engine::Bind<&LogConsole::OnBottomLogErrorToggleChanged>(this));
    bind(_bottomLogExceptionToggle, LogType::Exception, Engine::Bind<&LogConsole::OnBottomLogExceptionToggleChanged>(this));
    bind(_bottomLogAssertToggle, LogType::Assert, Engine::Bind<&LogConsole::OnBottomLogAssertToggleChanged>(this));
}

// --- capture ---

void LogConsole::OnLogMessage(Engine::LogLevel level, const std::string& text, const std::string& stackTrace) {
    // Indexed by the numeric value of LogLevel, so the order must follow that enum. LogType has
    // its own order, where Log is 3 and Error 0, so a plain cast would not do.
    static constexpr LogType Types[] = {LogType::Log, LogType::Warning, LogType::Error, LogType::Exception};
    if (Instance) Instance->QueueMessage(text, stackTrace, Types[static_cast<int>(level)]);
}

void LogConsole::QueueMessage(const std::string& text, const std::string& stackTrace, LogType type) {
    LogMessage message{Engine::DateTime::Now(), text, stackTrace, type};
    message.CleanLogString();
    _queuedLogMessages.push_back(message);
    const auto index = static_cast<std::size_t>(type);
    // The strip is for a hidden console only. It gets the message at once, even while the list is
    // paused, since pausing just holds back the rows.
    if (!Owner().IsActiveInHierarchy() && index < _bottomLogSwitches.size() && _bottomLogSwitches[index]) SetBottomLog(message);
}

void LogConsole::LogFormat(LogType type, const std::string& text) {
    // A call made while another is still at work returns here, so logging that reports its own
    // trouble through this method can't recurse. The flag is static and so shared by all
    // instances.
    if (std::exchange(_isLogging, true)) return;
    try {
        QueueMessage(text, "", type);
    } catch (const std::exception&) {
        // There is nobody left to tell.
    }
    _isLogging = false;
}

void LogConsole::LogException(const std::exception& error) { LogFormat(LogType::Exception, error.what()); }

void LogConsole::SetBottomLog(const LogMessage& message) {
    if (!_bottomLog) return;
    _bottomLog->SetEntry(message, Engine::Color::White);
    _bottomLog->SetVisibility(true);
}

void LogConsole::CloseBottomLog() {
    if (_bottomLog) _bottomLog->SetVisibility(false);
}

void LogConsole::SetBottomLogSwitch(LogType type, bool isOn) {
    _bottomLogSwitches[static_cast<std::size_t>(type)] = isOn;
    Engine::Preferences::SetInt(SwitchPreference(type), isOn ? 1 : 0);
}

// --- the list ---

LogConsole::Category LogConsole::CategoryOf(LogType type) {
    if (type == LogType::Warning) return Warnings;
    // Assertions and exceptions are counted and filtered as errors.
    return type == LogType::Error || type == LogType::Assert || type == LogType::Exception ? Errors : Normal;
}

void LogConsole::OnLate() { LoadMessagesInQueue(); }

void LogConsole::LoadMessagesInQueue() {
    if (_paused) return;
    const Engine::Ref<Engine::UiText> countLabels[] = {_normalCountLabel, _warningCountLabel, _errorCountLabel};
    // The queue is swapped for an empty one first, so a message logged while the rows are built
    // waits for the next call and doesn't change the deque being walked.
    for (const LogMessage& message : std::exchange(_queuedLogMessages, {})) {
        const Category category = CategoryOf(message.LogType);
        const auto entry = Engine::Instantiate(_logEntry, _entriesParent)->Get<LogEntry>();
        // The size is read before the row is added: the first row sees 0 and gets the first
        // colour, the second sees 1 and gets the other.
        entry->SetEntry(message, _allLogEntries.size() % 2 == 0 ? _firstEntryColor : _secondEntryColor);
        _entries[category].push_back(entry);
        _allLogEntries.push_back(entry);
        if (countLabels[category]) countLabels[category]->SetText(std::to_string(_entries[category].size()));
        // A row of a hidden category is still made and counted, so ToggleShow can bring it back.
        entry->SetVisibility(_shows[category]);
    }
}

void LogConsole::ToggleShow(Category category) {
    _shows[category] = !_shows[category];
    for (const auto& entry : _entries[category]) entry->SetVisibility(_shows[category]);
    const Engine::Ref<Engine::Image> backgrounds[] = {_normalToggleBackground, _warningToggleBackground, _errorToggleBackground};
    if (backgrounds[category]) backgrounds[category]->SetAlpha(_shows[category] ? 1 : 0);
}

void LogConsole::TogglePaused() {
    _paused = !_paused;
    if (_pauseText) _pauseText->SetText(_paused ? "Resume" : "Pause");
}

// The rows go, but messages still in the queue stay and are listed by the next load.
void LogConsole::Clear() {
    for (const auto& entry : _allLogEntries) entry->Owner().Destroy();
    _allLogEntries.clear();
    for (auto& entries : _entries) entries.clear();
    for (const auto& label : {_normalCountLabel, _warningCountLabel, _errorCountLabel})
        if (label) label->SetText("0");
}

// --- one message, and copies ---

void LogConsole::InspectLogMessage(const LogMessage& message) {
    _currentlyInspectingLogMessage = message;
    std::string trace;
    std::size_t from = 0;
    for (int line = 1;; ++line) {
        const std::size_t end = std::min(message.StackTrace.find('\n', from), message.StackTrace.size());
        const std::string text = message.StackTrace.substr(from, end - from);
        trace += (line > 1 ? "\n" : "") + (line % 2 == 0 ? "<color=#BBBBBBFF>" + text + "</color>" : text);
        if (end == message.StackTrace.size()) break;
        from = end + 1;
    }
    _stackTraceText->SetText(message.GetTimeString() + " - " + message.LogString + "\n\n" + trace);
    _stackTracePanel->SetActive(true);
}

void LogConsole::CopyCurrentlyInspectedLogMessageToClipboard() {
    Engine::Application::SetClipboard(_currentlyInspectingLogMessage.LogString + "\n" + _currentlyInspectingLogMessage.StackTrace);
    ShowCopiedNotice();
}

void LogConsole::CopyAllLogsToClipboard() {
    std::string all;
    // Takes the rows in order of arrival, with those hidden by a filter but without messages still
    // queued.
    for (const auto& entry : _allLogEntries) {
        const LogMessage& message = entry->LogMessage();
        all += (all.empty() ? "" : "\n\n") + message.GetTimeString() + " - " + message.LogString + "\n" + message.StackTrace;
    }
    Engine::Application::SetClipboard(all);
    ShowCopiedNotice();
}

void LogConsole::ShowCopiedNotice() {
    if (!_copiedToClipboardText || !_copiedToClipboardCanvasGroup) return;
    _copiedToClipboardText->SetActive(true);
    // Stops a notice still fading from an earlier copy, found by the identity given to the
    // sequence below; otherwise two fades would work on the same group.
    Engine::Tween::KillAll(_copiedToClipboardCanvasGroup.Get());
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*_copiedToClipboardCanvasGroup, 1, 0.25f));
    sequence.AppendInterval(1.5f);
    sequence.Append(Engine::FadeTo(*_copiedToClipboardCanvasGroup, 0, 0.25f));
    sequence.OnComplete({this, [this] { _copiedToClipboardText->SetActive(false); }});
    sequence.SetLink(_copiedToClipboardText).SetIdentity(_copiedToClipboardCanvasGroup.Get());
}

}
