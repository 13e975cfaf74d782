// Where the hub stands on the screen, and when keys and pads are for it.
#include "engine/draw/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/input/GameInput.h"
#include "game/ui/online/ChatView.h"
#include "game/util/FloatExtensions.h"
#include "game/util/ScreenChecker.h"

#include <algorithm>

namespace UI::Chat {

using ::Core::Signals::Signals;
using ::ControllerSupport::GameInput;
using ::Util::ScreenAspectRatioType;
using ::Util::ScreenChecker;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

static constexpr float WorldAspect = 1.3333334f;  // an upright screen keeps this much for the world

static bool IsUpright() { return ScreenChecker::GetScreenAspectRatioType() == ScreenAspectRatioType::Portrait; }

float ChatView::ClampedWidth() const {
    // The wanted width may lie outside the limits, as after a drag, and is only limited where it
    // is used. The minimum must not exceed the maximum, or the clamp has no defined result.
    return std::clamp(targetViewportWidth, minimumTargetViewportWidth.GetValueUnclamped(), maximumTargetViewportWidth);
}

// Opening, turning, toggling fullscreen and the end of a drag all come through here, so it must
// bear being called again while the hub is already open.
void ChatView::OpenProperViewport() {
    if (_isFullscreen) OpenFullscreenViewport();
    else if (IsUpright()) OpenPortraitViewport();
    else SetViewportWidthPercent(1);
    UpdateWorldBlock();
    // Comes before hasOpenedChatView is set below. On the very first opening the flag is still
    // false, which lets OnlineStep1 hold the rules back.
    if (IsInUse() && GetOpenTabIndex() == 0) CheckAndShowFirstTimeRules();
    fullscreenButtonImage->SetPicture(_isFullscreen ? minimizeSprite : maximizeSprite);
    chatCanvas->SetSortingOrder(_isFullscreen ? fullscreenSortingOrder : normalSortingOrder);
    const auto saves = ::Core::SaveManager::Instance;
    if (saves && saves->SaveDataDTO) saves->SaveDataDTO->hasOpenedChatView = true;
    Signals::Get<::Core::Signals::OnChatViewOpened>().Dispatch();
}

// The share is the part of the screen that the hub takes from the world: of its width beside the
// world, of its height when upright. Fullscreen passes 0. The anchors must be set before
// KeepClearOfNotches, which measures from them.
void ChatView::Occupy(Engine::Vector2 anchorMin, Engine::Vector2 anchorMax, float share) {
    _rectTransform->SetAnchors(anchorMin, anchorMax);
    _rectTransform->SetOffsetMin({});
    _rectTransform->SetOffsetMax({});
    KeepClearOfNotches();
    Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().Dispatch(share);
    Signals::Get<::Core::Signals::OnForceAdjustCanvases>().Dispatch();
}

// Its background goes to the screen's edges, what is to be read or touched doesn't.
void ChatView::KeepClearOfNotches() {
    const Engine::Vector2 screen = Engine::Screen::Size();
    const Engine::Rect safe = Engine::Screen::SafeArea();
    const Engine::Vector2 low = _rectTransform->AnchorMin() * screen, high = _rectTransform->AnchorMax() * screen;
    const float scale = chatCanvas->ScaleFactor();
    // Turns screen pixels into canvas units. If the safe area begins at 100 pixels, the hub at 0
    // and the scale is 2, the page moves in by 50. An edge already inside the safe area gives a
    // negative distance and no inset.
    const auto inset = [scale](float pixels) { return std::max(pixels, 0.0f) / scale; };
    // A closed hub begins exactly at the right edge of the screen. Its whole width would count as
    // lying beyond the safe area and squeeze the page, so the sides are left alone.
    const bool isOnScreen = low.X < screen.X;
    _page->SetOffsetMin({isOnScreen ? inset(safe.X - low.X) : 0, inset(safe.Y - low.Y)});
    _page->SetOffsetMax({isOnScreen ? -inset(high.X - safe.Right()) : 0, -inset(high.Y - safe.Top())});
}

void ChatView::SetViewportWidthPercent(float percent) {
    const float width = ClampedWidth(), share = width * percent;
    // The percent runs from 0 to 1 and slides the hub without changing its width. At a width of
    // 0.3, 1 places it from 0.7 to 1 and 0 places it from 1 to 1.3, just outside the screen.
    Occupy({1 - share, 0}, {width + 1 - share, 1}, share);
}

void ChatView::OpenFullscreenViewport() { Occupy({0, 0}, {1, 1}, 0); }

void ChatView::OpenPortraitViewport() {
    const Engine::Vector2 screen = Engine::Screen::Size();
    const bool isNarrow = FloatExtensions::ApproximatelyLessThan(screen.X / (0.5f * screen.Y), WorldAspect);
    // On a screen of 1000 by 2000 the ratio is 1, below WorldAspect, so the hub gets 1 - 1000 /
    // 2666.7 = 0.625 of the height and the world keeps 1000 by 750. On wider screens both get
    // half; the two cases meet at the limit.
    const float share = isNarrow ? 1 - screen.X / (WorldAspect * screen.Y) : 0.5f;
    Occupy({0, 1 - share}, {1, 1}, share);
    constexpr float Overhang = 5;  // so that no crack of the world shows beside it
    // Must follow Occupy, which sets both offsets back to zero.
    _rectTransform->SetOffsetMin({-Overhang, 0});
}

// Beside it keys and clicks are the world's, but a pad has one stick for both. Behind it nobody walks unseen.
void ChatView::UpdateWorldBlock() {
    if (_isFullscreen || (_isInUse && GameInput::IsUsingGamepad())) _worldBlock.Block();
    else _worldBlock.Release();
}

void ChatView::SetInUse(bool isInUse) {
    _isInUse = isInUse;
    // Reads _isInUse, so it has to come after the assignment.
    UpdateWorldBlock();
    if (!isInUse) {
        ResetChatNavHighlights();
        _isDropdownOpen = false;
    }
    if (const auto map = GameInput::FindMap("Chat")) isInUse ? map->Enable() : map->Disable();
    UpdateClaim();
}

void ChatView::Open() {
    View::Open();
    // Set before the two calls below, because both the highlights and the first-time rules ask
    // whether the hub is in use.
    SetInUse(true);
    UpdateChatNavHighlights();
    OpenProperViewport();
}

void ChatView::Close() {
    SetInUse(false);
    if (IsUpright()) {  // it stays, and the world hears him again
        if (_isFullscreen) ToggleFullscreen();
        return;
    }
    SetViewportWidthPercent(0);
    View::Close();
    // SetInUse has released the world only if the hub wasn't fullscreen. _isFullscreen is kept
    // here, so that the hub opens again the way it was closed, and the block must therefore be
    // lifted separately.
    _worldBlock.Release();
}

// Upright the hub stays open all the time, so being in use is what closing ends there.
bool ChatView::CanBeClosed() const { return IsUpright() ? IsInUse() : IsOpen(); }
void ChatView::Toggle() { CanBeClosed() ? Close() : Open(); }

void ChatView::UpdateOrientation() {
    // No field remembers the last orientation; the close button does, being active only when the
    // screen isn't upright. It has to be read before it is set below.
    const bool isUpright = IsUpright(), wasUpright = !closeButton->Owner().IsActive();
    if (isUpright) View::Open();
    // Turned back it stays open, but keys and pad are the world's until he asks for it.
    if (isUpright && !wasUpright) SetInUse(false);
    closeButton->Owner().SetActive(!isUpright);
    dragEdge->SetActive(!isUpright);
    if (IsOpen()) OpenProperViewport();
}

void ChatView::ToggleFullscreen() {
    if (!fullscreenButton->Owner().IsActiveInHierarchy()) return;
    _isFullscreen = !_isFullscreen;
    UpdateClaim();
    OpenProperViewport();
}

// --- its width ---

void ChatView::OnStartAdjustingTargetChatWidth() {
    StopRoutine(_adjustWidthRoutine);
    previewRectTransform->Owner().SetActive(true);
    _adjustWidthRoutine = StartRoutine(AdjustWidthRoutine());
}

Engine::Routine ChatView::AdjustWidthRoutine() {
    while (true) {
        co_await Engine::EndOfFrame();
        const float pointer = GameInput::MousePosition().X / Engine::Screen::Size().X;
        // The pointer is measured from the left but the hub grows from the right, so a pointer at
        // 0.7 asks for a width of 0.3.
        targetViewportWidth = 1 - std::clamp(pointer, 0.0f, 1.0f);
        // The width is left unlimited while dragging, because going beyond the maximum is the sign
        // for fullscreen. The preview then covers the whole screen, and letting go applies the
        // same test.
        const bool becomesFullscreen = FloatExtensions::ApproximatelyGreaterThan(targetViewportWidth, maximumTargetViewportWidth);
        previewRectTransform->SetAnchors({becomesFullscreen ? 0 : 1 - ClampedWidth(), 0}, {1, 1});
        previewRectTransform->SetAnchoredPosition({});
    }
}

void ChatView::OnStopAdjustingTargetChatWidth() {
    // A stop without a running drag must not change the width or open anything.
    if (!_adjustWidthRoutine.IsRunning()) return;
    StopRoutine(_adjustWidthRoutine);
    previewRectTransform->Owner().SetActive(false);
    _isFullscreen = FloatExtensions::ApproximatelyGreaterThan(targetViewportWidth, maximumTargetViewportWidth);
    // Otherwise the width would still lie beyond the maximum, and leaving fullscreen would give
    // the widest hub instead of the narrowest.
    if (_isFullscreen) targetViewportWidth = minimumTargetViewportWidth.GetValueUnclamped();
    OpenProperViewport();
}

}
