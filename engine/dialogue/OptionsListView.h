#pragma once
#include "engine/dialogue/DialogueView.h"
#include "engine/routine/Tween.h"

namespace Engine {

class CanvasGroup;
class UiText;

// Shows the answers that the player may give, and the line that they answer. Its children with an OptionView are the places for them:
// the available ones fill them in order.
class OptionsListView : public DialogueView {
public:
    // The line was said; the answers that may follow show it again.
    void RunLine(const DialogueLine& line, Done done) override;
    bool RunOptions(const std::vector<DialogueOption>& options, Callback<void(int)> choose) override;
    void DialogueComplete() override;

    void SetLastSeenLine(DialogueLine line) { _lastSeenLine = std::move(line); }
    bool IsVisible() const;
    float FadeTime() const { return _fadeTime; }
    void SetFadeTime(float seconds) { _fadeTime = seconds; }

protected:
    void OnCreated() override;

private:
    void Fade(float alpha);
    void Choose(int index);

    Ref<CanvasGroup> _canvasGroup;
    Ref<UiText> _lastSpeakerText, _lastLineText;
    Ref<Object> _lastLineFrame, _lastSpeakerFrame;  // are there while there is something to show in them
    float _fadeTime = 0.15f;

    DialogueLine _lastSeenLine;
    Callback<void(int)> _choose;
    Tween _fade;

    REFLECTED
};

}
