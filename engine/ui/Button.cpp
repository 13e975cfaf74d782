#include "engine/ui/Button.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Engine::Button, Engine::Selectable)
    FIELD(Clicked)
    OPERATION(Click)
END

namespace Engine {

void Button::Click() {
    if (CanBeUsed()) Clicked.Invoke();
}

// The picture that he saw as he pressed. A slow frame may have begun long ago, and shows nothing until it ends.
static double LastPicture() { return Time::UnscaledNow() - Time::UnscaledDelta(); }

bool Button::CouldBeRead(double until) const { return _readingTime <= 0 || until - _shownAt >= _readingTime; }

bool Button::CouldBeRead() const { return CouldBeRead(LastPicture()); }

void Button::Press() {
    if (CouldBeRead()) Click();
}

void Button::AwaitReader(float seconds) {
    _readingTime = seconds;
    _shownAt = Time::UnscaledNow();
}

void Button::OnEnabled() {
    Selectable::OnEnabled();
    _shownAt = Time::UnscaledNow();
}

// He decides as his finger comes down, not as it leaves.
void Button::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    _touchedAt = LastPicture();
}

void Button::OnPointerClick(const PointerEvent&) {
    if (CouldBeRead(_touchedAt)) Click();
}

}
