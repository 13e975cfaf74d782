/*
 * Lists the news that the backend has cached as entries that fold open, and lets a gamepad walk
 * through them. RefreshDevNews runs at the start and builds the list anew; without data or news,
 * ShowInstead puts the reason where the loading text stands. The cursor works on the same _entries
 * in OnFrame, and the entry it returns is toggled.
 */
#include "game/ui/framework/DevNewsPanel.h"

#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/ui/UiText.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"

#include <algorithm>

REFLECT(UI::DevNewsEntry, Engine::Component)
    FIELD(_title)
    FIELD(_body)
    FIELD(_toggle)
    FIELD(_date)
    OPERATION(Toggle)
END
REFLECT(UI::DevNewsPanel, Engine::Component)
    FIELD(_entryTemplate)
    FIELD(_entryParent)
    FIELD(_loadingText)
    FIELD(_noNewsLocalizedString)
    FIELD(_failLocalizedString)
END

namespace UI {

using ::Localization::LocalizationHelper;

void DevNewsEntry::Setup(const std::string& title, const std::string& body, const Engine::DateTime& date) {
    _title->SetText(title);
    _body->SetText(body);
    _date->SetText(Engine::Culture::Device().ShortDate(date));
}

void DevNewsEntry::Toggle() {
    // Whether the body is active is the entry's only record of being open.
    const bool isOpen = !_body->Owner().IsActive();
    _body->Owner().SetActive(isOpen);
    _toggle->SetText(isOpen ? "[-]" : "[+]");
}

void DevNewsPanel::OnStarted() {
    Component::OnStarted();
    RefreshDevNews();
}

void DevNewsPanel::ShowInstead(const Engine::LocalizedString& reason) {
    _loadingText->SetText(reason.Get());
    _loadingText->Owner().SetActive(true);
}

void DevNewsPanel::RefreshDevNews() {
    for (const auto& entry : _entries) {
        if (entry) entry->Owner().Destroy();
    }
    // Emptied before the early return below, so that the cursor finds no destroyed entries when
    // there is no data.
    _entries.clear();
    const auto backend = Services::FirebaseWrapper();
    const auto data = backend ? backend->CachedBootstrapData() : nullptr;
    if (!data) return ShowInstead(_failLocalizedString);

    // Sorts the list in place, not a copy. Messages that compare as equal keep the order they had.
    std::ranges::stable_sort(data->DevNews, [](const auto& one, const auto& other) { return one.CompareTo(other) > 0; });
    for (const ::Backend::DevNewsMessage& message : data->DevNews) {
        const auto entry = Engine::Instantiate(_entryTemplate, _entryParent)->Get<DevNewsEntry>();
        // The game's own words, if there are some in the player's language, go before the server's.
        const std::string key = "News/" + message.id;
        // Title and body fall back separately: for the id "a7" they are sought under "News/a7" and
        // "News/a7/Text", so a translated title can stand above the server's own body.
        entry->Setup(LocalizationHelper::TryGetLocalizedString(key).value_or(message.title),
            LocalizationHelper::TryGetLocalizedString(key + "/Text").value_or(message.message), message.date);
        // Nothing has been pushed yet only for the first entry, so the newest one starts open and
        // the others stay folded.
        if (_entries.empty()) entry->Toggle();
        entry->Owner().SetActive(true);
        _entries.push_back(entry);
    }
    if (_entries.empty()) return ShowInstead(_noNewsLocalizedString);
    _loadingText->Owner().SetActive(false);
}

void DevNewsPanel::OnDisabled() {
    _cursor.Leave();
    Component::OnDisabled();
}

void DevNewsPanel::OnFrame() {
    if (!ControllerSupport::GameInput::Hears(*this)) return;
    if (const auto entry = _cursor.Navigate(_entries)) entry->Toggle();
}

}
