/*
 * Edits one line of UTF-8 text around a caret kept as a byte offset, and shows it through a text,
 * a placeholder and a caret mark. File-wide variables hold the one field that has the keyboard, so
 * starting in one field stops another. Type and Press change the content or the caret and then
 * call Show, which renews the visible text and places the caret. New text passes through Insert,
 * which filters it character by character.
 */
#include "engine/ui/TextField.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"

#include <SDL.h>

REFLECT_ENUM(Engine::CharacterValidation, None, Alphanumeric, EmailAddress)
REFLECT(Engine::TextField, Engine::Selectable)
    FIELD(Changed)
    FIELD(EditEnded)
    FIELD(Submitted)
    FIELD(_content)
    FIELD(_validation)
    FIELD(_characterLimit)
    FIELD(_isPassword)
    FIELD(_text)
    FIELD(_placeholder)
    FIELD(_caretMark)
    OPERATION(StartTyping)
    OPERATION(StopTyping)
END

namespace Engine {

namespace {

Ref<TextField> typing, lastTyped;
int lastTypedFrame = -1;

// In UTF-8 the bytes after a character's first one have the form 10xxxxxx: "é" is C3 A9, and A9 &
// C0 is 80.
bool IsContinuation(char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; }

std::size_t NextCharacter(std::string_view text, std::size_t at) {
    // Leaves the first byte, then skips the rest of that character: from 0 in "é" it goes to 2. At
    // the end of the text it stays put.
    if (at < text.size()) ++at;
    while (at < text.size() && IsContinuation(text[at])) ++at;
    return at;
}

std::size_t PreviousCharacter(std::string_view text, std::size_t at) {
    if (at > 0) --at;
    while (at > 0 && IsContinuation(text[at])) --at;
    return at;
}

// Measures a text in the style of another one.
class Ruler final : public Label {
public:
    static float WidthOf(std::string_view text, const TextStyle& style) {
        Ruler ruler;
        ruler.SetStyle(style);
        ruler.SetText(std::string(text));
        return ruler.PreferredSize().X;
    }

protected:
    // An unlimited box keeps the measured width from being bound by a rectangle.
    Vector2 BoxSize() const override { return {Unlimited, Unlimited}; }
};

int Utf16Length(std::string_view text) {
    // A first byte of F0 or more starts a four-byte character, which takes two units in UTF-16: a
    // letter and an emoji count as 3.
    int length = 0;
    for (const char c : text)
        if (!IsContinuation(c)) length += static_cast<unsigned char>(c) >= 0xF0 ? 2 : 1;
    return length;
}

}

// --- text ---

void TextField::SetText(std::string_view text) {
    const std::string before = _content;
    SetTextWithoutEvent(text);
    if (_content != before) Changed.Invoke(_content);
}

void TextField::SetTextWithoutEvent(std::string_view text) {
    _content.clear();
    // Must go back to 0 before Insert, which writes at the caret; an offset beyond the emptied
    // string would throw.
    _caret = 0;
    Insert(text);
    _contentBefore = _content;  // no typing of his that Cancel would take back
    Show();
}

bool TextField::Accepts(std::string_view character) const {
    const auto c = static_cast<unsigned char>(character[0]);
    // Control characters, line breaks and tabs among them, are refused under every validation.
    if (c < 0x20 || c == 0x7F) return false;
    switch (_validation) {
        case CharacterValidation::None: return true;
        case CharacterValidation::Alphanumeric: return character.size() == 1 && std::isalnum(c);
        case CharacterValidation::EmailAddress:
            if (character.size() > 1) return false;
            // Looks at what has been inserted so far, so "a@b@c" put into an empty field becomes
            // "a@bc".
            if (c == '@') return _content.find('@') == std::string::npos;
            return std::isalnum(c) || std::string_view(".!#$%&'*+-/=?^_`{|}~").find(character) != std::string_view::npos;
    }
    return false;
}

void TextField::Insert(std::string_view text) {
    for (std::size_t at = 0, next; at < text.size(); at = next) {
        next = NextCharacter(text, at);
        const std::string_view character = text.substr(at, next - at);
        if (!Accepts(character)) continue;
        // Stops rather than skips, so nothing after the first character that doesn't fit gets in.
        // With a limit of 3, "ab" and an emoji would make 4, and a letter after the emoji is
        // dropped as well.
        if (_characterLimit > 0 && Utf16Length(_content) + Utf16Length(character) > _characterLimit) return;
        _content.insert(_caret, character);
        _caret += character.size();
    }
}

void TextField::Erase(std::size_t from, std::size_t to) {
    // Needs from <= to, as the difference is unsigned. Backspace at the start passes 0 and 0 and
    // erases nothing.
    _content.erase(from, to - from);
    _caret = from;
}

// --- typing ---

Ref<TextField> TextField::Typing() { return typing; }
// A field being typed in now comes first; the last one counts only if it stopped in this very
// frame.
Ref<TextField> TextField::TypedInThisFrame() { return typing || lastTypedFrame != Time::FrameNumber() ? typing : lastTyped; }
bool TextField::IsTyping() const { return typing == this; }

void TextField::StartTyping() {
    if (!CanBeUsed() || IsTyping()) return;
    // Moving the selection deselects the previous field, which ends its typing and raises its
    // EditEnded before this one begins. The next line covers a field that was typing without being
    // selected.
    Select();
    if (typing) typing->StopTyping();
    typing = this;
    _contentBefore = _content;
    _caret = _content.size();
    SDL_StartTextInput();
    Show();
}

void TextField::StopTyping() {
    if (!IsTyping()) return;
    // Cleared before the event, so a listener finds the field no longer typing and a nested
    // StopTyping returns at once.
    lastTyped = std::exchange(typing, nullptr);
    lastTypedFrame = Time::FrameNumber();
    SDL_StopTextInput();
    Show();
    EditEnded.Invoke(_content);
}

void TextField::Type(std::string_view text) {
    if (!IsTyping()) return;
    const std::string before = _content;
    Insert(text);
    Show();
    if (_content != before) Changed.Invoke(_content);
}

void TextField::Press(TypingKey key) {
    if (!IsTyping()) return;
    const std::string before = _content;
    switch (key) {
        case TypingKey::Backspace: Erase(PreviousCharacter(_content, _caret), _caret); break;
        case TypingKey::Delete: Erase(_caret, NextCharacter(_content, _caret)); break;
        case TypingKey::Left: _caret = PreviousCharacter(_content, _caret); break;
        case TypingKey::Right: _caret = NextCharacter(_content, _caret); break;
        case TypingKey::Home: _caret = 0; break;
        case TypingKey::End: _caret = _content.size(); break;
        // Leaves at once, since StopTyping has already called Show and the content is unchanged.
        // EditEnded comes before Submitted.
        case TypingKey::Submit: StopTyping(); return Submitted.Invoke(_content);
        // The old text is put back first, so EditEnded carries it; SetText raises Changed if that
        // alters the content.
        case TypingKey::Cancel: SetText(_contentBefore); return StopTyping();
    }
    Show();
    if (_content != before) Changed.Invoke(_content);
}

void TextField::OnPointerClick(const PointerEvent&) {
    StartTyping();
    if (IsTyping()) SDL_StartTextInput();  // he may have put the phone's keyboard away
}

void TextField::OnDeselected() {
    Selectable::OnDeselected();
    StopTyping();
}

void TextField::OnBuilt() {
    Selectable::OnBuilt();
    if (_text) {
        // What the player types is no markup, and stands on one line.
        TextStyle style = _text->Style();
        style.HasTags = style.Wraps = style.IsAutoSized = false;
        _text->SetStyle(style);
        // ShowCaret scrolls the line from this place, so it is read once, before any scrolling.
        if (const auto line = _text->Owner().Get<RectTransform>()) _restingPlace = line->AnchoredPosition().X;
    }
    Show();
}

void TextField::OnDisabled() {
    // Can't be left to OnDeselected, which is told only to active objects and enabled components.
    StopTyping();
    Selectable::OnDisabled();
}

void TextField::Show() {
    if (_placeholder) _placeholder->Owner().SetActive(_content.empty());
    // Restarts the blinking, whose first half second shows the mark.
    _lastKeyTime = Time::UnscaledNow();
    if (!_text) return;
    _text->SetText(Shown(_content));
    ShowCaret();
}

std::string TextField::Shown(std::string_view text) const {
    if (!_isPassword) return std::string(text);
    std::string dots;
    // One dot for each character, not for each byte.
    for (const char c : text)
        if (!IsContinuation(c)) dots += "•";
    return dots;
}

void TextField::ShowCaret() {
    if (!_caretMark || !_text || !_text->IsBuilt()) return;
    _text->LayOutNow();  // now it asks for a font that it lacks, and changes when that comes
    RectTransform& line = _text->Rectangle();
    // Measures the text as it is shown, so in a password the caret follows the dots. Without
    // typing it goes to 0, which also scrolls the line back to its start.
    const float place = IsTyping() ? Ruler::WidthOf(Shown(std::string_view(_content).substr(0, _caret)), _text->Style()) : 0;
    _caretMark->SetAnchoredPosition({place, _caretMark->AnchoredPosition().Y});
    line.SetAnchoredPosition({_restingPlace - std::max(place - line.Width(), 0.0f), line.AnchoredPosition().Y});
}

void TextField::OnFrame() {
    if (!_caretMark) return;
    // It blinks, but not while keys are struck.
    const double rest = Time::UnscaledNow() - _lastKeyTime;
    _caretMark->Owner().SetActive(IsTyping() && std::fmod(rest, 1.0) < 0.5);
    if (!IsTyping()) return;
    if (_text && _text->HasChanged()) {
        _text->SetHasChanged(false);
        ShowCaret();
    }
    Screen::SetTypingPlace(_caretMark->WorldBounds());
}

}
