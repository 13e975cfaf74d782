/*
 * Shows one line at a time in a box that fades in and out. RunLine keeps done and sets the text,
 * OnFrame types it out, and UserRequestedAdvance first completes the typing and then calls done.
 * DismissLine leaves the box up for a moment, so that a next line can take it over.
 */
#include "engine/dialogue/LineView.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"

REFLECT(Engine::LineView, Engine::DialogueView)
    FIELD(_canvasGroup)
    FIELD(_speakerText)
    FIELD(_lineText)
    FIELD(_speakerFrame)
    FIELD(_continueSign)
    FIELD(_useFadeEffect)
    FIELD(_useTypewriterEffect)
    FIELD(_fadeTime)
    FIELD(_lettersPerSecond)
END

namespace Engine {

void LineView::OnCreated() {
    DialogueView::OnCreated();
    if (!_canvasGroup) return;
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksHits(false);
}

bool LineView::IsVisible() const { return _canvasGroup && _canvasGroup->Alpha() > 0; }

// An invisible line takes no taps.
void LineView::Fade(float alpha, Done done) {
    // The fade before this one must end first, or both would change the alpha.
    _fade.Kill();
    if (!_canvasGroup) return done();
    _canvasGroup->SetBlocksHits(alpha > 0);
    if (_useFadeEffect && _canvasGroup->Alpha() != alpha && Owner().IsActiveInHierarchy())
        _fade = FadeTo(*_canvasGroup, alpha, _fadeTime).OnComplete(std::move(done));
    else {
        _canvasGroup->SetAlpha(alpha);
        done();
    }
}

void LineView::RunLine(const DialogueLine& line, Done done) {
    _currentLine = line;
    _done = std::move(done);
    if (_speakerText) _speakerText->SetText(SpeakerName(line));
    if (_speakerFrame) _speakerFrame->SetActive(!line.Speaker.empty());
    if (_continueSign) _continueSign->SetActive(false);
    _lineText->SetText(line.Text());
    _shownLetters = 0;
    if (_useTypewriterEffect) _lineText->SetShownLetters(0);
    else ShowWhole();
    // The line before may have asked the box to leave; that fade would hide this one.
    _leaving.Stop();
    // Only the first line of a talk comes slowly.
    if (_isInTalk && _canvasGroup) _canvasGroup->SetAlpha(1);
    _isInTalk = true;
    Fade(1);
}

bool LineView::IsTyping() const { return _done && _lineText->ShownLetters() < _lineText->LetterCount(); }

void LineView::ShowWhole() {
    _lineText->SetShownLetters(Label::AllLetters);
    if (_continueSign) _continueSign->SetActive(true);
}

void LineView::OnFrame() {
    if (!_done || _lineText->ShownLetters() == Label::AllLetters) return;
    // Kept as a fraction: at 40 letters per second and frames of 0.02 seconds it grows by 0.8, and
    // 0, 1, then 2 letters show.
    _shownLetters += Time::Delta() * _lettersPerSecond;
    _lineText->SetShownLetters(static_cast<int>(_shownLetters));
    if (!IsTyping()) ShowWhole();
}

void LineView::UserRequestedAdvance() {
    if (IsTyping()) return ShowWhole();
    // Emptied before the call, which may run the next line at once and set _done anew.
    std::exchange(_done, {})();
}

void LineView::InterruptLine(const DialogueLine&, Done done) {
    _done = {};
    Fade(0, std::move(done));
}

// The box stays for what comes next. It leaves when that is no line.
void LineView::DismissLine(Done done) {
    _done = {};
    if (_continueSign) _continueSign->SetActive(false);
    // Started before done is called, since that may lead straight to RunLine, which must find the
    // routine to stop it.
    _leaving = StartRoutine(LeaveSoon());
    done();
}

Routine LineView::LeaveSoon() {
    co_await RealSeconds(0.2);
    Fade(0);
}

void LineView::DialogueComplete() {
    _done = {};
    // The first line of the next talk fades in again.
    _isInTalk = false;
    _leaving.Stop();
    if (IsVisible()) Fade(0);
}

}
