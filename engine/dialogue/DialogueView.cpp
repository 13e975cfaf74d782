#include "engine/dialogue/DialogueView.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::DialogueView, Engine::Component)
    OPERATION(UserRequestedAdvance)
END

namespace Engine {

void DialogueView::RunLine(const DialogueLine&, Done done) { done(); }
void DialogueView::InterruptLine(const DialogueLine&, Done done) { done(); }
void DialogueView::DismissLine(Done done) { done(); }
bool DialogueView::RunOptions(const std::vector<DialogueOption>&, Callback<void(int)>) { return false; }

}
