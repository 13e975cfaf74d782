#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

#include <string>

namespace Engine {
class UiText;
}

namespace Localization {

// The button of one language, written in that language.
class LocaleSelector : public Engine::Component {
public:
    // Goes on when the list closes meanwhile.
    void SelectLocale();

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static Engine::Routine SelectLocaleRoutine(std::string code);
    void OnLocaleChanged();

    std::string _localeIdentifier;
    Engine::Ref<Engine::UiText> _label;
    Engine::Color _selectedColor, _unselectedColor;

    REFLECTED
};

// Holds the buttons of all languages; goes away once one is chosen.
class LocaleSelectorPanel : public Engine::Component {
public:
    void Toggle();
    void Hide();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    REFLECTED
};

// Shows the current language.
class SelectedLocaleLabel : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Show();

    Engine::Ref<Engine::UiText> _label;

    REFLECTED
};

}
