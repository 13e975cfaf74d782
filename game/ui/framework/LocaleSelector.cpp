/*
 * Lets the player pick a language from a list of buttons and shows the present one. A click starts
 * a routine that selects the locale and waits for its texts and font behind the loading window.
 * The buttons, the list and the label don't call each other about the change: each listens to
 * SelectedLocaleChanged while enabled, to recolour, hide or rewrite itself.
 */
#include "game/ui/framework/LocaleSelector.h"

#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/UiText.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/Settings.h"
#include "game/ui/framework/LoadingWindowScope.h"

REFLECT(::Localization::LocaleSelector, Engine::Component)
    FIELD(_localeIdentifier)
    FIELD(_label)
    FIELD(_selectedColor)
    FIELD(_unselectedColor)
    OPERATION(SelectLocale)
END
REFLECT(::Localization::LocaleSelectorPanel, Engine::Component)
    OPERATION(Toggle)
END
REFLECT(::Localization::SelectedLocaleLabel, Engine::Component)
    FIELD(_label)
END

namespace Localization {

static const std::string& SelectedCode() { return Engine::Localization::SelectedLocale().Code; }

void LocaleSelector::SelectLocale() {
    // The list closes when the language changes; the present one is an answer, too.
    const auto list = Owner().FindAbove<LocaleSelectorPanel>();
    // Choosing the present language may bring no change signal to close the list, so it is hidden
    // here.
    if (list && _localeIdentifier == SelectedCode()) list->Hide();
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(SelectLocaleRoutine(_localeIdentifier));
}

// The routine is static and owns its copy of the code, and it runs on the coroutine manager: the
// button that started it may be disabled by the closing list before it ends.
Engine::Routine LocaleSelector::SelectLocaleRoutine(std::string code) {
    ::UI::LoadingWindowScope loadingWindow;
    loadingWindow.Show();
    // When selecting fails the setting stays untouched, and leaving the routine closes the loading
    // window.
    if (!Engine::Localization::Select(code)) co_return;
    ::Settings::ChosenLanguage.Set(true);
    co_await Engine::Localization::Ready();
    co_await ::Util::LocaleFontFallbacks::WaitForLocaleFont(SelectedCode());
}

void LocaleSelector::OnStarted() {
    Component::OnStarted();
    // Set only once, since a language's name for itself doesn't depend on the language in use.
    _label->SetText(Engine::Culture::Of(_localeIdentifier).NativeName());
}

void LocaleSelector::OnEnabled() {
    Component::OnEnabled();
    Engine::Localization::SelectedLocaleChanged.AddOnce(Engine::Bind<&LocaleSelector::OnLocaleChanged>(this));
    // The language may have changed while the button was disabled and not listening, so the colour
    // is brought up to date here.
    OnLocaleChanged();
}

void LocaleSelector::OnDisabled() {
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&LocaleSelector::OnLocaleChanged>(this));
    Component::OnDisabled();
}

void LocaleSelector::OnLocaleChanged() { _label->SetColor(SelectedCode() == _localeIdentifier ? _selectedColor : _unselectedColor); }

void LocaleSelectorPanel::Toggle() { Owner().SetActive(!Owner().IsActive()); }
void LocaleSelectorPanel::Hide() { Owner().SetActive(false); }

void LocaleSelectorPanel::OnEnabled() {
    Component::OnEnabled();
    Engine::Localization::SelectedLocaleChanged.AddOnce(Engine::Bind<&LocaleSelectorPanel::Hide>(this));
}

void LocaleSelectorPanel::OnDisabled() {
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&LocaleSelectorPanel::Hide>(this));
    Component::OnDisabled();
}

void SelectedLocaleLabel::Show() { _label->SetText(Engine::Localization::SelectedLocale().GetCulture().NativeName()); }

void SelectedLocaleLabel::OnEnabled() {
    Component::OnEnabled();
    Engine::Localization::SelectedLocaleChanged.AddOnce(Engine::Bind<&SelectedLocaleLabel::Show>(this));
    // Catches up with changes made while the label was disabled.
    Show();
}

void SelectedLocaleLabel::OnDisabled() {
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&SelectedLocaleLabel::Show>(this));
    Component::OnDisabled();
}

}
