// How a gamepad moves through the title screen.
#include "engine/object/Object.h"
#include "engine/object/Time.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "game/input/GameInput.h"
#include "game/title/SaveGameEntry.h"
#include "game/title/StartSceneController.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/UiExtensions.h"

#include <algorithm>
#include <utility>

namespace StartScene {

using ::ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

// The entries of the menu, as _selectedMenuIndex counts them.
enum MenuEntryIndex {
    // The order is part of the logic: NavigateMenuEntries compares with <= ExitEntry and <=
    // LinksEntry to tell groups of entries apart, and SubmitMenuEntry lists its buttons in the
    // same order. A new entry needs its place there, in MenuEntry and in LastMenuIndex.
    ContinueEntry,
    NewGameEntry,
    LoadGameEntry,
    ExitEntry,
    CreditsEntry,
    CloudEntry,
    LinksEntry,
    LanguageEntry,
    MenuEntryCount
};

static constexpr float SelectedScale = 1.15f, SelectedLanguageScale = 1.1f;
static constexpr float UnselectedCardAlpha = 0.5f;

// A selected of -1 equals no index, so all buttons take their unselected look; ResetHighlights
// relies on that. Empty references are skipped but keep their index.
static void ShowSelected(const std::vector<Engine::Ref<Engine::Button>>& buttons, int selected, float selectedScale) {
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i]) ::UI::Highlight::ShowAtOnce(&buttons[i]->Owner(), static_cast<int>(i) == selected, selectedScale);
}

// Also false when there is no GameInput instance, which spares the callers that check. They read
// direction only after a true.
static bool TryGetDirection(Engine::Vector2& direction) {
    return GameInput::Instance && GameInput::Instance->TryGetNavigationDirection(direction);
}
static bool IsActive(const Engine::Ref<Engine::Object>& object) { return object && object->IsActive(); }

void StartSceneController::Navigate() {
    switch (State()) {
        case MenuState::TitleScreen: return;
        case MenuState::MainMenu: return NavigateMainMenu();
        case MenuState::LoadGame: return NavigateSavedGames();
    }
}

// Compares the selection before and after a step, so a push against the end of a clamped list
// stays silent.
void StartSceneController::PlayMoveSound(int before, int now) const {
    if (now != before) Engine::Sound::Play(_moveSound);
}

// --- main menu ---

bool StartSceneController::IsExitShown() const { return exitButton && exitButton->Owner().IsActiveInHierarchy(); }

// Finds the highest entry that exists, looking from the end. With links but no language entry it
// is 6. The language entry needs both of its parts, as the label is what gets highlighted and the
// button is what gets clicked.
int StartSceneController::LastMenuIndex() const {
    if (languageButton && languageLabelTransform) return LanguageEntry;
    if (linksButton) return LinksEntry;
    if (cloudButton) return CloudEntry;
    return creditsButton ? CreditsEntry : ExitEntry;
}

// Gives the object to highlight, which for the language entry is the label and not the button. The
// lambda is generic because the first four members are canvas groups and the next three are
// buttons. A missing component gives an empty reference.
Engine::Ref<Engine::Object> StartSceneController::MenuEntry(int index) const {
    const auto objectOf = [](const auto& component) {
        return component ? Engine::Ref(&component->Owner()) : Engine::Ref<Engine::Object>();
    };
    switch (index) {
        case ContinueEntry: return objectOf(continueButton);
        case NewGameEntry: return objectOf(newGameButton);
        case LoadGameEntry: return objectOf(loadGameButton);
        case ExitEntry: return objectOf(exitButton);
        case CreditsEntry: return objectOf(creditsButton);
        case CloudEntry: return objectOf(cloudButton);
        case LinksEntry: return objectOf(linksButton);
        case LanguageEntry: return languageLabelTransform;
        default: return {};
    }
}

// An open panel takes the input before the menu does, and the first match in this order gets all
// of it: each branch returns, so one press can't act on both a panel and the menu behind it.
void StartSceneController::NavigateMainMenu() {
    // While the group is less than half opaque, as during a fade, input is ignored.
    if (!buttonsGroup->Owner().IsActive() || buttonsGroup->Alpha() < 0.5f) return;
    if (IsActive(languagePanel)) return NavigateLanguages();
    if (IsActive(creditsPanel)) return ScrollCredits();
    if (IsActive(newsPanel)) return;  // goes through its list by itself
    if (socialsSlideCanvasGroup->Alpha() > 0.5f) return NavigateSocials();
    const int before = _selectedMenuIndex;
    NavigateMenuEntries();
    PlayMoveSound(before, _selectedMenuIndex);
    // Set on each pass and not just after a move, so the highlight is right again after
    // ResetHighlights or a return from a panel.
    for (int i = 0; i < MenuEntryCount; ++i) ::UI::Highlight::ShowAtOnce(MenuEntry(i), i == _selectedMenuIndex, SelectedScale);
    // Comes after the move, so a press in the same frame acts on the entry that was just reached.
    if (GameInput::WasSubmitted()) SubmitMenuEntry();
}

void StartSceneController::NavigateMenuEntries() {
    Engine::Vector2 direction;
    if (!TryGetDirection(direction)) return;
    int& index = _selectedMenuIndex;
    const int last = LastMenuIndex();
    // The stronger axis decides, and a tie counts as sideways: (0.7, 0.7) moves right, not up.
    if (std::abs(direction.Y) <= std::abs(direction.X)) {
        if (direction.X > 0) {
            // Right leads from the language entry to the credits, and from the first four entries
            // to the links. Left leads from whatever isn't the language entry to it. In other
            // cases the selection stays.
            if (index == LanguageEntry && creditsButton) index = CreditsEntry;
            else if (index <= ExitEntry && linksButton) index = LinksEntry;
        } else if (index <= LinksEntry && languageButton && languageLabelTransform) index = LanguageEntry;
        // Without this return a sideways push would also run the vertical part, where a Y of 0
        // counts as down.
        return;
    }
    // What can't be used is stepped over, in the direction of the step.
    if (direction.Y > 0) {
        // The order of these checks matters, since each may land on what the next one tests. Up
        // from CreditsEntry (4) gives 3; with exit hidden it becomes 2, and with no game to load
        // it becomes 1. From 1, with continue unusable, it wraps to the last entry.
        if (--index < 0) index = last;
        if (index == ExitEntry && !IsExitShown()) index = LoadGameEntry;
        if (index == LoadGameEntry && !loadGameButton->Interactable()) index = NewGameEntry;
        if (index == ContinueEntry && !continueButton->Interactable()) index = last;
    } else {
        // The mirror image, checked from the top down. Down from NewGameEntry (1) gives 2; if
        // loading is unusable it becomes 3, and if exit is hidden it becomes 4. Past the last
        // entry it wraps to 0, or to 1 when continue is unusable.
        if (++index > last) index = 0;
        if (index == ContinueEntry && !continueButton->Interactable()) index = NewGameEntry;
        if (index == LoadGameEntry && !loadGameButton->Interactable()) index = ExitEntry;
        if (index == ExitEntry && !IsExitShown()) index = CreditsEntry;
    }
}

// The same as a tap on it, with its sound.
void StartSceneController::SubmitMenuEntry() {
    // The first four entries are held as canvas groups, so their button is looked up on the same
    // object.
    const auto buttonOf = [](const Engine::Ref<Engine::CanvasGroup>& entry) {
        return entry ? entry->Owner().Get<Engine::Button>() : Engine::Ref<Engine::Button>();
    };
    // Indexed by _selectedMenuIndex, so the order must match MenuEntryIndex.
    const Engine::Ref<Engine::Button> buttons[MenuEntryCount] = {buttonOf(continueButton), buttonOf(newGameButton),
        buttonOf(loadGameButton), buttonOf(exitButton), creditsButton, cloudButton, linksButton, languageButton};
    const auto& button = buttons[_selectedMenuIndex];
    if (!button) return;
    // An entry can be selected and still be unusable; it then answers with a sound and nothing
    // else changes.
    if (!button->IsInteractable()) return Engine::Sound::Play(_refuseSound);
    // Reset before the click, so that the list it leads to begins at its first item.
    if (_selectedMenuIndex == LoadGameEntry) _selectedSaveSlotIndex = 0;
    if (_selectedMenuIndex == LinksEntry) _selectedSocialIndex = 0;
    InteractableExtensionMethods::Click(button);
}

// --- panels ---

void StartSceneController::NavigateLanguages() {
    // Columns count from 0, so there are at most three.
    static constexpr int LastColumn = 2;
    if (languageButtons.empty()) return;
    // Languages are numbered down one column and then down the next. With 5 per column, index 7 is
    // row 2 of column 1. The number per column is a divisor below and must not be 0.
    const int count = static_cast<int>(languageButtons.size()), rows = languageItemsPerColumn;
    Engine::Vector2 direction;
    if (TryGetDirection(direction)) {
        int row = _selectedLanguageIndex % rows, column = _selectedLanguageIndex / rows;
        if (direction.Y > 0) row = std::max(row - 1, 0);
        if (direction.Y < 0) row = std::min(row + 1, rows - 1);
        if (direction.X < 0) column = std::max(column - 1, 0);
        if (direction.X > 0) column = std::min(column + 1, LastColumn);
        // The last column may be shorter than the others, so the result is clamped to a language
        // that exists. With 5 per column and 12 languages, right from index 9 gives 4 + 5 * 2 =
        // 14, which becomes 11.
        const int before = std::exchange(_selectedLanguageIndex, std::clamp(row + rows * column, 0, count - 1));
        PlayMoveSound(before, _selectedLanguageIndex);
    }
    ShowSelected(languageButtons, _selectedLanguageIndex, SelectedLanguageScale);
    const auto& selected = languageButtons[static_cast<std::size_t>(_selectedLanguageIndex)];
    if (!GameInput::WasSubmitted() || !selected) return;
    InteractableExtensionMethods::Click(selected);
    // With the panel off, the next pass of NavigateMainMenu goes on to the menu again.
    languagePanel->SetActive(false);
}

// From one end to the other in a second.
void StartSceneController::ScrollCredits() {
    const float y = GameInput::Instance->NavigateInput().Y;
    if (std::abs(y) <= 0.3f || !creditsScrollRect) return;
    // Only the sign of the push counts, so the speed is the same however far the stick is tilted.
    // Unscaled time keeps it moving even if game time is slowed or stopped.
    const float step = Engine::Time::UnscaledDelta() * (y > 0 ? 1.0f : -1.0f);
    creditsScrollRect->SetVerticalPosition(std::clamp(creditsScrollRect->VerticalPosition() + step, 0.0f, 1.0f));
}

void StartSceneController::NavigateSocials() {
    if (socialLinkButtons.empty()) return;
    Engine::Vector2 direction;
    const int before = _selectedSocialIndex;
    // The test for Y keeps a purely sideways push from counting as down. Up lowers the index, and
    // the ends don't wrap.
    if (TryGetDirection(direction) && direction.Y != 0)
        _selectedSocialIndex = std::clamp(before + (direction.Y > 0 ? -1 : 1), 0, static_cast<int>(socialLinkButtons.size()) - 1);
    PlayMoveSound(before, _selectedSocialIndex);
    ShowSelected(socialLinkButtons, _selectedSocialIndex, SelectedScale);
    const auto& selected = socialLinkButtons[static_cast<std::size_t>(_selectedSocialIndex)];
    if (GameInput::WasSubmitted() && selected) InteractableExtensionMethods::Click(selected);
}

// --- saved games ---

void StartSceneController::NavigateSavedGames() {
    // The test for an empty list also guards the clamp below, whose upper bound would be -1, and
    // the lookups by index.
    if (savedGamesGroup->Alpha() < 0.5f || saveGameEntries.empty()) return;
    const int count = static_cast<int>(saveGameEntries.size());
    // Returns at once, so the same pass neither moves the selection nor loads the save that is
    // about to be asked about.
    if (_deleteSaveAction && _deleteSaveAction->WasPerformed())
        return saveGameEntries[static_cast<std::size_t>(_selectedSaveSlotIndex)]->OpenDeletePopup();
    const int before = _selectedSaveSlotIndex;
    Engine::Vector2 direction;
    if (TryGetDirection(direction) && direction.Y != 0)
        _selectedSaveSlotIndex = std::clamp(before + (direction.Y > 0 ? -1 : 1), 0, count - 1);
    PlayMoveSound(before, _selectedSaveSlotIndex);
    // A card gets its canvas group here, the first time it is dimmed or lit; ResetCards therefore
    // only touches cards that have one.
    for (int i = 0; i < count; ++i)
        saveGameEntries[static_cast<std::size_t>(i)]->Owner().GetOrAdd<Engine::CanvasGroup>()->SetAlpha(
            i == _selectedSaveSlotIndex ? 1 : UnselectedCardAlpha);
    // Only after a move, so that otherwise the list stays where it was scrolled to.
    if (_selectedSaveSlotIndex != before) ScrollToSaveSlot(_selectedSaveSlotIndex);
    // The slot comes from the card, as its place in the list need not be the number of its slot.
    if (GameInput::WasSubmitted()) _loadSaveSlotAction(saveGameEntries[static_cast<std::size_t>(_selectedSaveSlotIndex)]->SaveSlot());
}

// As little as needed to see all of the card.
void StartSceneController::ScrollToSaveSlot(int index) {
    if (!saveGamesScrollRect) return;
    const Engine::RectTransform* const card = Engine::RectTransform::Of(saveGameEntries[static_cast<std::size_t>(index)]->Owner());
    const auto content = saveGamesScrollRect->Content();
    if (!card || !content) return;
    // Positions and heights are read below, so pending layout changes must be applied first.
    Engine::Layout::UpdateAll();
    // Without a viewport the scroll view's own rectangle is the window.
    const float window =
        (saveGamesScrollRect->Viewport() ? saveGamesScrollRect->Viewport() : saveGamesScrollRect->Owner().Get<Engine::RectTransform>())
            ->Height();
    if (content->Height() <= window) return;
    // Both are measured downwards from the upper edge of the content. A card with an OffsetMax of
    // -300 and a height of 100 spans 300 to 400; in a window of 250 at offset 0 its end lies
    // outside, so the offset becomes 400 - 250 = 150.
    const float top = -card->OffsetMax().Y, bottom = top + card->Height();
    Engine::Vector2 offset = saveGamesScrollRect->ContentOffset();
    if (top < offset.Y) offset.Y = top;
    else if (bottom > offset.Y + window) offset.Y = bottom - window;
    else return;
    saveGamesScrollRect->SetContentOffset(offset);
}

// --- without a gamepad nothing is highlighted ---

void StartSceneController::ResetCards() {
    for (const auto& card : saveGameEntries)
        if (const auto group = card->Owner().Get<Engine::CanvasGroup>()) group->SetAlpha(1);
}

// Undoes what the navigation methods show, but leaves the selected indexes, so the gamepad resumes
// at the same entries.
void StartSceneController::ResetHighlights() {
    for (int i = 0; i < MenuEntryCount; ++i) ::UI::Highlight::ShowAtOnce(MenuEntry(i), false);
    ShowSelected(socialLinkButtons, -1, 1);
    ShowSelected(languageButtons, -1, 1);
    ResetCards();
}

}
