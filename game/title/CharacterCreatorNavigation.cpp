// The character creator with a pad: rows, and grids of colours side by side below them.
#include "engine/input/InputAction.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "game/input/ButtonPrompts.h"
#include "game/input/GameInput.h"
#include "game/input/UINavigationController.h"
#include "game/title/CharacterCreatorView.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

namespace UI {

using ::ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InputExtensions;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

// What left, right and the button do in a row, and what locks it.
struct CharacterCreatorView::NavigationRow {
    // Pointers to members, applied to the view at the moment of use, so that the tables can be
    // static. Null where sideways does nothing or moves within a grid.
    void (CharacterCreatorView::*Left)();
    void (CharacterCreatorView::*Right)();
    // Null for a row that cannot be locked.
    Engine::Ref<Engine::Toggle> CharacterCreatorView::* Lock;
    // Grid and Pick belong together: Submit calls Pick without a check wherever Grid is set.
    Swatches CharacterCreatorView::* Grid;
    void (CharacterCreatorView::*Pick)(Engine::Ref<Engine::Object> swatch);
};

// Looks the row up by tab and index. The entries must stand in the same order as the rows in
// RowsOf, with the grids last and beginning where FirstGridRow says; a row inserted in one place
// only would shift the actions of those after it.
const CharacterCreatorView::NavigationRow* CharacterCreatorView::CurrentRow() const {
    using V = CharacterCreatorView;
    // clang-format off
    static const NavigationRow FaceBody[] = {
        {&V::ToggleBodyType,          &V::ToggleBodyType,      &V::_bodyTypeLock,         nullptr,               nullptr},
        {&V::PreviousHeight,          &V::NextHeight,          &V::_heightLock,           nullptr,               nullptr},
        {&V::PreviousFaceShape,       &V::NextFaceShape,       &V::_faceShapeLock,        nullptr,               nullptr},
        {&V::PreviousEyes,            &V::NextEyes,            &V::_eyesLock,             nullptr,               nullptr},
        {&V::PreviousNose,            &V::NextNose,            &V::_noseLock,             nullptr,               nullptr},
        {&V::PreviousMouth,           &V::NextMouth,           &V::_mouthLock,            nullptr,               nullptr},
        {&V::PreviousScars,           &V::NextScars,           &V::_scarsLock,            nullptr,               nullptr},
        {nullptr,                     nullptr,                 &V::_skinToneLock,         &V::_skinTones,        &V::SetSkinTone},
        {nullptr,                     nullptr,                 &V::_eyeColorLock,         &V::_eyeColors,        &V::SetEyeColor},
    };
    // The third row is a toggle, so left and right do the same. Submit knows it by its index 2.
    static const NavigationRow Hair[] = {
        {&V::PreviousHairStyle,       &V::NextHairStyle,       &V::_hairStyleLock,        nullptr,               nullptr},
        {&V::PreviousFacialHairStyle, &V::NextFacialHairStyle, &V::_facialHairStyleLock,  nullptr,               nullptr},
        {&V::ClickSynchronize,        &V::ClickSynchronize,    nullptr,                   nullptr,               nullptr},
        {nullptr,                     nullptr,                 &V::_hairColorLock,        &V::_hairColors,       &V::SetHairColor},
        {nullptr,                     nullptr,                 &V::_facialHairColorLock,  &V::_facialHairColors, &V::SetFacialHairColor},
    };
    // The first and the last row have no sideways action: Submit starts typing the name in the one
    // and starts the game in the other.
    static const NavigationRow Finalize[] = {
        {nullptr,                     nullptr,                 nullptr,                   nullptr,               nullptr},
        {&V::PreviousLineage,         &V::NextLineage,         nullptr,                   nullptr,               nullptr},
        {nullptr,                     nullptr,                 nullptr,                   nullptr,               nullptr},
    };
    // clang-format on
    const std::span<const NavigationRow> tabs[] = {FaceBody, Hair, Finalize};
    // The tab must be 0, 1 or 2, for only the row is checked. A negative row turns into a huge
    // number in the cast and so gives null as well.
    const auto& rows = tabs[static_cast<std::size_t>(_currentTabIndex)];
    return static_cast<std::size_t>(_currentRowIndex) < rows.size() ? &rows[static_cast<std::size_t>(_currentRowIndex)] : nullptr;
}

const std::vector<Engine::Ref<Engine::Object>>& CharacterCreatorView::RowsOf(int tab) const {
    return tab == 0 ? _faceBodyRows : tab == 1 ? _hairRows : _finalizeRows;
}

// The row where the grids of the tab begin.
int CharacterCreatorView::FirstGridRow() const { return _currentTabIndex == 0 ? 7 : 3; }
const CharacterCreatorView::Swatches* CharacterCreatorView::CurrentGrid() const {
    const NavigationRow* row = CurrentRow();
    // Points at the view's own member, so UpdateHighlights can tell the grids apart by address.
    return row && row->Grid ? &(this->*row->Grid) : nullptr;
}

void CharacterCreatorView::ClickSynchronize() { InteractableExtensionMethods::Click(_synchronizeHairAndFacialHairColorToggle); }

// --- each frame ---

void CharacterCreatorView::OnFrame() {
    if (!HasInput()) return;
    // Stands before the question for the pad, so cancelling works without one, too.
    if (GameInput::WasCancelled()) return CloseButtonPressed();
    const auto input = GameInput::Instance;
    if (!input || !GameInput::IsUsingGamepad()) {
        // Must come before the flag is cleared, because ResetHighlights does nothing once it is
        // false.
        ResetHighlights();
        _glyphPositionInitialized = false;
        return;
    }
    if (!_glyphPositionInitialized) PlaceLockGlyph();
    // Otherwise the general navigation would answer the same presses alongside this one.
    if (const auto navigation = ::ControllerSupport::UINavigationController::Instance; navigation && navigation->IsActive())
        navigation->DeactivateNavigation();

    if (input->TabLeftAction()->WasPressed()) SwitchTab(_currentTabIndex - 1);
    else if (input->TabRightAction()->WasPressed()) SwitchTab(_currentTabIndex + 1);

    const float turn = _rotateAction->Value();
    // One push turns the puppet once. At 0.6 it turns and the flag is set; falling back to 0.4
    // changes nothing; only below 0.3 may it turn again. The gap keeps a stick that trembles
    // around 0.5 from turning it repeatedly.
    if (!_rotatedThisFrame && std::abs(turn) > 0.5f) {
        _rotatedThisFrame = true;
        if (turn > 0) TurnPuppetClockwise();
        else TurnPuppetCounterClockwise();
    } else if (std::abs(turn) < 0.3f) _rotatedThisFrame = false;
    // Ends the frame here, so a direction or button pressed along with it is not looked at.
    if (InputExtensions::Triggered(_randomizeAction)) return RandomizeAppearance();

    Engine::Vector2 direction;
    if (input->TryGetNavigationDirection(direction)) {
        // Vertical goes first: a diagonal of 0.8 and 0.8 changes the line, not the column.
        if (std::abs(direction.Y) > 0.5f) NavigateVertically(direction.Y > 0);
        else if (std::abs(direction.X) > 0.5f) NavigateSideways(direction.X > 0);
    }
    if (GameInput::WasSubmitted()) Submit();
    // Fetched only now, since the steps above may have moved to another row or tab.
    const NavigationRow* row = CurrentRow();
    if (InputExtensions::Triggered(_toggleLockAction) && row && row->Lock) InteractableExtensionMethods::Click(this->*row->Lock);
    UpdateHighlights();
}

void CharacterCreatorView::SwitchTab(int tab) {
    // There is no way round from one end to the other: left on tab 0 asks for -1, becomes 0 and
    // clicks nothing.
    tab = std::clamp(tab, 0, static_cast<int>(_tabs.size()) - 1);
    // The index is not set here; that is left to what the tab's button does when clicked.
    if (tab != _currentTabIndex) InteractableExtensionMethods::Click(_tabs[static_cast<std::size_t>(tab)].button);
}

void CharacterCreatorView::MoveToRow(int row, int gridIndex) {
    // A target beyond either end is dropped, which is why callers may pass the current row plus or
    // minus one unchecked.
    if (row < 0 || row >= static_cast<int>(RowsOf(_currentTabIndex).size())) return;
    _currentRowIndex = row;
    _characterNameInputField->StopTyping();
    // CurrentGrid reads the row index, so that must be set before. The clamp lets a shorter grid
    // take its last swatch in place of a missing one, and an empty grid gets 0.
    if (const Swatches* grid = CurrentGrid()) _colorGridIndex = std::clamp(gridIndex, 0, std::max(static_cast<int>(grid->size()) - 1, 0));
    PlaceLockGlyph();
}

void CharacterCreatorView::NavigateVertically(bool isUp) {
    const Swatches* grid = CurrentGrid();
    if (!grid) return MoveToRow(_currentRowIndex + (isUp ? -1 : 1), 0);
    // One line is ColorGridColumns swatches. With 6 columns, up from 8 leads to 2, and up again to
    // -4, which leaves the grid.
    const int next = _colorGridIndex + (isUp ? -ColorGridColumns : ColorGridColumns);
    // The grids lie side by side, so up from any of them leads to the row above the first. Down
    // past the last swatch does nothing.
    if (next < 0) MoveToRow(FirstGridRow() - 1, 0);
    else if (next < static_cast<int>(grid->size())) _colorGridIndex = next;
}

// From one grid into the next the line stays.
void CharacterCreatorView::NavigateSideways(bool isRight) {
    const NavigationRow* row = CurrentRow();
    const Swatches* grid = CurrentGrid();
    if (!grid) {
        if (const auto action = row ? (isRight ? row->Right : row->Left) : nullptr) (this->*action)();
        return;
    }
    const int column = _colorGridIndex % ColorGridColumns;
    // The last line may be incomplete, so its last swatch counts as the right edge as well.
    const bool isLast = column == ColorGridColumns - 1 || _colorGridIndex + 1 >= static_cast<int>(grid->size());
    // With 6 columns, right from 11 enters the next grid at 11 - 5 = 6, the start of the same
    // line; left from 6 returns to 6 + 5 = 11. MoveToRow clamps the index if the other grid is
    // shorter, and left in the first column of the first grid stays put.
    if (isRight && !isLast) ++_colorGridIndex;
    else if (isRight) MoveToRow(_currentRowIndex + 1, _colorGridIndex - column);
    else if (column > 0) --_colorGridIndex;
    else if (_currentRowIndex > FirstGridRow()) MoveToRow(_currentRowIndex - 1, _colorGridIndex + ColorGridColumns - 1);
}

void CharacterCreatorView::Submit() {
    const NavigationRow* row = CurrentRow();
    if (const Swatches* grid = CurrentGrid()) {
        const auto index = static_cast<std::size_t>(_colorGridIndex);
        // Guards an empty grid, where the index is 0 but there is no swatch.
        if (index < grid->size()) (this->*row->Pick)(&(*grid)[index]->Owner());
    } else if (_currentTabIndex == 1 && _currentRowIndex == 2) ClickSynchronize();
    else if (_currentTabIndex == 2 && _currentRowIndex == 0) _characterNameInputField->StartTyping();
    else if (_currentTabIndex == 2 && _currentRowIndex == 2) TryStartGame();
}

// --- what is seen of it ---

void CharacterCreatorView::PlaceLockGlyph() {
    // Set before the way out below, so it is true even in a row without a lock. It also tells
    // ResetHighlights that a pad was in use.
    _glyphPositionInitialized = true;
    const NavigationRow* row = CurrentRow();
    if (!_lockGlyph || !row || !row->Lock || !(this->*row->Lock)) return;
    constexpr float BesideTheLock = 70;
    _lockGlyph->Owner().SetParent(&(this->*row->Lock)->Owner(), false);
    // To the left of the lock for a grid, to the right of it for other rows.
    _lockGlyph->Owner().SetLocalPosition({row->Grid ? -BesideTheLock : BesideTheLock, 0});
}

static Engine::Ref<Engine::Image> ImageOf(const Engine::Ref<Engine::Object>& row) { return row->FindBelow<Engine::Image>(true); }

// Must run before UpdateHighlights first colours a row, or the highlight would be stored as the
// original. A second call does no harm to what is stored, since emplace keeps the first entry.
void CharacterCreatorView::CacheRowColors() {
    for (int tab = 0; tab < 3; ++tab)
        for (const auto& row : RowsOf(tab))
            if (const auto image = ImageOf(row)) _originalRowColors.emplace(image.Get(), image->Color());
}

void CharacterCreatorView::UpdateHighlights() {
    const auto& rows = RowsOf(_currentTabIndex);
    // The start button is lit through Highlight and not by colour, so the loop below leaves its
    // image out.
    const auto startButton = _finalizeRows.size() > 2 ? _finalizeRows[2] : nullptr;
    Highlight::Show(startButton, _currentTabIndex == 2 && _currentRowIndex == 2, 1.1f);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const auto image = rows[i] == startButton ? nullptr : ImageOf(rows[i]);
        if (image) image->SetColor(static_cast<int>(i) == _currentRowIndex ? RowHighlightColor : _originalRowColors[image.Get()]);
    }
    const Swatches* grid = CurrentGrid();
    // All four grids are gone through, so a swatch left behind goes dark. The address is compared
    // too, or the same index would light up in each grid.
    for (const auto* swatches : {&_skinTones, &_eyeColors, &_hairColors, &_facialHairColors})
        for (std::size_t i = 0; i < swatches->size(); ++i)
            Highlight::ShowAtOnce(&(*swatches)[i]->Owner(), swatches == grid && static_cast<int>(i) == _colorGridIndex, 1.2f);
}

void CharacterCreatorView::ResetHighlights() {
    // Nothing is lit unless a pad was used since.
    if (!_glyphPositionInitialized) return;
    // Goes through all tabs, because UpdateHighlights recolours only the current one and a tab
    // that was left may still have a lit row.
    for (int tab = 0; tab < 3; ++tab)
        for (const auto& row : RowsOf(tab))
            if (const auto image = ImageOf(row)) image->SetColor(_originalRowColors[image.Get()]);
    for (const auto* swatches : {&_skinTones, &_eyeColors, &_hairColors, &_facialHairColors})
        for (const auto& swatch : *swatches) Highlight::ShowAtOnce(&swatch->Owner(), false);
    if (_finalizeRows.size() > 2) Highlight::ShowAtOnce(_finalizeRows[2], false);
}

}
