#include "engine/dialogue/DialogueScripts.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNode.h"
#include "engine/text/Localization.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace Engine {

constexpr const char* TextTable = "Dialogue";
constexpr int MostOptions = 4;

static std::string_view Trim(std::string_view text) {
    const auto begin = text.find_first_not_of(" \t\r");
    return begin == text.npos ? std::string_view() : text.substr(begin, text.find_last_not_of(" \t\r") - begin + 1);
}
static bool IsNameLetter(char letter) {
    return std::isalnum(static_cast<unsigned char>(letter)) || static_cast<unsigned char>(letter) >= 0x80 || letter == '_';
}

// Of a node or a speaker.
static bool IsName(std::string_view text) {
    return std::all_of(text.begin(), text.end(),
        [](char letter) { return IsNameLetter(letter) || std::string_view("- ()[]'").find(letter) != std::string_view::npos; });
}

// Reads one file, node by node. What belongs to an answer or a condition stands deeper than it.
class DialogueScriptReader {
public:
    DialogueScriptReader(DialogueScripts& scripts, const std::string& file, std::string_view text) : _scripts(scripts), _file(file) {
        int number = 0;
        while (!text.empty()) {
            const auto end = std::min(text.find('\n'), text.size());
            const std::string_view line = text.substr(0, end);
            text.remove_prefix(std::min(end + 1, text.size()));
            ++number;
            const std::string_view content = Trim(line);
            if (!content.empty() && !content.starts_with("//"))
                _lines.push_back({number, static_cast<std::size_t>(content.data() - line.data()), content});
        }
    }

    void ReadAll() {
        while (_at < _lines.size()) {
            const std::size_t begin = _at;
            try {
                ReadNode();
            } catch (const std::exception& error) {
                Errors::Report(ContentError(_file, _lines[std::min(std::max(_at, begin + 1), _lines.size()) - 1].Number, error.what()),
                    "a dialogue script");
                _at = std::max(_at, begin + 1);
                while (_at < _lines.size() && !IsHeader(_lines[_at])) ++_at;
            }
        }
    }

private:
    struct Line {
        int Number;
        std::size_t Depth;
        std::string_view Text;
    };
    using Kind = DialogueStep::Kind;

    static bool IsHeader(const Line& line) { return line.Depth == 0 && line.Text.starts_with("node:"); }
    const Line* Next() const { return _at < _lines.size() ? &_lines[_at] : nullptr; }

    void ReadNode() {
        const Line& header = _lines[_at++];
        if (!IsHeader(header)) throw FormatError("a script begins with \"node: its name\"");
        DialogueNode node{std::string(Trim(header.Text.substr(5))), _file, {}};
        if (node.Name.empty() || !IsName(node.Name)) throw FormatError("\"" + node.Name + "\" is no name for a node");
        if (_scripts.Find(node.Name)) throw FormatError("there are two nodes \"" + node.Name + "\"");
        _steps = &node.Steps;
        if (Next() && !IsHeader(*Next())) ReadBlock(Next()->Depth);
        if (Next() && !IsHeader(*Next())) {
            ++_at;
            throw FormatError("this line stands less deep than those before");
        }
        Add(Kind::Stop);
        const std::string name = node.Name;
        _scripts._nodes.emplace(name, std::move(node));
    }

    void ReadBlock(std::size_t depth) {
        while (Next() && Next()->Depth >= depth && !IsHeader(*Next())) {
            const Line& line = _lines[_at];
            if (line.Text.starts_with("->")) {
                CheckDepth(line, depth);
                ReadOptions(depth);
                continue;
            }
            ++_at;
            CheckDepth(line, depth);
            if (line.Text.starts_with("<<if ")) ReadCondition(line);
            else if (line.Text.starts_with("<<")) ReadStatement(Inside(line.Text));
            else Add(Kind::Line).Text = ReadText(line.Text, true);
        }
    }
    static void CheckDepth(const Line& line, std::size_t depth) {
        if (line.Depth != depth) throw FormatError("this line stands deeper than those before, and belongs to none of them");
    }
    // The lines that belong to the one just read.
    void ReadBody(const Line& owner) {
        if (Next() && Next()->Depth > owner.Depth) ReadBlock(Next()->Depth);
    }

    DialogueStep& Add(Kind what) { return _steps->emplace_back(DialogueStep{.What = what, .SourceLine = _lines[_at - 1].Number}); }

    // --- statements ---

    static std::string_view Inside(std::string_view line) {
        if (!line.ends_with(">>")) throw FormatError("\">>\" is missing");
        return Trim(line.substr(2, line.size() - 4));
    }
    static std::pair<std::string_view, std::string_view> SplitWord(std::string_view text) {
        const auto end = std::min(text.find_first_of(" \t"), text.size());
        return {text.substr(0, end), Trim(text.substr(end))};
    }

    void ReadStatement(std::string_view text) {
        const auto [name, rest] = SplitWord(text);
        if (name == "jump") {
            Add(Kind::Jump).Name = rest;
        } else if (name == "stop") {
            Add(Kind::Stop);
        } else if (name == "set") {
            auto [variable, formula] = ReadAssignment(rest);
            DialogueStep& step = Add(Kind::Set);
            step.Name = std::move(variable);
            step.Formula = std::move(formula);
        } else if (name == "declare") {
            const auto [variable, formula] = ReadAssignment(rest);
            if (!formula.Literal()) throw FormatError(variable + " must begin with a plain value");
            const DialogueValue* const known = _scripts._initialValues.Find(variable);
            if (known && *known != *formula.Literal()) throw FormatError(variable + " was declared with another value before");
            _scripts._initialValues[variable] = *formula.Literal();
        } else if (name == "else" || name == "if") {
            throw FormatError("\"" + std::string(text) + "\" doesn't follow a condition, or has none");
        } else ReadCommand(std::string(name), rest);
    }

    std::pair<std::string, DialogueFormula> ReadAssignment(std::string_view text) const {
        const auto sign = text.find('=');
        const std::string name(Trim(text.substr(0, sign)));
        if (sign == text.npos || name.size() < 2 || name[0] != '$' || !std::all_of(name.begin() + 1, name.end(), IsNameLetter))
            throw FormatError("\"$name = value\" is expected");
        return {name, ReadFormula(text.substr(sign + 1))};
    }
    DialogueFormula ReadFormula(std::string_view text) const { return DialogueFormula(Trim(text), _scripts._actions); }

    void ReadCommand(const std::string& name, std::string_view text) {
        DialogueStep& step = Add(Kind::Command);
        step.Name = name;
        std::vector<std::optional<DialogueValue>> known;
        for (text = Trim(text); !text.empty(); text = Trim(text)) {
            const DialogueStep::Word& word = step.Words.emplace_back(TakeWord(text));
            if (word.empty()) known.emplace_back("");
            else known.push_back(word.size() == 1 ? word.front().Literal() : std::nullopt);
        }
        _scripts._actions.GetCommand(name).Check(name, known);
    }

    // Up to the next blank outside of quotes and braces.
    DialogueStep::Word TakeWord(std::string_view& text) const {
        DialogueStep::Word word;
        std::string letters;
        const auto finishLetters = [&] {
            if (!letters.empty()) word.push_back(DialogueFormula("\"" + std::exchange(letters, {}) + "\"", _scripts._actions));
        };
        bool isQuoted = false;
        while (!text.empty() && (isQuoted || (text[0] != ' ' && text[0] != '\t'))) {
            if (text[0] == '"') isQuoted = !isQuoted;
            else if (text[0] == '{') {
                const auto end = text.find('}');
                if (end == text.npos) throw FormatError("\"}\" is missing");
                finishLetters();
                word.push_back(ReadFormula(text.substr(1, end - 1)));
                text.remove_prefix(end);
            } else letters += text[0];
            text.remove_prefix(1);
        }
        if (isQuoted) throw FormatError("a text lacks its closing \"");
        finishLetters();
        return word;
    }

    // --- conditions ---

    void ReadCondition(const Line& first) {
        std::vector<std::size_t> ends;
        const Line* line = &first;
        bool hasCondition = true;
        for (std::string_view condition = Inside(first.Text).substr(3);;) {
            const std::size_t test = _steps->size();
            if (hasCondition) Add(Kind::SkipUnless).Formula = ReadFormula(condition);
            ReadBody(*line);
            const bool goesOn = hasCondition && Next() && Next()->Depth == first.Depth && Next()->Text.starts_with("<<else");
            if (goesOn) {
                ends.push_back(_steps->size());
                Add(Kind::Skip);
            }
            if (hasCondition) (*_steps)[test].Target = _steps->size();
            if (!goesOn) break;
            line = &_lines[_at++];
            const std::string_view text = Inside(line->Text);
            hasCondition = text.starts_with("else if ");
            if (hasCondition) condition = text.substr(8);
            else if (text != "else") throw FormatError("\"else\" or \"else if\" and a condition are expected");
        }
        for (const std::size_t end : ends) (*_steps)[end].Target = _steps->size();
    }

    // --- what is said ---

    void ReadOptions(std::size_t depth) {
        const std::size_t group = _steps->size();
        std::vector<DialogueStep::Option> options;
        std::vector<std::size_t> ends;
        for (bool isFirst = true; Next() && Next()->Depth == depth && Next()->Text.starts_with("->"); isFirst = false) {
            const Line& line = _lines[_at++];
            if (isFirst) Add(Kind::Options);
            DialogueStep::Option& option = options.emplace_back(ReadOption(Trim(line.Text.substr(2))));
            option.Target = _steps->size();
            ReadBody(line);
            ends.push_back(_steps->size());
            Add(Kind::Skip);
        }
        if (std::count_if(options.begin(), options.end(), [](const auto& option) { return !option.HasCondition; }) > MostOptions)
            throw FormatError(Format("more than {0} answers are always there", MostOptions));
        for (const std::size_t end : ends) (*_steps)[end].Target = _steps->size();
        (*_steps)[group].Options = std::move(options);
    }

    DialogueStep::Option ReadOption(std::string_view text) {
        DialogueStep::Option option;
        const auto condition = text.find("<<");
        if (condition == text.npos) {
            option.Text = ReadText(text, false);
            return option;
        }
        const auto end = text.find(">>", condition);
        const std::string_view inside = end == text.npos ? std::string_view() : Trim(text.substr(condition + 2, end - condition - 2));
        if (!inside.starts_with("if ")) throw FormatError("only <<if a condition>> may follow an answer");
        option.HasCondition = true;
        option.Condition = ReadFormula(inside.substr(3));
        option.Text = ReadText(std::string(text.substr(0, condition)) + std::string(text.substr(end + 2)), false);
        return option;
    }

    // "Milena: Well met, {$playerName}.  #mil01". Where nobody speaks, and yet a colon follows the first words, the line begins with ": ".
    DialogueText ReadText(std::string_view line, bool mayHaveSpeaker) {
        DialogueText text;
        const auto mark = line.rfind(" #");
        if (mark == line.npos || line.find_first_of(" \t", mark + 1) != line.npos || mark + 2 == line.size())
            throw FormatError("a line ends with its text id, as in \"#mil01\"");
        text.Id = line.substr(mark + 2);
        line = Trim(line.substr(0, mark));
        if (const auto colon = line.find(": "); mayHaveSpeaker && colon != line.npos && IsName(line.substr(0, colon))) {
            text.Speaker = Trim(line.substr(0, colon));
            line = Trim(line.substr(colon + 2));
        }
        const auto [place, isNew] = _scripts._places.try_emplace(text.Id, Format("{0}:{1}", _file, _lines[_at - 1].Number));
        if (!isNew) throw FormatError("the text id \"" + text.Id + "\" is used in " + place->second + " too");
        Localization::AddEntry("en", TextTable, text.Id, TakeFormulas(line, text.Values));
        return text;
    }

    // Formulas become {0}, {1}...; names alone, such as {hi} and {/hi}, belong to the text.
    std::string TakeFormulas(std::string_view line, std::vector<DialogueFormula>& values) const {
        std::string result;
        while (!line.empty()) {
            const auto begin = std::min(line.find('{'), line.size());
            result += line.substr(0, begin);
            line.remove_prefix(begin);
            if (line.empty()) break;
            const auto end = line.starts_with("{{") ? 1 : line.find('}');
            if (end == line.npos) throw FormatError("\"}\" is missing");
            const std::string_view inside = line.substr(1, end - 1), name = inside.starts_with('/') ? inside.substr(1) : inside;
            if (std::all_of(name.begin(), name.end(), IsNameLetter) && name != "true" && name != "false") result += line.substr(0, end + 1);
            else {
                result += Format("{{{0}}", values.size());
                values.push_back(ReadFormula(inside));
            }
            line.remove_prefix(end + 1);
        }
        return result;
    }

    DialogueScripts& _scripts;
    std::string _file;
    std::vector<Line> _lines;
    std::size_t _at = 0;
    std::vector<DialogueStep>* _steps = nullptr;
};

void DialogueScripts::Load(const std::string& file, std::string_view text) { DialogueScriptReader(*this, file, text).ReadAll(); }

void DialogueScripts::LoadAll(const std::string& folder) {
    for (const std::string& path : AssetStore::FilesBelow(folder, ".dialogue")) {
        std::ostringstream text;
        text << std::ifstream(AssetStore::FindFile(path), std::ios::binary).rdbuf();
        Load(path, text.str());
    }
    CheckJumps();
}

void DialogueScripts::CheckJumps() const {
    std::vector<std::string> names;
    for (const auto& [name, node] : _nodes) names.push_back(name);
    for (const auto& [name, node] : _nodes)
        for (const DialogueStep& step : node.Steps)
            if (step.What == DialogueStep::Kind::Jump && !Find(step.Name))
                Errors::Report(
                    ContentError(node.File, step.SourceLine, "there is no node \"" + step.Name + "\"" + DidYouMean(step.Name, names)),
                    "a dialogue script");
}

const DialogueNode* DialogueScripts::Find(const std::string& name) const {
    const auto found = _nodes.find(name);
    return found != _nodes.end() ? &found->second : nullptr;
}

}
