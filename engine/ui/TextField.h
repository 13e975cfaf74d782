#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <string_view>

namespace Engine {

class RectTransform;
class UiText;

enum class CharacterValidation { None, Alphanumeric, EmailAddress };

// Keys that edit a text rather than add to it.
enum class TypingKey { Backspace, Delete, Left, Right, Home, End, Submit, Cancel };

// A line of text that the player types. A tap starts typing and opens the screen keyboard; submitting, cancelling, deselecting
// and deactivating end it.
class TextField : public Selectable, public PointerClickHandler {
public:
    DesignerEvent<std::string> Changed;
    // With the final text, however typing ended; cancelling brings the old text back first.
    DesignerEvent<std::string> EditEnded;
    // After it, when the player pressed Enter or the screen keyboard's own button.
    DesignerEvent<std::string> Submitted;

    const std::string& Text() const { return _content; }
    void SetText(std::string_view text);
    void SetTextWithoutEvent(std::string_view text);

    CharacterValidation Validation() const { return _validation; }
    void SetValidation(CharacterValidation validation) { _validation = validation; }
    // In UTF-16 units, as all lengths of names and passwords; 0 is no limit.
    void SetCharacterLimit(int limit) { _characterLimit = limit; }
    // Shows dots in place of the letters.
    bool IsPassword() const { return _isPassword; }
    Ref<UiText> Placeholder() const { return _placeholder; }

    // Has the keyboard.
    bool IsTyping() const;
    void StartTyping();
    void StopTyping();
    // The field that is typed in; none when there is none.
    static Ref<TextField> Typing();
    // The same, also in the frame that ends it: the key that did so was for the field.
    static Ref<TextField> TypedInThisFrame();

    // From the keyboard or the screen keyboard.
    void Type(std::string_view text);
    void Press(TypingKey key);
    std::size_t Caret() const { return _caret; }  // in bytes of the text

    void OnPointerClick(const PointerEvent& event) override;
    void OnDeselected() override;

protected:
    void OnBuilt() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    bool Accepts(std::string_view character) const;
    void Insert(std::string_view text);
    void Erase(std::size_t from, std::size_t to);
    void Show();
    std::string Shown(std::string_view text) const;
    // Keeps the place where letters go in sight.
    void ShowCaret();

    std::string _content;
    CharacterValidation _validation = CharacterValidation::None;
    int _characterLimit = 0;
    bool _isPassword = false;
    Ref<UiText> _text, _placeholder;
    Ref<RectTransform> _caretMark;  // a child of the text, at its left edge

    std::string _contentBefore;
    float _restingPlace = 0;  // of the text
    double _lastKeyTime = 0;
    std::size_t _caret = 0;

    REFLECTED
};

}
