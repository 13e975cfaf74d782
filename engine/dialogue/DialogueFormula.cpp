/*
 * Turns the text of a formula into nested closures by recursive descent, and supplies the
 * arithmetic and comparisons that those closures perform. The reader's methods call one another
 * from the loosest binding level to the tightest, each eating its share from the front of the
 * text. Unknown functions, broken syntax and unfitting literal arguments show while reading;
 * operands of the wrong kind show only when the formula is computed. Compute then walks the
 * closures, asking the caller's lookup for each variable, and never returns to the text.
 */
#include "engine/dialogue/DialogueFormula.h"

#include "engine/dialogue/DialogueActions.h"
#include "engine/dialogue/DialogueNames.h"
#include "engine/object/Error.h"
#include "engine/text/Culture.h"

#include <cctype>
#include <cmath>

namespace Engine {

namespace {

using Variables = DialogueFormula::Variables;
using Operation = DialogueValue (*)(const DialogueValue&, const DialogueValue&);

// One text is enough to turn the sum into a joining. Since chains group from the left, 1 + 2 + "
// gold" still adds 1 and 2 before the text comes in.
DialogueValue Add(const DialogueValue& a, const DialogueValue& b) {
    if (a.Text() || b.Text()) return a.ToText() + b.ToText();
    return a.AsNumber() + b.AsNumber();
}
DialogueValue Subtract(const DialogueValue& a, const DialogueValue& b) { return a.AsNumber() - b.AsNumber(); }
DialogueValue Multiply(const DialogueValue& a, const DialogueValue& b) { return a.AsNumber() * b.AsNumber(); }
double Divisor(const DialogueValue& value) {
    if (value.AsNumber() == 0) throw InvalidOperationError("division by zero");
    return value.AsNumber();
}
DialogueValue Divide(const DialogueValue& a, const DialogueValue& b) { return a.AsNumber() / Divisor(b); }
// The sign follows the left operand, and fractions are allowed: -7 % 3 gives -1, and 5.5 % 2 gives
// 1.5.
DialogueValue Remainder(const DialogueValue& a, const DialogueValue& b) { return std::fmod(a.AsNumber(), Divisor(b)); }

bool AreEqual(const DialogueValue& a, const DialogueValue& b) {
    if (a.Text() || b.Text()) return a.ToText() == b.ToText();
    if (a.Bool() || b.Bool()) return a.AsBool() == b.AsBool();
    // As stored: 0.1 in a variable equals 0.1 in a script.
    return a.AsFloat() == b.AsFloat();
}
DialogueValue Equal(const DialogueValue& a, const DialogueValue& b) { return AreEqual(a, b); }
DialogueValue Unequal(const DialogueValue& a, const DialogueValue& b) { return !AreEqual(a, b); }
// Ordering uses floats as equality does, so that both agree at the edge. Compared as doubles, a
// stored 0.1f would be slightly more than 0.1, and $x <= 0.1 would fail.
DialogueValue Less(const DialogueValue& a, const DialogueValue& b) { return a.AsFloat() < b.AsFloat(); }
DialogueValue Greater(const DialogueValue& a, const DialogueValue& b) { return a.AsFloat() > b.AsFloat(); }
DialogueValue LessOrEqual(const DialogueValue& a, const DialogueValue& b) { return a.AsFloat() <= b.AsFloat(); }
DialogueValue GreaterOrEqual(const DialogueValue& a, const DialogueValue& b) { return a.AsFloat() >= b.AsFloat(); }

// Longer signs first, so that "<=" isn't read as "<".
struct Sign {
    std::string_view Text;
    Operation Do;
};
constexpr Sign comparisons[] = {{"==", Equal}, {"!=", Unequal}, {"<=", LessOrEqual}, {">=", GreaterOrEqual}, {"<", Less}, {">", Greater}};
// Signs in one table bind equally and group from the left: 10 - 4 + 3 is 9.
constexpr Sign sums[] = {{"+", Add}, {"-", Subtract}};
constexpr Sign products[] = {{"*", Multiply}, {"/", Divide}, {"%", Remainder}};

// The cast is needed because std::isalnum has no defined result for negative values, which bytes
// beyond ASCII have where char is signed.
bool IsNameLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

}

// Each method reads one level of the order in which signs bind, the loosest first.
class DialogueFormulaReader {
public:
    DialogueFormulaReader(std::string_view text, const DialogueActions& actions) : _rest(text), _actions(actions) {}

    DialogueFormula ReadAll() {
        DialogueFormula formula = ReadOr();
        SkipBlanks();
        if (!_rest.empty()) throw FormatError("\"" + std::string(_rest) + "\" is too much");
        return formula;
    }

private:
    DialogueFormula ReadOr() {
        DialogueFormula left = ReadAnd();
        // The right side is computed only when the left is false, so a function called there may
        // not run at all. ReadAnd does the same when its left side is false.
        while (TakeWord("or"))
            left = Make([a = std::move(left), b = ReadAnd()](
                            const Variables& v) -> DialogueValue { return a.Compute(v).AsBool() || b.Compute(v).AsBool(); });
        return left;
    }
    DialogueFormula ReadAnd() {
        DialogueFormula left = ReadNot();
        while (TakeWord("and"))
            left = Make([a = std::move(left), b = ReadNot()](
                            const Variables& v) -> DialogueValue { return a.Compute(v).AsBool() && b.Compute(v).AsBool(); });
        return left;
    }
    // Sits above the comparisons, so not $a == $b negates the whole comparison.
    DialogueFormula ReadNot() {
        if (!TakeWord("not")) return ReadComparison();
        return Make([a = ReadNot()](const Variables& v) -> DialogueValue { return !a.Compute(v).AsBool(); });
    }
    DialogueFormula ReadComparison() { return ReadChain(comparisons, &DialogueFormulaReader::ReadSum); }
    DialogueFormula ReadSum() { return ReadChain(sums, &DialogueFormulaReader::ReadProduct); }
    DialogueFormula ReadProduct() { return ReadChain(products, &DialogueFormulaReader::ReadValue); }

    // Operands come from the next tighter level. For 2 + 3 * 4, ReadSum gets 2 from ReadProduct,
    // takes the "+", and the next ReadProduct reads all of 3 * 4, which gives 14.
    DialogueFormula ReadChain(std::span<const Sign> signs, DialogueFormula (DialogueFormulaReader::*readNext)()) {
        DialogueFormula left = (this->*readNext)();
        while (const Sign* sign = TakeOneOf(signs))
            left = Make([a = std::move(left), b = (this->*readNext)(), act = sign->Do](const Variables& v) {
                // Computed in a statement of its own, because C++ doesn't fix the order in which a
                // call's arguments are evaluated, and functions in a formula may have effects.
                const DialogueValue first = a.Compute(v);
                return act(first, b.Compute(v));
            });
        return left;
    }

    DialogueFormula ReadValue() {
        SkipBlanks();
        if (Take("(")) {
            DialogueFormula inside = ReadOr();
            Expect(")");
            return inside;
        }
        // A negated literal stays a literal, so that ReadCall can still check an argument such as
        // -5 while reading.
        if (Take("-")) {
            const DialogueFormula value = ReadValue();
            if (value.Literal()) return MakeLiteral(-value.Literal()->AsNumber());
            return Make([value](const Variables& v) -> DialogueValue { return -value.Compute(v).AsNumber(); });
        }
        // There is no escape sign: the next quote ends the text.
        if (Take("\"")) {
            const auto end = _rest.find('"');
            if (end == _rest.npos) throw FormatError("a text lacks its closing \"");
            std::string text(_rest.substr(0, end));
            _rest.remove_prefix(end + 1);
            return MakeLiteral(std::move(text));
        }
        if (Take("$")) {
            const std::string name = "$" + ReadName();
            ContentNames::Expect(VariableNames, name);
            return Make([name](const Variables& v) { return v(name); });
        }
        if (!_rest.empty() && (std::isdigit(static_cast<unsigned char>(_rest[0])) || _rest[0] == '.')) return ReadNumber();
        const std::string name = ReadName();
        if (name == "true" || name == "false") return MakeLiteral(name == "true");
        return ReadCall(name);
    }

    DialogueFormula ReadNumber() {
        // Takes the whole run of digits and points, so 1.2.3 is judged as one number and not
        // split. The minimum covers a number that ends the formula, where the search gives npos.
        const auto end = std::min(_rest.find_first_not_of("0123456789."), _rest.size());
        const auto number = ParseNumber(_rest.substr(0, end));
        if (!number) throw FormatError("\"" + std::string(_rest.substr(0, end)) + "\" is no number");
        _rest.remove_prefix(end);
        return MakeLiteral(*number);
    }

    DialogueFormula ReadCall(const std::string& name) {
        const DialogueActions::Function& function = _actions.GetFunction(name);
        std::vector<DialogueFormula> arguments;
        // Runs parallel to the arguments, with an empty entry for what isn't known yet: f(2, $x)
        // gives 2 and none.
        std::vector<std::optional<DialogueValue>> literals;
        Expect("(");
        while (!Take(")")) {
            if (!arguments.empty()) Expect(",");
            arguments.push_back(ReadOr());
            literals.push_back(arguments.back().Literal());
        }
        function.Check(name, literals);
        // Holds a reference into the map of the actions, not a copy of the function. The map keeps
        // its entries in place when others are added.
        return Make([&function, arguments](const Variables& v) {
            std::vector<DialogueValue> values;
            for (const DialogueFormula& argument : arguments) values.push_back(argument.Compute(v));
            return function.Call(function.WithDefaults(std::move(values)));
        });
    }

    static DialogueFormula Make(std::function<DialogueValue(const Variables&)> compute) {
        DialogueFormula formula;
        formula._compute = std::move(compute);
        return formula;
    }
    // The value is kept twice: in the closure for Compute, and in _literal for checks that can't
    // compute.
    static DialogueFormula MakeLiteral(DialogueValue value) {
        DialogueFormula formula = Make([value](const Variables&) { return value; });
        formula._literal = std::move(value);
        return formula;
    }

    // Only spaces and tabs count as blanks. When nothing else is left, npos is cut down to the
    // length and the rest becomes empty.
    void SkipBlanks() { _rest.remove_prefix(std::min(_rest.find_first_not_of(" \t"), _rest.size())); }
    bool Take(std::string_view sign) {
        SkipBlanks();
        if (!_rest.starts_with(sign)) return false;
        _rest.remove_prefix(sign.size());
        return true;
    }
    // The letter after the word must not continue a name, or "or" would be taken from the front of
    // "orders".
    bool TakeWord(std::string_view word) {
        SkipBlanks();
        if (!_rest.starts_with(word) || (_rest.size() > word.size() && IsNameLetter(_rest[word.size()]))) return false;
        _rest.remove_prefix(word.size());
        return true;
    }
    const Sign* TakeOneOf(std::span<const Sign> signs) {
        for (const Sign& sign : signs)
            if (Take(sign.Text)) return &sign;
        return nullptr;
    }
    void Expect(std::string_view sign) {
        if (!Take(sign)) throw FormatError("\"" + std::string(sign) + "\" is missing before \"" + std::string(_rest) + "\"");
    }
    // Doesn't skip blanks, so "$ gold" is refused.
    std::string ReadName() {
        std::size_t end = 0;
        while (end < _rest.size() && IsNameLetter(_rest[end])) ++end;
        if (end == 0) throw FormatError(_rest.empty() ? "the formula ends too early" : "\"" + std::string(_rest) + "\" is no value");
        std::string name(_rest.substr(0, end));
        _rest.remove_prefix(end);
        return name;
    }

    std::string_view _rest;
    const DialogueActions& _actions;
};

DialogueFormula::DialogueFormula(std::string_view text, const DialogueActions& actions) {
    *this = DialogueFormulaReader(text, actions).ReadAll();
}

}
