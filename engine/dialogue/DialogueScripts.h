#pragma once
#include "engine/dialogue/DialogueActions.h"
#include "engine/dialogue/DialogueFormula.h"
#include "engine/object/OrderedMap.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {

// What a line or an answer says: an entry of the table "Dialogue", and the formulas that fill its {0}, {1} and so on.
struct DialogueText {
    std::string Id, Speaker;
    std::vector<DialogueFormula> Values;
};

// One step of a node. Conditions and answers became jumps to other steps.
struct DialogueStep {
    enum class Kind { Line, Options, Set, Command, SkipUnless, Skip, Jump, Stop };
    struct Option {
        DialogueText Text;
        DialogueFormula Condition;
        bool HasCondition = false;
        std::size_t Target = 0;
    };
    // A word of a command: texts and formulas in a row.
    using Word = std::vector<DialogueFormula>;

    Kind What;
    int SourceLine = 0;
    DialogueText Text = {};
    std::vector<Option> Options = {};
    DialogueFormula Formula = {};  // the value to set, the condition
    std::string Name = {};         // of the variable, command or node
    std::vector<Word> Words = {};
    std::size_t Target = 0;
};

struct DialogueNode {
    std::string Name, File;
    std::vector<DialogueStep> Steps;
};

// All dialogue scripts of the game, read from content/dialogue/*.dialogue (content/README.md shows the language). Everything that can
// be wrong is found here and reported with its place. It costs its own line: there the talk says what is wrong.
class DialogueScripts {
public:
    explicit DialogueScripts(DialogueActions actions = {}) : _actions(std::move(actions)) {}
    DialogueScripts(const DialogueScripts&) = delete;  // formulas refer to the actions
    DialogueScripts& operator=(const DialogueScripts&) = delete;

    void LoadAll(const std::string& folder = "dialogue");
    void Load(const std::string& file, std::string_view text);
    // After the last file: jumps may lead from one to another, and a variable may be declared in any.
    void CheckReferences() const;

    // None when there is no such node; the name counts to the letter.
    const DialogueNode* Find(const std::string& name) const;
    const std::unordered_map<std::string, DialogueNode>& Nodes() const { return _nodes; }
    // What `declare` gives to variables, by "$name".
    const OrderedMap<std::string, DialogueValue>& InitialValues() const { return _initialValues; }
    const DialogueActions& Actions() const { return _actions; }

private:
    friend class DialogueScriptReader;

    DialogueActions _actions;
    std::unordered_map<std::string, DialogueNode> _nodes;
    OrderedMap<std::string, DialogueValue> _initialValues;
    std::unordered_map<std::string, std::string> _places;  // of each text id
};

}
