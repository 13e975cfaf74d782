/*
 * Turns the makers' verdict on this version into one of two popups, or none. Show picks the popup
 * and its text, Ask builds the question for both, and the callback given to it decides whether the
 * store page opens. GlobalCanvas must exist by then, as Ask goes through its instance.
 */
#include "game/backend/VersionCheckPopup.h"

#include "engine/object/Application.h"
#include "game/backend/VersionStatus.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"

#include <limits>

namespace Backend {

using ::Localization::LocalizationHelper;

static void Ask(const char* heading, const std::string& message, const std::string& skip, const ::UI::ConfirmPopup::OnAnswer& onAnswer) {
    const std::string text = "\n<size=125%><b>" + LocalizationHelper::GetLocalizedString(heading) + "</b></size>\n\n" + message + "\n\n";
    ::UI::GlobalCanvas::Instance->ConfirmPopup()->QueryInput(text, onAnswer,
        LocalizationHelper::GetLocalizedString("VersionChecker/UpdateNow"), skip, ::UI::ConfirmButtonStyle::Green,
        std::numeric_limits<int>::max(), ::UI::ConfirmPopupTextStyle::Merriweather);
}

void VersionCheckPopup::Show(const Engine::Shared<VersionStatus>& status) {
    if (!status) return;
    // The makers' own message comes first; the built-in text only stands in for an empty one.
    const auto message = [&](const char* entry) {
        return status->Message.empty() ? LocalizationHelper::GetLocalizedString(entry) : status->Message;
    };
    // Support is looked at first: a version that is unsupported and should update gets the
    // stricter popup only.
    if (!status->IsSupported) ShowUpdateRequired(message("VersionChecker/VersionNotSupported"));
    else if (status->ShouldUpdate) ShowUpdateRecommended(message("VersionChecker/NewVersion"));
}

void VersionCheckPopup::ShowUpdateRequired(const std::string& message) {
    // The answer isn't looked at, and the text for skipping is empty: whatever comes back, the
    // store page opens and the game ends.
    Ask("VersionChecker/UpdateRequired", message, "", [](bool) {
        OpenStorePage();
        ::Util::HelperMethods::ExitGame();
    });
}

void VersionCheckPopup::ShowUpdateRecommended(const std::string& message) {
    Ask("VersionChecker/UpdateAvailable", message, LocalizationHelper::GetLocalizedString("VersionChecker/Skip"), [](bool wantsUpdate) {
        if (wantsUpdate) OpenStorePage();
    });
}

void VersionCheckPopup::OpenStorePage() { Engine::Application::OpenStorePage(); }

}
