/*
 * Plays one talk at a time as a routine that walks the steps of the current node. StartDialogue
 * enters a node and starts Run, which passes each step to Take; steps show lines through Say,
 * answers through Offer, or move _node and _next, and an empty _node ends the loop. Say and Offer
 * hand work to the views and wait on _atWork, while _handNumber sorts out callbacks that come too
 * late. End clears this state and tells views and listeners, also when the runner is disabled in
 * the middle of a talk.
 */
#include "engine/dialogue/DialogueRunner.h"

#include "engine/device/CrashReports.h"
#include "engine/dialogue/DialogueScripts.h"
#include "engine/dialogue/DialogueView.h"
#include "engine/object/Guard.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/text/Localization.h"

#include <algorithm>
#include <cmath>

REFLECT(Engine::DialogueRunner, Engine::Component)
    FIELD(_views)
    FIELD(_scriptFolder)
    FIELD(DialogueStarted)
    FIELD(DialogueComplete)
    FIELD(NodeStarted)
    FIELD(NodeComplete)
END

namespace Engine {

// More steps without a wait are a script that jumps in a circle.
constexpr int MostStepsInFrame = 2000;

DialogueRunner::DialogueRunner() : _readVariable([this](const std::string& name) { return GetVariable(name); }) {}
// Defined here because the header only declares DialogueScripts, and the unique_ptr needs the
// whole type to delete it.
DialogueRunner::~DialogueRunner() = default;

void DialogueRunner::OnCreated() {
    Component::OnCreated();
    _scripts = std::make_unique<DialogueScripts>(DialogueActions::Create());
    _scripts->LoadAll(_scriptFolder);
}

// --- beginning and end ---

bool DialogueRunner::NodeExists(const std::string& name) const { return _scripts && _scripts->Find(name); }

static void Note(const std::string& problem) {
    Log::Write(LogLevel::Error, problem);
    CrashReports::Get().Breadcrumb("(Error) " + problem);
}

// Before OnCreated has made the scripts, NodeExists is false for any name, so an early start is
// refused as well.
bool DialogueRunner::CanStart(const std::string& node) const {
    if (_isRunning) Note("The dialogue \"" + node + "\" can't start while another one runs");
    else if (!NodeExists(node)) Note("There is no dialogue \"" + node + "\"");
    else if (!IsActiveAndEnabled()) Note("The dialogue \"" + node + "\" can't start on an inactive runner");
    else return true;
    return false;
}

void DialogueRunner::StartDialogue(std::string startNode) {
    if (!CanStart(startNode)) return;
    // Set before the event, so that a listener can't start a second talk. It is asked again after
    // each event, because a listener may have disabled the runner, which clears it.
    _isRunning = true;
    _currentLine = {};
    Guard([&] { DialogueStarted.Invoke(); }, [&] { return PlaceOf(*this, "DialogueStarted"); });
    if (_isRunning) EnterNode(startNode);
    if (_isRunning) StartRoutine(Run());
}

void DialogueRunner::EnterNode(const std::string& name) {
    _node = _scripts->Find(name);
    if (!_node) throw ArgumentError("there is no node \"" + name + "\"");
    _next = 0;
    Guard([&] { NodeStarted.Invoke(name); }, [&] { return PlaceOf(*this, "NodeStarted"); });
}

void DialogueRunner::LeaveNode() {
    if (!_node) return;
    // Emptied before the event: if a listener causes End, the LeaveNode in there finds no node and
    // NodeComplete isn't told twice.
    const std::string name = std::exchange(_node, nullptr)->Name;
    Guard([&] { NodeComplete.Invoke(name); }, [&] { return PlaceOf(*this, "NodeComplete"); });
}

Routine DialogueRunner::Run() {
    co_await NextFrame();
    co_await Until([] { return Localization::IsReady(); });
    int frame = 0, stepsInFrame = 0;
    while (_node) {
        // Both refer to the loaded scripts and not to _node, so the error report can still use
        // them after a jump or stop has changed _node.
        const DialogueNode& node = *_node;
        // Moved on before the step runs, so that a skip can overwrite it. The steps must lead to a
        // Stop or Jump before they run out, as only an empty _node ends the loop.
        const DialogueStep& step = node.Steps[_next++];
        try {
            if (frame != Time::FrameNumber()) stepsInFrame = 0;
            frame = Time::FrameNumber();
            if (++stepsInFrame > MostStepsInFrame) throw InvalidOperationError("the dialogue runs in a circle");
            co_await Take(&step);
        } catch (const std::exception& error) {
            const std::string place = Format("{0}:{1}", node.File, step.SourceLine);
            CrashReports::Get().Breadcrumb("(Error) " + place + ": " + Describe(error));
            Errors::Report(error, place);
            // A failed command is passed over, and the talk goes on with the next step; other
            // failures end it. The circle error ends it on a command, too, since the count stays
            // too high within the frame and the loop would only raise it again.
            if (step.What != DialogueStep::Kind::Command || stepsInFrame > MostStepsInFrame) break;
        }
    }
    if (_isRunning) End();  // not when the last step switched the runner off
}

void DialogueRunner::End() {
    if (std::exchange(_isLineShown, false))
        Guard([&] { HandToViews([&](DialogueView& view, Callback<void()> done) { view.InterruptLine(_currentLine, std::move(done)); }); },
            [&] { return PlaceOf(*this, "InterruptLine"); });
    // Nobody waits for the interruption. The new number turns all callbacks still out into late
    // ones, which must not touch the cleared _atWork.
    ++_handNumber;
    _atWork.clear();
    _options.clear();
    LeaveNode();
    // Falls after NodeComplete but before DialogueComplete, so listeners of the latter can already
    // start the next talk.
    _isRunning = false;
    for (const auto& view : _views)
        if (view) Guard([&] { view->DialogueComplete(); }, [&] { return PlaceOf(*view, "DialogueComplete"); });
    Guard([&] { DialogueComplete.Invoke(); }, [&] { return PlaceOf(*this, "DialogueComplete"); });
}

// Its routines are gone with it.
void DialogueRunner::OnDisabled() {
    if (_isRunning && !Owner().IsMarked()) End();
    _isRunning = false;
    Component::OnDisabled();
}

// --- steps ---

// Does what is done at once, and gives back what must be waited for.
Routine DialogueRunner::Take(const DialogueStep* step) {
    using enum DialogueStep::Kind;
    switch (step->What) {
        case Line: co_await Say(MakeLine(step->Text)); break;
        case Options: co_await Offer(step); break;
        case Set: SetVariable(step->Name, step->Formula.Compute(_readVariable)); break;
        case Command: {
            const auto& command = _scripts->Actions().GetCommand(step->Name);
            // A local of this routine, because the command gets only a span of it; it lives until
            // the command's routine has ended.
            const auto words = command.WithDefaults(ComputeWords(*step));
            co_await command.Run(words);
            break;
        }
        // With the condition at step 4 and a target of 8, true goes on to step 5 and false to step
        // 8.
        case SkipUnless:
            if (!step->Formula.Compute(_readVariable).AsBool()) _next = step->Target;
            break;
        case Skip: _next = step->Target; break;
        case Jump:
            // Leaving first tells NodeComplete of the old node before NodeStarted of the new one,
            // even when both are the same.
            LeaveNode();
            EnterNode(step->Name);
            break;
        case Stop: LeaveNode(); break;
    }
}

// The parts of a word are joined without a gap: "door_" and "left" give "door_left". Each word
// becomes a text, and turning it into a number or object is left to the command's parameters.
std::vector<DialogueValue> DialogueRunner::ComputeWords(const DialogueStep& step) const {
    std::vector<DialogueValue> words;
    for (const DialogueStep::Word& word : step.Words) {
        std::string text;
        for (const DialogueFormula& part : word) text += part.Compute(_readVariable).ToText();
        words.emplace_back(std::move(text));
    }
    return words;
}

DialogueLine DialogueRunner::MakeLine(const DialogueText& text) const {
    DialogueLine line{text.Id, text.Speaker, {}};
    for (const DialogueFormula& formula : text.Values) {
        const DialogueValue value = formula.Compute(_readVariable);
        // Texts can choose a plural by a whole number; all else looks the same in every language.
        const double* const number = value.Number();
        // 3.0 goes on as the integer 3, 2.5 as a text. The limit keeps the cast within 64 bits and
        // turns away infinity; NaN already fails the comparison with itself.
        if (number && *number == std::trunc(*number) && std::abs(*number) < 1e15)
            line.Values.emplace_back(static_cast<std::int64_t>(*number));
        else line.Values.emplace_back(value.ToText());
    }
    return line;
}

Routine DialogueRunner::Say(DialogueLine line) {
    _currentLine = std::move(line);
    OnCurrentLineChanged();
    _isLineShown = true;
    HandToViews([&](DialogueView& view, Callback<void()> done) { view.RunLine(_currentLine, std::move(done)); });
    // If the line is run again meanwhile, _atWork is replaced and this waits for the new hand
    // instead.
    co_await Until([this] { return AllAreDone(); });
    _isLineShown = false;
    HandToViews([](DialogueView& view, Callback<void()> done) { view.DismissLine(std::move(done)); });
    co_await Until([this] { return AllAreDone(); });
}

Routine DialogueRunner::Offer(const DialogueStep* step) {
    for (const DialogueStep::Option& option : step->Options) {
        const bool isAvailable = !option.HasCondition || option.Condition.Compute(_readVariable).AsBool();
        // Answers that can't be given are listed, too, so that an index here is also the index in
        // step->Options, which the jump to the target relies on.
        _options.push_back({MakeLine(option.Text), static_cast<int>(_options.size()), isAvailable});
    }
    // Reset before the views get the answers, because one may choose inside RunOptions.
    _chosen = -1;
    RunCurrentOptionsAgain();
    co_await Until([this] { return _chosen >= 0 || !IsAnybodyShowingOptions(); });
    if (_chosen < 0) throw InvalidOperationError("nobody shows the answers");
    _options.clear();
    _next = step->Options[static_cast<std::size_t>(_chosen)].Target;
}

void DialogueRunner::Choose(int index) {
    // The first choice counts; a second one, or one after the answers are gone, is ignored.
    if (_chosen >= 0 || _options.empty()) return;
    if (index < 0 || index >= static_cast<int>(_options.size()) || !_options[static_cast<std::size_t>(index)].IsAvailable)
        throw OutOfRangeError("index", index);
    _chosen = index;
}

// --- views ---

void DialogueRunner::HandToViews(const Hand& hand) {
    const int number = ++_handNumber;
    _atWork.clear();
    // The list is complete before any view is called, so that a view that finishes at once finds
    // its entry.
    for (const auto& view : _views)
        if (view && view->IsActiveAndEnabled()) _atWork.push_back({view});
    // A copy, since a view may cause another hand that refills _atWork. If hand 7 leads to hand 8,
    // the loop of 7 stops and its callbacks no longer match.
    const auto views = _atWork;
    for (std::size_t i = 0; i < views.size() && number == _handNumber; ++i)
        hand(*views[i].View, {this, [this, number, i] {
                                  if (number == _handNumber) _atWork[i].IsDone = true;
                              }});
}

// Views that are gone or switched off count as done, or the talk would wait for them forever.
// Without any view it is true at once, and lines pass by unseen.
bool DialogueRunner::AllAreDone() const {
    return std::all_of(_atWork.begin(), _atWork.end(),
        [](const ViewAtWork& work) { return work.IsDone || !work.View || !work.View->IsActiveAndEnabled(); });
}

void DialogueRunner::RunCurrentLineAgain() {
    if (_isLineShown) HandToViews([&](DialogueView& view, Callback<void()> done) { view.RunLine(_currentLine, std::move(done)); });
}

void DialogueRunner::RunCurrentOptionsAgain() {
    if (_options.empty()) return;
    // A copy, because a view may bring about End, which clears _options during the loop.
    const auto options = _options;
    _atWork.clear();
    for (const auto& view : _views)
        if (view && view->IsActiveAndEnabled() && view->RunOptions(options, {this, [this](int index) { Choose(index); }}))
            _atWork.push_back({view});
}
bool DialogueRunner::IsAnybodyShowingOptions() const {
    return std::any_of(_atWork.begin(), _atWork.end(), [](const ViewAtWork& work) { return work.View && work.View->IsActiveAndEnabled(); });
}

// --- variables ---

DialogueValue DialogueRunner::GetVariable(const std::string& name) const {
    // Without a storage, or when it has nothing under that name, the declared value stands in.
    if (DialogueValue value = _storage ? _storage->FindValue(name) : DialogueValue(); !value.IsNothing()) return value;
    return InitialValue(name);
}
DialogueValue DialogueRunner::InitialValue(const std::string& name) const {
    const DialogueValue* const initial = _scripts->InitialValues().Find(name);
    return initial ? *initial : DialogueValue();
}

void DialogueRunner::SetVariable(const std::string& name, const DialogueValue& value) {
    if (value.Text()) _storage->SetValue(name, *value.Text());
    else if (value.Number()) _storage->SetValue(name, value.AsFloat());
    else _storage->SetValue(name, value.AsBool());
}

}
