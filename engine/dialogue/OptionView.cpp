/*
 * Fills one answer's button with its text and passes a click on to whoever showed it. Show stores
 * the callback and the index that Choose hands back, so it has to come before the first click.
 */
#include "engine/dialogue/OptionView.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"

REFLECT(Engine::OptionView, Engine::Component)
    FIELD(_text)
END

namespace Engine {

void OptionView::OnCreated() {
    Component::OnCreated();
    if (const auto button = Get<Button>()) button->Clicked.Add(Bind<&OptionView::Choose>(this));
}

void OptionView::Show(const DialogueOption& option, Callback<void(int)> choose) {
    _textId = option.Line.TextId;
    // The answer's own Index, not its place among the buttons: the two differ once an unavailable
    // answer is skipped.
    _index = option.Index;
    _choose = std::move(choose);
    _text->SetText(option.Line.Text());
    Owner().SetActive(true);
    if (const auto button = Get<Button>()) button->AwaitReader();
}

bool OptionView::IsInteractable() const {
    const auto button = Get<Selectable>();
    return button && button->IsInteractable();
}

void OptionView::Choose() { _choose(_index); }

}
