/*
 * Offers the available answers in the child OptionViews and reports the chosen one. RunLine only
 * remembers the line and is done at once; RunOptions shows that line again, fills the places and
 * fades in, and a click comes back through Choose. A filled _choose means that an answer is still
 * awaited.
 */
#include "engine/dialogue/OptionsListView.h"

#include "engine/dialogue/OptionView.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"

REFLECT(Engine::OptionsListView, Engine::DialogueView)
    FIELD(_canvasGroup)
    FIELD(_lastSpeakerText)
    FIELD(_lastLineText)
    FIELD(_lastLineFrame)
    FIELD(_lastSpeakerFrame)
    FIELD(_fadeTime)
END

namespace Engine {

void OptionsListView::OnCreated() {
    DialogueView::OnCreated();
    if (!_canvasGroup) return;
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksHits(false);
    _canvasGroup->SetInteractable(false);
}

bool OptionsListView::IsVisible() const { return _canvasGroup && _canvasGroup->Alpha() > 0; }

// Answers that can't be seen can't be given either.
void OptionsListView::Fade(float alpha) {
    _fade.Kill();
    if (!_canvasGroup) return;
    // Both switch at once and not at the end of the fade, so a list that is still fading out takes
    // no more clicks.
    _canvasGroup->SetBlocksHits(alpha > 0);
    _canvasGroup->SetInteractable(alpha > 0);
    if (_fadeTime > 0) _fade = FadeTo(*_canvasGroup, alpha, _fadeTime);
    else _canvasGroup->SetAlpha(alpha);
}

void OptionsListView::RunLine(const DialogueLine& line, Done done) {
    _lastSeenLine = line;
    done();
}

bool OptionsListView::RunOptions(const std::vector<DialogueOption>& options, Callback<void(int)> choose) {
    _choose = std::move(choose);
    const bool hasLine = !_lastSeenLine.TextId.empty();
    if (_lastLineFrame) _lastLineFrame->SetActive(hasLine);
    if (_lastLineText) _lastLineText->SetText(hasLine ? _lastSeenLine.Text() : "");
    if (_lastSpeakerText) _lastSpeakerText->SetText(SpeakerName(_lastSeenLine));
    if (_lastSpeakerFrame) _lastSpeakerFrame->SetActive(!_lastSeenLine.Speaker.empty());

    auto option = options.begin();
    for (const auto& child : Owner().Children()) {
        const auto place = child->Get<OptionView>();
        if (!place) continue;
        // The search goes on where the last place stopped. Of A, B (not available) and C, the
        // first place gets A, the second C, and a third is switched off.
        option = std::find_if(option, options.end(), [](const DialogueOption& answer) { return answer.IsAvailable; });
        if (option == options.end()) child->SetActive(false);
        else place->Show(*option++, {this, [this](int index) { Choose(index); }});
    }
    // An available answer without a place is an error, found before the list fades in.
    if (std::any_of(option, options.end(), [](const DialogueOption& answer) { return answer.IsAvailable; }))
        throw OutOfRangeError("options", static_cast<long long>(options.size()));
    Fade(1);
    return true;
}

void OptionsListView::Choose(int index) {
    if (!_choose) return;
    // Emptied before the call: a second click finds nothing, and the callback may start new
    // options whose _choose stays.
    const auto choose = std::exchange(_choose, {});
    Fade(0);
    choose(index);
}

void OptionsListView::DialogueComplete() {
    _choose = {};
    if (IsVisible()) Fade(0);
}

}
