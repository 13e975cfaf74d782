/*
 * Switches the tabs of a screen and finds the open one again. No index is stored: the open tab is
 * the one whose button can't be pressed. ShowTab and MarkTab set that state and FindShownTab reads
 * it, so other code that disables a tab's button changes the answer.
 */
#include "game/ui/framework/ScreenRecords.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/ui/framework/View.h"

#include <algorithm>

REFLECT(UI::ButtonAndViewConnection)
    FIELD(button)
    FIELD(selected)
    FIELD(unselected)
    FIELD(label)
    FIELD(view)
END
REFLECT(UI::ImageAndEffect)
    FIELD(Image)
    FIELD(Effect)
END

namespace UI {

static constexpr Engine::Color ChosenLabelColor{0x84 / 255.0f, 0x7A / 255.0f, 0x72 / 255.0f, 1};
static constexpr Engine::Color OtherCaptionColor{0xED / 255.0f, 0xED / 255.0f, 0xED / 255.0f, 1};

// Each tab needs a button; its other parts may be left out. If the chosen button belongs to none
// of the tabs, all are closed and the result is 0, the same as for the first tab.
int ShowTab(const std::vector<ButtonAndViewConnection>& tabs, const Engine::Ref<Engine::Button>& chosen) {
    int place = 0;
    for (std::size_t i = 0; i < tabs.size(); ++i) {
        const ButtonAndViewConnection& tab = tabs[i];
        const bool isChosen = tab.button == chosen;
        if (isChosen) place = static_cast<int>(i);
        tab.button->SetInteractable(!isChosen);
        if (tab.selected) tab.selected->SetActive(isChosen);
        if (tab.unselected) tab.unselected->SetActive(!isChosen);
        if (tab.label) tab.label->SetColor(isChosen ? ChosenLabelColor : Engine::Color::White);
        if (tab.view) tab.view->Owner().SetActive(isChosen);
    }
    return place;
}

void MarkTab(Engine::Button& button, Engine::UiText& caption, bool isOpen) {
    using Engine::FontStyle;
    button.SetInteractable(!isOpen);
    caption.SetFontStyle(isOpen ? FontStyle::Bold | FontStyle::UpperCase : FontStyle::UpperCase);
    caption.SetColor(isOpen ? Engine::Color::White : OtherCaptionColor);
}

// Takes the first button that can't be pressed. While all can be, as before any tab was opened,
// the result is 0 too.
int FindShownTab(const std::vector<ButtonAndViewConnection>& tabs) {
    const auto shown = std::ranges::find_if(tabs, [](const auto& tab) { return !tab.button->Interactable(); });
    return shown == tabs.end() ? 0 : static_cast<int>(shown - tabs.begin());
}

}
