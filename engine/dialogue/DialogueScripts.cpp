/*
 * Turns the text of dialogue scripts into flat lists of steps, one list for each node. Load hands
 * a text to a reader, which first cuts it into lines with their depths and then walks them with
 * one cursor, _at, adding to the list that _steps points to. Indentation decides what belongs to
 * what; conditions and answers become steps whose Target is an index in the same list. Slips are
 * thrown as exceptions and caught close to the line, so that reading goes on. LoadAll ends with
 * CheckReferences, which needs the finished nodes of all files.
 */
#include "engine/dialogue/DialogueScripts.h"

#include "engine/dialogue/DialogueNames.h"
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

// Cuts \r too, so files with Windows line ends read the same. The result is a view into the same
// text, from which the reader computes a line's depth.
static std::string_view Trim(std::string_view text) {
    const auto begin = text.find_first_not_of(" \t\r");
    return begin == text.npos ? std::string_view() : text.substr(begin, text.find_last_not_of(" \t\r") - begin + 1);
}
// Bytes from 0x80 on count as letters, so UTF-8 names pass without being decoded. The casts
// matter: std::isalnum must not get a negative char.
static bool IsNameLetter(char letter) {
    return std::isalnum(static_cast<unsigned char>(letter)) || static_cast<unsigned char>(letter) >= 0x80 || letter == '_';
}

// Of a node or a speaker.
static bool IsName(std::string_view text) {
    // An empty text passes. ReadNode therefore tests for that itself, while ReadText makes use of
    // it for lines that begin with ": ". Commas and full stops don't pass, so in "Listen, friend:
    // run" nobody is taken for the speaker.
    return std::all_of(text.begin(), text.end(),
        [](char letter) { return IsNameLetter(letter) || std::string_view("- ()[]'").find(letter) != std::string_view::npos; });
}

// Reads one file, node by node. What belongs to an answer or a condition stands deeper than it.
class DialogueScriptReader {
public:
    // The lines are views into the text, which must outlive the reader. After this loop _lines
    // doesn't grow any more, so the references to its lines that the methods hold while they read
    // further ones stay valid.
    DialogueScriptReader(DialogueScripts& scripts, const std::string& file, std::string_view text) : _scripts(scripts), _file(file) {
        int number = 0;
        while (!text.empty()) {
            const auto end = std::min(text.find('\n'), text.size());
            const std::string_view line = text.substr(0, end);
            text.remove_prefix(std::min(end + 1, text.size()));
            ++number;
            const std::string_view content = Trim(line);
            // Dropped lines were counted already, so messages give the line numbers of the file.
            // Depth is the count of characters before the content: a tab counts as one, like a
            // blank.
            if (!content.empty() && !content.starts_with("//"))
                _lines.push_back({number, static_cast<std::size_t>(content.data() - line.data()), content});
        }
    }

    void ReadAll() {
        // Everything before the first header costs one report. The cursor moves first, because the
        // short Report names the line before _at.
        if (Next() && !IsHeader(*Next())) {
            ++_at;
            Report("a script begins with \"node: its name\"");
            while (Next() && !IsHeader(*Next())) ++_at;
        }
        while (Next()) ReadNode();
    }

private:
    struct Line {
        int Number;
        std::size_t Depth;
        std::string_view Text;
    };
    using Kind = DialogueStep::Kind;

    // A "node:" that is indented is no header, but a line like others.
    static bool IsHeader(const Line& line) { return line.Depth == 0 && line.Text.starts_with("node:"); }
    const Line* Next() const { return _at < _lines.size() ? &_lines[_at] : nullptr; }

    // A slip costs its own line: in its place the person says what is wrong, and the talk goes on.
    void ReadLine() {
        // The cursor passes the line before anything is added, since Add and ReadText take the
        // line number from _at - 1.
        const std::size_t number = _at++, begin = _steps->size();
        const Line& line = _lines[number];
        Place(line);
        try {
            if (line.Text.starts_with("<<if ")) ReadCondition(line);
            else if (line.Text.starts_with("<<")) ReadStatement(Inside(line.Text));
            else Add(Kind::Line).Text = ReadText(line.Text, true);
        } catch (const std::exception& error) {
            // What the line added before it failed, such as a command whose words don't pass the
            // check, must go, or the talk would run half a step beside the complaint. The lines
            // below it are then read as its body, so that they aren't reported as too deep on top.
            _steps->erase(_steps->begin() + static_cast<std::ptrdiff_t>(begin), _steps->end());
            Tell(number, error.what());
            ReadBody(line);
        }
    }
    void Report(std::size_t line, std::string_view message) const {
        Errors::Report(ContentError(_file, _lines[line].Number, message), "a dialogue script");
    }
    void Report(std::string_view message) const { Report(_at - 1, message); }
    DialogueText Complaint(std::size_t line, const std::string& message) {
        Report(line, message);
        std::string text = ContentError(_file, _lines[line].Number, message).what();
        // A "{" in the message is doubled, or it would count as the start of a formula when the
        // text is shown: "{hi" becomes "{{hi". Stepping by 2 passes over both, so the loop doesn't
        // find the same one again.
        for (std::size_t at = 0; (at = text.find('{', at)) != text.npos; at += 2) text.insert(at, "{");
        return {AddText(NewId(_lines[line].Number), std::move(text)), _speaker, {}};
    }
    void Tell(std::size_t line, const std::string& message) {
        _steps->push_back({.What = Kind::Line, .SourceLine = _lines[line].Number, .Text = Complaint(line, message)});
    }

    void ReadNode() {
        const std::size_t begin = _at;
        const Line& header = _lines[_at++];
        DialogueNode node{std::string(Trim(header.Text.substr(5))), _file, {}};
        // Points into the local node, so it holds just until this method ends; the next node sets
        // it anew.
        _steps = &node.Steps;
        // A complaint before the first named speaker of a node has no speaker, rather than one
        // left from the node before.
        _speaker.clear();
        const bool isNew = !_scripts.Find(node.Name);
        // A node with a bad name is still stored. A second one of the same name is read to its
        // end, so that its slips are reported, and then dropped: the first stays.
        if (node.Name.empty() || !IsName(node.Name)) Report(begin, "\"" + node.Name + "\" is no name for a node");
        else if (!isNew) Report(begin, "there are two nodes \"" + node.Name + "\"");
        while (Next() && !IsHeader(*Next())) {
            // ReadBlock comes back early when a line is less deep than its block. With depths 4,
            // 4, 2 the third line is reported, yet read into the same node as a new block of depth
            // 2.
            if (!_steps->empty()) Report(_at, "this line stands less deep than those before");
            ReadBlock(Next()->Depth);
        }
        // This last step is needed even after a jump: a condition or a group of answers at the end
        // of the node has Targets one past its own steps, and they land here.
        Add(Kind::Stop);
        ContentNames::Define(NodeNames, node.Name);
        const std::string name = node.Name;
        if (isNew) _scripts._nodes.emplace(name, std::move(node));
    }

    // Reads lines of exactly this depth and leaves at the first that is less deep, which belongs
    // to a caller. The methods for conditions and answers come back here through ReadBody, so
    // nesting is recursion.
    void ReadBlock(std::size_t depth) {
        while (Next() && Next()->Depth >= depth && !IsHeader(*Next())) {
            const Line& line = _lines[_at];
            if (line.Depth != depth) {
                // Tell doesn't move the cursor; the inner ReadBlock takes this line and its
                // neighbours of the same depth. Two stray lines in a row thus bring one complaint,
                // and both are still played.
                Tell(_at, "this line stands deeper than those before, and belongs to none of them");
                ReadBlock(line.Depth);
                continue;
            }
            if (line.Text.starts_with("->")) ReadOptions(depth);
            else ReadLine();
        }
    }
    // For the names that the line has.
    void Place(const Line& line) const { ContentNames::SetPlace(_file, line.Number, &line); }
    // The lines that belong to the one just read.
    void ReadBody(const Line& owner) {
        // The first deeper line sets the depth of the whole body, so any indentation will do.
        // Without a deeper line there is no body.
        if (Next() && Next()->Depth > owner.Depth) ReadBlock(Next()->Depth);
    }

    // The reference holds until the next Add, which may move the whole list. Whoever adds more
    // steps in between keeps an index instead, as ReadCondition and ReadOptions do.
    DialogueStep& Add(Kind what) { return _steps->emplace_back(DialogueStep{.What = what, .SourceLine = _lines[_at - 1].Number}); }

    // --- statements ---

    static std::string_view Inside(std::string_view line) {
        if (!line.ends_with(">>")) throw FormatError("\">>\" is missing");
        return Trim(line.substr(2, line.size() - 4));
    }
    // "give sword 2" becomes "give" and "sword 2"; a single word leaves the rest empty.
    static std::pair<std::string_view, std::string_view> SplitWord(std::string_view text) {
        const auto end = std::min(text.find_first_of(" \t"), text.size());
        return {text.substr(0, end), Trim(text.substr(end))};
    }

    void ReadStatement(std::string_view text) {
        const auto [name, rest] = SplitWord(text);
        if (name == "jump") {
            Add(Kind::Jump).Name = rest;  // CheckReferences looks for the node
        } else if (name == "stop") {
            Add(Kind::Stop);
        } else if (name == "set") {
            // The assignment is read before the step is added, and the name is handed to
            // ContentNames before it is moved into the step.
            auto [variable, formula] = ReadAssignment(rest);
            DialogueStep& step = Add(Kind::Set);
            ContentNames::Expect(VariableNames, variable);
            step.Name = std::move(variable);
            step.Formula = std::move(formula);
        } else if (name == "declare") {
            // Adds no step: the value is known at load time, wherever the line stands and whether
            // or not a talk comes by it. The same declaration may be repeated, also in another
            // file, as long as the value is equal.
            const auto [variable, formula] = ReadAssignment(rest);
            if (!formula.Literal()) throw FormatError(variable + " must begin with a plain value");
            const DialogueValue* const known = _scripts._initialValues.Find(variable);
            if (known && *known != *formula.Literal()) throw FormatError(variable + " was declared with another value before");
            _scripts._initialValues[variable] = *formula.Literal();
            ContentNames::Define(VariableNames, variable);
            ContentNames::Define(KindOf(*formula.Literal()), variable);
        } else if (name == "else" || name == "if") {
            throw FormatError("\"" + std::string(text) + "\" doesn't follow a condition, or has none");
        } else ReadCommand(std::string(name), rest);
    }

    std::pair<std::string, DialogueFormula> ReadAssignment(std::string_view text) const {
        // The first "=" divides, so the formula may hold comparisons: "$rich = $gold == 3" gives
        // "$rich" and "$gold == 3". The name needs the $ and at least one letter, digit or
        // underscore after it.
        const auto sign = text.find('=');
        const std::string name(Trim(text.substr(0, sign)));
        if (sign == text.npos || name.size() < 2 || name[0] != '$' || !std::all_of(name.begin() + 1, name.end(), IsNameLetter))
            throw FormatError("\"$name = value\" is expected");
        return {name, ReadFormula(text.substr(sign + 1))};
    }
    DialogueFormula ReadFormula(std::string_view text) const { return DialogueFormula(Trim(text), _scripts._actions); }

    static const NameKind& KindOf(const DialogueValue& value) {
        // The pointers tell the kind and not the value, so false and 0 are found as well.
        return value.Bool() ? BoolVariableNames : value.Number() ? NumberVariableNames : TextVariableNames;
    }

    void ReadCommand(const std::string& name, std::string_view text) {
        DialogueStep& step = Add(Kind::Command);
        step.Name = name;
        // What can be known of each word before the talk runs: its value when it is empty or a
        // single literal, and nothing when it is put together or computed. The check gets these,
        // so that wrong plain words show up at load time.
        std::vector<std::optional<DialogueValue>> known;
        // Each TakeWord cuts its word off the front of the text. Since the text is trimmed before,
        // at least one character goes each time and the loop ends.
        for (text = Trim(text); !text.empty(); text = Trim(text)) {
            const DialogueStep::Word& word = step.Words.emplace_back(TakeWord(text));
            if (word.empty()) known.emplace_back("");
            else known.push_back(word.size() == 1 ? word.front().Literal() : std::nullopt);
        }
        _scripts._actions.GetCommand(name).Check(name, known);
    }

    // Up to the next blank outside of quotes and braces.
    DialogueStep::Word TakeWord(std::string_view& text) const {
        // For a{$n}b the word gets three formulas: "a", $n and "b". Quotes are dropped and may
        // begin in the middle; they keep blanks in the word, but braces inside of them are still
        // formulas.
        DialogueStep::Word word;
        std::string letters;
        const auto finishLetters = [&] {
            // Plain letters become a quoted text formula, so 5 is the text "5", while {5} goes
            // through ReadFormula. A quote can't be among the letters, since each one switches
            // isQuoted instead.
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
                // Goes up to the "}", which the common step below then removes.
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
        // For an if, an else if and an else with one line each, the steps are: 0 SkipUnless to 3,
        // 1 line, 2 Skip to 7, 3 SkipUnless to 6, 4 line, 5 Skip to 7, 6 line. This list keeps 2
        // and 5, whose Target is known after the last branch.
        std::vector<std::size_t> ends;
        const Line* line = &first;
        bool hasCondition = true;
        while (true) {
            DialogueFormula formula;
            if (hasCondition) formula = ReadConditionOrTell(line->Text);
            // Taken after the condition was read, because a bad one has added its complaint to the
            // list by then. The complaint stands before the test and so is heard although the
            // branch is skipped.
            const std::size_t test = _steps->size();
            if (hasCondition) Add(Kind::SkipUnless).Formula = std::move(formula);
            ReadBody(*line);
            // An else must stand as deep as its if, which is how an inner one finds its own. Any
            // beginning with "<<else" is taken, so "<<elseif $a>>" gets the message about what is
            // expected. After a plain else the chain is over.
            const bool goesOn = hasCondition && Next() && Next()->Depth == first.Depth && Next()->Text.starts_with("<<else");
            if (goesOn) {
                ends.push_back(_steps->size());
                Add(Kind::Skip);
            }
            // Set after the Skip was added, so that a failed test lands on the next branch and not
            // on the Skip that would leave the chain.
            if (hasCondition) (*_steps)[test].Target = _steps->size();
            if (!goesOn) break;
            line = &_lines[_at++];
            Place(*line);
            hasCondition = line->Text != "<<else>>";
        }
        for (const std::size_t end : ends) (*_steps)[end].Target = _steps->size();
    }

    // "<<if $gold > 3>>" and "<<else if ...>>". A branch whose condition says nothing isn't taken.
    DialogueFormula ReadConditionOrTell(std::string_view line) {
        const std::size_t number = _at - 1;
        try {
            std::string_view text = Inside(line);
            // "else if $gold > 3" loses its first word, and both forms then go the same way.
            if (text.starts_with("else ")) text = Trim(text.substr(5));
            if (!text.starts_with("if ")) throw FormatError("\"else\", or \"else if\" and a condition, are expected");
            return ReadFormula(text.substr(3));
        } catch (const std::exception& error) {
            Tell(number, error.what());
            // A false condition keeps the shape of the chain, so a following else is taken.
            return ReadFormula("false");
        }
    }

    // --- what is said ---

    void ReadOptions(std::size_t depth) {
        // Two answers with one line each give: 0 Options, 1 line, 2 Skip to 5, 3 line, 4 Skip to
        // 5. Their Targets are 1 and 3. The answers are gathered outside of the step, because
        // reading the bodies adds steps and may move it.
        const std::size_t group = _steps->size();
        std::vector<DialogueStep::Option> options;
        std::vector<std::size_t> ends;
        int alwaysThere = 0;
        for (bool isFirst = true; Next() && Next()->Depth == depth && Next()->Text.starts_with("->"); isFirst = false) {
            const Line& line = _lines[_at++];
            if (isFirst) Add(Kind::Options);
            DialogueStep::Option option;
            try {
                Place(line);
                option = ReadOption(Trim(line.Text.substr(2)));
            } catch (const std::exception& error) {
                // ReadOption threw before it gave anything back, so this answer has no condition:
                // it is offered each time, with the complaint as its text.
                option.Text = Complaint(_at - 1, error.what());
            }
            // An answer without a body leads straight to its own Skip, and so to what follows the
            // group.
            option.Target = _steps->size();
            ReadBody(line);
            ends.push_back(_steps->size());
            Add(Kind::Skip);
            // Answers with a condition don't count here. One too many is left out of the list, but
            // its body was read, so its slips are reported too. The line's index comes from its
            // address, since the cursor has passed the body.
            if (!option.HasCondition && ++alwaysThere > MostOptions)
                Report(static_cast<std::size_t>(&line - _lines.data()), Format("more than {0} answers are always there", MostOptions));
            else options.push_back(std::move(option));
        }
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
        // Without a closing ">>" the inside is empty and fails here, before end is used below.
        if (!inside.starts_with("if ")) throw FormatError("only <<if a condition>> may follow an answer");
        option.HasCondition = true;
        option.Condition = ReadFormula(inside.substr(3));
        // The condition is cut out and the rest joined, so an id may follow it: "Buy it <<if $gold
        // > 4>> #b1" reads as "Buy it  #b1". It comes after the formula, so that an answer with a
        // bad condition doesn't take up the id.
        option.Text = ReadText(std::string(text.substr(0, condition)) + std::string(text.substr(end + 2)), false);
        return option;
    }

    // "Milena: Well met, {$playerName}.  #mil01". Where nobody speaks, and yet a colon follows the first words, the line begins with ": ".
    DialogueText ReadText(std::string_view line, bool mayHaveSpeaker) {
        DialogueText text;
        // Without an id the line plays all the same; tools/ids gives it one.
        const int number = _lines[_at - 1].Number;
        const auto mark = line.rfind(" #");
        // An id is the last word and has at least one letter after the #. "Take #1 now" has none,
        // because a blank follows later.
        const bool hasId = mark != line.npos && line.find_first_of(" \t", mark + 1) == line.npos && mark + 2 < line.size();
        text.Id = hasId ? std::string(line.substr(mark + 2)) : NewId(number);
        if (hasId) line = Trim(line.substr(0, mark));
        if (const auto colon = line.find(": "); mayHaveSpeaker && colon != line.npos && IsName(line.substr(0, colon))) {
            // Remembered for complaints alone: a line that names nobody has no speaker, even after
            // one that does. With ": " in front the name is empty, which clears this as well.
            _speaker = text.Speaker = Trim(line.substr(0, colon));
            ContentNames::Expect(SpeakerNames, text.Speaker);
            line = Trim(line.substr(colon + 2));
        }
        // Throws before the id is noted below, so a broken line doesn't claim it.
        const std::string words = TakeFormulas(line, text.Values);
        // The first use of an id keeps it. A later one is reported and gets an id made of its
        // place, so that it doesn't write its words over those of the first.
        const auto [place, isNew] = _scripts._places.try_emplace(text.Id, Format("{0}:{1}", _file, number));
        if (!isNew) {
            Report("the text id \"" + text.Id + "\" is used in " + place->second + " too");
            text.Id = NewId(number);
        }
        AddText(text.Id, words);
        return text;
    }
    std::string NewId(int line) const { return Format("{0}:{1}", _file, line); }
    static std::string AddText(std::string id, std::string text) {
        // The words go to the table's "en" entries; the step keeps the id.
        Localization::AddEntry("en", TextTable, id, std::move(text));
        return id;
    }

    // Formulas become {0}, {1}...; names alone, such as {hi} and {/hi}, belong to the text.
    std::string TakeFormulas(std::string_view line, std::vector<DialogueFormula>& values) const {
        std::string result;
        while (!line.empty()) {
            const auto begin = std::min(line.find('{'), line.size());
            result += line.substr(0, begin);
            line.remove_prefix(begin);
            if (line.empty()) break;
            // Of "{{" both characters are copied as they are: with end at 1 the inside is empty,
            // and two characters are removed.
            const auto end = line.starts_with("{{") ? 1 : line.find('}');
            if (end == line.npos) throw FormatError("\"}\" is missing");
            const std::string_view inside = line.substr(1, end - 1), name = inside.starts_with('/') ? inside.substr(1) : inside;
            // The words true and false consist of letters, but are formulas. Digits are name
            // letters as well, so {5} is looked up as a name.
            if (std::all_of(name.begin(), name.end(), IsNameLetter) && name != "true" && name != "false") {
                if (!line.starts_with("{{") && !AskSmartSources(inside))
                    throw FormatError(Format("nothing is called {{{0}}}; a function has brackets, {{{0}()}}, and a variable a $", inside));
                result += line.substr(0, end + 1);
            } else {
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
    std::string _speaker;  // the last one of the node
};

void DialogueScripts::Load(const std::string& file, std::string_view text) { DialogueScriptReader(*this, file, text).ReadAll(); }

void DialogueScripts::LoadAll(const std::string& folder) {
    for (const std::string& path : AssetStore::FilesBelow(folder, ".dialogue")) {
        std::ostringstream text;
        // Read as bytes, so line ends arrive unchanged and Trim deals with them. The text lives
        // until Load returns, as the reader's views require.
        text << std::ifstream(AssetStore::FindFile(path), std::ios::binary).rdbuf();
        Load(path, text.str());
    }
    CheckReferences();
}

static const char* NameOfKind(const DialogueValue& value) {
    return value.Bool() ? "true or false" : value.Number() ? "a number" : "a text";
}

void DialogueScripts::CheckReferences() const {
    // Gathered once, for the suggestions that go with a missing node.
    std::vector<std::string> names;
    for (const auto& [name, node] : _nodes) names.push_back(name);
    for (const auto& [name, node] : _nodes)
        for (const DialogueStep& step : node.Steps) {
            const auto report = [&](const std::string& message) {
                Errors::Report(ContentError(node.File, step.SourceLine, message), "a dialogue script");
            };
            if (step.What == DialogueStep::Kind::Jump && !Find(step.Name))
                report("there is no node \"" + step.Name + "\"" + DidYouMean(step.Name, names));
            // A step that isn't a Set, or sets an undeclared variable, leaves this null. Computed
            // values have no literal and pass unchecked.
            const DialogueValue* const declared = step.What == DialogueStep::Kind::Set ? _initialValues.Find(step.Name) : nullptr;
            const auto& value = step.Formula.Literal();
            // The save would hold both, and talks go on to read the old one.
            if (declared && value && std::string_view(NameOfKind(*declared)) != NameOfKind(*value))
                report(Format("{0} is {1} by its declaration, and can't be {2}", step.Name, NameOfKind(*declared), NameOfKind(*value)));
        }
}

const DialogueNode* DialogueScripts::Find(const std::string& name) const {
    // The pointer stays valid while more files are loaded: an unordered_map doesn't move its
    // elements when it grows.
    const auto found = _nodes.find(name);
    return found != _nodes.end() ? &found->second : nullptr;
}

}
