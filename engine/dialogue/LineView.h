#pragma once
#include "engine/dialogue/DialogueView.h"
#include "engine/routine/Tween.h"

namespace Engine {

class CanvasGroup;
class UiText;

// Shows who speaks and what he says, letter by letter. The player's first wish to go on completes the line, the next one ends it.
class LineView : public DialogueView {
public:
    void RunLine(const DialogueLine& line, Done done) override;
    void InterruptLine(const DialogueLine& line, Done done) override;
    void DismissLine(Done done) override;
    void DialogueComplete() override;
    void UserRequestedAdvance() override;

    // What is shown, or was last.
    const DialogueLine& CurrentLine() const { return _currentLine; }
    bool IsVisible() const;
    // The line is all there, and he may go on.
    bool IsWaitingForPlayer() const { return _done && !IsTyping(); }
    bool UsesFadeEffect() const { return _useFadeEffect; }
    void SetUsesFadeEffect(bool uses) { _useFadeEffect = uses; }
    bool UsesTypewriterEffect() const { return _useTypewriterEffect; }
    void SetUsesTypewriterEffect(bool uses) { _useTypewriterEffect = uses; }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Fade(float alpha, Done done = {});
    bool IsTyping() const;
    void ShowWhole();
    Routine LeaveSoon();

    Ref<CanvasGroup> _canvasGroup;
    Ref<UiText> _speakerText, _lineText;
    Ref<Object> _speakerFrame;  // is there while somebody speaks
    Ref<Object> _continueSign;  // is there while the line waits for the player
    bool _useFadeEffect = true, _useTypewriterEffect = true;
    float _fadeTime = 0.15f;
    float _lettersPerSecond = 60;

    DialogueLine _currentLine;
    Done _done;
    Tween _fade;
    float _shownLetters = 0;
    RoutineHandle _leaving;
    bool _isInTalk = false;

    REFLECTED
};

}
