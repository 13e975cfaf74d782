#pragma once
#include "engine/dialogue/DialogueValue.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

class DialogueActions;

// A formula of a dialogue script, ready to be computed: `$gold >= 2 * price() and not $isAngry`.
class DialogueFormula {
public:
    // Gives a variable's value by its name, "$gold".
    using Variables = std::function<DialogueValue(const std::string& name)>;

    DialogueFormula() = default;
    // Raises FormatError for a formula that can never be computed. The functions must live as long as the formula.
    DialogueFormula(std::string_view text, const DialogueActions& actions);

    // Raises FormatError or InvalidOperationError for values that don't go together, and whatever a function raises.
    DialogueValue Compute(const Variables& variables) const { return _compute(variables); }
    // The value of a formula that is nothing but one.
    const std::optional<DialogueValue>& Literal() const { return _literal; }

private:
    friend class DialogueFormulaReader;
    std::function<DialogueValue(const Variables&)> _compute;
    std::optional<DialogueValue> _literal;
};

}
