/*
 * Gives views their defaults: one that overrides nothing calls done at once, so the talk doesn't
 * wait for it, and declines answers.
 */
#include "engine/dialogue/DialogueView.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::DialogueView, Engine::Component)
    FIELD(_names)
    OPERATION(UserRequestedAdvance)
END

namespace Engine {

void DialogueView::RunLine(const DialogueLine&, Done done) { done(); }
void DialogueView::InterruptLine(const DialogueLine&, Done done) { done(); }
void DialogueView::DismissLine(Done done) { done(); }
bool DialogueView::RunOptions(const std::vector<DialogueOption>&, Callback<void(int)>) { return false; }

std::string DialogueView::SpeakerName(const DialogueLine& line) const {
    if (line.Speaker.empty() || _names.IsEmpty()) return line.Speaker;
    // With "Game/Names/" as the beginning, "Milena" is looked up as "Game/Names/Milena".
    return Localization::TryGet(_names.Table(), _names.Key() + line.Speaker).value_or(line.Speaker);
}

}
