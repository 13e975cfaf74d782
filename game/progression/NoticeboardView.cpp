/*
 * Hangs the currently valid notices on a fixed set of entries, page by page, and lets a gamepad
 * move among them. LoadData keeps a copy of the notices; OnEnabled resets page and selection and
 * has LoadEntries run one frame later, with the view transparent until then. Each turn of the page
 * goes through LoadEntries again, which ends by fitting the selection to what is shown.
 * _selectedEntry is the wanted index, -1 for none, and _currentSelectedEntry the entry that is
 * highlighted.
 */
#include "game/progression/NoticeboardView.h"

#include "engine/input/InputActions.h"
#include "engine/object/DateTime.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/input/ControllerSelectableState.h"
#include "game/input/GameInput.h"
#include "game/progression/NoticeboardViewEntry.h"
#include "game/util/InputExtensions.h"
#include "game/world/areas/Noticeboard.h"

#include <algorithm>

REFLECT(UI::Noticeboard::NoticeboardView, UI::Views::View)
    FIELD(_canvasGroup)
    FIELD(_entries)
    FIELD(_pageRoot)
    FIELD(_leftPageButton)
    FIELD(_rightPageButton)
    FIELD(_pageLabel)
    FIELD(_timerRoot)
    FIELD(_timerLabel)
    OPERATION(PageLeft)
    OPERATION(PageRight)
END

namespace UI::Noticeboard {

using ::ControllerSupport::ControllerSelectableState;
using ::ControllerSupport::GameInput;
using ::ControllerSupport::InputDeviceType;
using ::Util::ExtensionMethods::InputExtensions;
using Engine::DateTime;

// --- opening ---

void NoticeboardView::LoadData(const Views::ViewData* data) {
    View::LoadData(data);
    const auto* board = dynamic_cast<const NoticeboardViewData*>(data);
    // Null or data of another type leaves the notices from before in place.
    if (!board) return;
    _noticeboardViewData = *board;
    _timerRoot->SetActive(board->showTimer);
}

void NoticeboardView::OnEnabled() {
    View::OnEnabled();
    _canvasGroup->SetAlpha(0);
    _currentPage = 0;
    // With mouse or keyboard nothing is selected; a gamepad needs a place to start from.
    _selectedEntry = GameInput::IsUsingGamepad() ? 0 : -1;
    UpdatePageControls();
    UpdateTimer();
    StartRoutine(LoadEntriesSoon());
    GameInput::OnDeviceChanged.Add(Engine::Bind<&NoticeboardView::OnDeviceChanged>(this));
    _readAction = GameInput::FindAction("Noticeboard/Read");
    // The action map is enabled only while the board is open; OnDisabled turns it off again.
    if (const auto map = GameInput::FindMap("Noticeboard")) map->Enable();
}

void NoticeboardView::OnDisabled() {
    // Takes the highlight off at once, so no entry is still marked when the board opens again.
    SetSelectedEntry(-1, true);
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&NoticeboardView::OnDeviceChanged>(this));
    if (const auto map = GameInput::FindMap("Noticeboard")) map->Disable();
    View::OnDisabled();
}

// A paper chooses its form by its size, which it has from the next frame on.
Engine::Routine NoticeboardView::LoadEntriesSoon() {
    co_await Engine::NextFrame();
    LoadEntries();
}

// --- the papers ---

void NoticeboardView::LoadEntries() {
    const int slots = static_cast<int>(_entries.size());
    // Papers can lose their validity while the board is open. If three pages shrink to two, page
    // index 2 becomes 1; the inner max keeps the upper bound from falling to -1 when there are
    // none.
    _currentPage = std::clamp(_currentPage, 0, std::max(PageCount() - 1, 0));
    for (const auto& entry : _entries) entry->Owner().SetActive(false);
    // Only the low 32 bits of the ticks are kept, and the place is added unsigned so that an
    // overflow wraps around. A place thus gets the same number all day and another one than its
    // neighbours.
    const auto day = static_cast<std::uint32_t>(DateTime::Today().Ticks());
    int place = 0;  // among those that hang here now
    for (const auto& paper : _noticeboardViewData.noticesData) {
        if (!paper->IsValid()) continue;
        // With 6 entries on page index 1, place 7 goes to slot 1, while places 5 and 12 give -1
        // and 6 and are passed over. Invalid papers don't advance the place, so they leave no
        // gaps.
        if (const int slot = place - _currentPage * slots; slot >= 0 && slot < slots) {
            const auto& entry = _entries[static_cast<std::size_t>(slot)];
            entry->Owner().SetActive(true);
            entry->Setup(paper, static_cast<int>(day + static_cast<std::uint32_t>(place)));
        }
        ++place;
    }
    UpdatePageControls();
    // Has to follow the filling of the entries, since the selection is limited by how many are
    // active.
    ApplySelection(false);
    _canvasGroup->SetAlpha(1);
    if (_noticeboardViewData.markChallengesAsSeenOnOpen)
        ::Core::SaveManager::Instance->SaveDataDTO->dailyStats->SetHasUnseenChallenges(false);
}

// --- pages ---

int NoticeboardView::PageCount() const {
    const auto papers = std::ranges::count_if(_noticeboardViewData.noticesData, [](const auto& paper) { return paper->IsValid(); });
    const auto slots = std::ssize(_entries);
    // Rounds up: 13 papers on 6 entries give 18 / 6 = 3 pages. Without entries the division is
    // avoided.
    return slots == 0 ? 0 : static_cast<int>((papers + slots - 1) / slots);
}

void NoticeboardView::TurnPage(int step) {
    const int pages = PageCount();
    if (pages == 0) return;
    // Adding the page count keeps the remainder from going negative: one step back from index 0 of
    // 3 pages gives 2.
    _currentPage = (_currentPage + step + pages) % pages;
    LoadEntries();
}

void NoticeboardView::UpdatePageControls() {
    const int pages = PageCount();
    _pageRoot->SetActive(pages >= 2);
    _pageLabel->SetText(Engine::Format("{0}/{1}", _currentPage + 1, pages));
}

// Counts down to the coming midnight; at 22:30 an hour and a half is left.
void NoticeboardView::UpdateTimer() { _timerLabel->SetText(Engine::FormatClock(DateTime::Today().AddDays(1) - DateTime::Now())); }

// --- keys and pads ---

void NoticeboardView::SetSelectedEntry(int index, bool instant) {
    _selectedEntry = index;
    ApplySelection(instant);
}

void NoticeboardView::ApplySelection(bool instant) {
    const auto shown = std::ranges::count_if(_entries, [](const auto& entry) { return entry->Owner().IsActive(); });
    // Slots are filled from the front, so the number of active entries also bounds the index. With
    // 3 shown, 5 becomes 2; with none shown it becomes -1, which selects nothing.
    if (_selectedEntry >= 0) _selectedEntry = std::min(_selectedEntry, static_cast<int>(shown) - 1);
    const auto selected = _selectedEntry < 0 ? nullptr : _entries[static_cast<std::size_t>(_selectedEntry)];
    if (selected == _currentSelectedEntry) return;
    // An entry that has just been hidden is reset instantly, whatever the caller asked for.
    if (_currentSelectedEntry)
        _currentSelectedEntry->SetSelectableState(
            ControllerSelectableState::Default, instant || !_currentSelectedEntry->Owner().IsActiveInHierarchy());
    _currentSelectedEntry = selected;
    if (selected) selected->SetSelectableState(ControllerSelectableState::Selected, instant);
}

void NoticeboardView::OnDeviceChanged(InputDeviceType device) {
    const bool isGamepad = device == InputDeviceType::Gamepad;
    // A gamepad keeps a selection that is already there; changing to another device clears it.
    if (!isGamepad || _selectedEntry < 0) SetSelectedEntry(isGamepad ? 0 : -1, false);
}

void NoticeboardView::HandleControllerInput() {
    if (InputExtensions::Triggered(GameInput::Instance->TabLeftAction())) PageLeft();
    else if (InputExtensions::Triggered(GameInput::Instance->TabRightAction())) PageRight();
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction)) {
        const auto shown = std::ranges::count_if(_entries, [](const auto& entry) { return entry->Owner().IsActive(); });
        if (direction.X < -0.5f) {
            if (_selectedEntry > 0) SetSelectedEntry(_selectedEntry - 1, false);
            else {
                // Only the index is set here, without moving the highlight on the old page.
                // LoadEntries then applies it to the new one, where ApplySelection cuts it down to
                // the last paper shown.
                _selectedEntry = LastEntry;
                PageLeft();
            }
        } else if (direction.X > 0.5f) {
            // From -1 this selects the first paper, as long as one is shown.
            if (_selectedEntry + 1 < shown) SetSelectedEntry(_selectedEntry + 1, false);
            else {
                _selectedEntry = 0;
                PageRight();
            }
        }
    }
    // Comes after the navigation, so a press in the same frame acts on the paper just reached.
    // Submit goes before reading if both are pressed.
    if (!_currentSelectedEntry) return;
    if (GameInput::WasSubmitted()) _currentSelectedEntry->TryCustomAction();
    else if (InputExtensions::Triggered(_readAction)) _currentSelectedEntry->Read();
}

void NoticeboardView::OnFrame() {
    View::OnFrame();
    // Stands before the input test so that the clock runs on while something else has the input.
    UpdateTimer();
    if (!GameInput::Instance || !HasInput()) return;
    // Cancel works with each device, the rest of the handling only with a gamepad.
    if (GameInput::WasCancelled()) CloseViaViewManager();
    else if (GameInput::IsUsingGamepad()) HandleControllerInput();
}

}
