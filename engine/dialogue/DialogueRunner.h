#pragma once
#include "engine/dialogue/DialogueLine.h"
#include "engine/dialogue/DialogueStorage.h"
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"
#include "engine/routine/Routine.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class DialogueScripts;
class DialogueValue;
class DialogueView;
struct DialogueNode;
struct DialogueStep;
struct DialogueText;

// Runs the talks that the scripts in content/dialogue describe: one at a time, line after line, on its views. Scripts never run inside
// the call that starts them or answers them, but in the next step of the frame's routines.
class DialogueRunner : public Component {
public:
    DialogueRunner();
    ~DialogueRunner() override;

    bool NodeExists(const std::string& name) const;
    // "Node started" and the others are told inside the call; the first line comes in the next frame. Refused, with a note in the crash
    // report, while a talk runs or when there is no such node.
    virtual void StartDialogue(std::string startNode);
    bool IsDialogueRunning() const { return _isRunning; }

    DesignerEvent<> DialogueStarted, DialogueComplete;
    DesignerEvent<std::string> NodeStarted, NodeComplete;

    // Before the scripts are loaded: set it in OnCreated, before the base does its part.
    void SetVariableStorage(Ref<DialogueStorage> storage) { _storage = storage; }
    // A variable as scripts read it: written, or as the scripts declare it.
    DialogueValue GetVariable(const std::string& name) const;
    DialogueValue InitialValue(const std::string& name) const;  // as they declare it; nothing for others

    // The line that is shown, or was last.
    const DialogueLine& CurrentLine() const { return _currentLine; }
    const std::vector<Ref<DialogueView>>& Views() const { return _views; }
    // Hand the line or the answers that are shown to the views again, say in another language. Nothing when there are none.
    void RunCurrentLineAgain();
    void RunCurrentOptionsAgain();

protected:
    void OnCreated() override;
    void OnDisabled() override;
    virtual void OnCurrentLineChanged() {}

    // Writes the note when a start would be refused.
    bool CanStart(const std::string& node) const;

private:
    using Hand = std::function<void(DialogueView& view, Callback<void()> done)>;

    Routine Run();
    void End();
    void EnterNode(const std::string& name);
    void LeaveNode();

    Routine Take(const DialogueStep* step);
    Routine Say(DialogueLine line);
    Routine Offer(const DialogueStep* step);
    DialogueLine MakeLine(const DialogueText& text) const;
    void SetVariable(const std::string& name, const DialogueValue& value);
    std::vector<DialogueValue> ComputeWords(const DialogueStep& step) const;

    // Gives something to every view that can be seen; AllAreDone once each of them has finished it.
    void HandToViews(const Hand& hand);
    bool AllAreDone() const;
    bool IsAnybodyShowingOptions() const;
    void Choose(int index);

    struct ViewAtWork {
        Ref<DialogueView> View;
        bool IsDone = false;
    };

    std::vector<Ref<DialogueView>> _views;
    std::string _scriptFolder = "dialogue";
    Ref<DialogueStorage> _storage;
    std::unique_ptr<DialogueScripts> _scripts;
    std::function<DialogueValue(const std::string&)> _readVariable;

    bool _isRunning = false;
    const DialogueNode* _node = nullptr;
    std::size_t _next = 0;  // the step of the node that comes next
    DialogueLine _currentLine;
    std::vector<DialogueOption> _options;  // while the player chooses
    int _chosen = -1;
    bool _isLineShown = false;
    std::vector<ViewAtWork> _atWork;
    int _handNumber = 0;  // tells late answers to an earlier hand from those to the last one

    REFLECTED
};

}
