#include "engine/dialogue/DialogueView.h"

#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"

REFLECT(Engine::DialogueView, Engine::Component)
    FIELD(_names)
    OPERATION(UserRequestedAdvance)
END

namespace Engine {

void DialogueView::RunLine(const DialogueLine&, Done done) { done(); }
void DialogueView::InterruptLine(const DialogueLine&, Done done) { done(); }
void DialogueView::DismissLine(Done done) { done(); }
std::string DialogueView::SpeakerName(const DialogueLine& line) const {
    const auto slash = _names.find('/');
    if (line.Speaker.empty() || slash == std::string::npos) return line.Speaker;
    return Localization::TryGet(_names.substr(0, slash), _names.substr(slash + 1) + line.Speaker).value_or(line.Speaker);
}

bool DialogueView::RunOptions(const std::vector<DialogueOption>&, Callback<void(int)>) { return false; }

}
