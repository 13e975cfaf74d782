// Where the hub stands on the screen.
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
using ::Util::ScreenAspectRatioType;
using ::Util::ScreenChecker;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

static constexpr float WorldAspect = 1.3333334f;  // an upright screen keeps this much for the world

float ChatView::ClampedWidth() const {
    return std::clamp(targetViewportWidth, minimumTargetViewportWidth.GetValueUnclamped(), maximumTargetViewportWidth);
}

void ChatView::OpenProperViewport() {
    if (_isFullscreen) OpenFullscreenViewport();
    else if (ScreenChecker::GetScreenAspectRatioType() == ScreenAspectRatioType::Portrait) OpenPortraitViewport();
    else SetViewportWidthPercent(1);
    if (GetOpenTabIndex() == 0) CheckAndShowFirstTimeRules();
    fullscreenButtonImage->SetPicture(_isFullscreen ? minimizeSprite : maximizeSprite);
    chatCanvas->SetSortingOrder(_isFullscreen ? fullscreenSortingOrder : normalSortingOrder);
    const auto saves = ::Core::SaveManager::Instance;
    if (saves && saves->SaveDataDTO) saves->SaveDataDTO->hasOpenedChatView = true;
    Signals::Get<::Core::Signals::OnChatViewOpened>().Dispatch();
}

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
    const auto inset = [scale](float pixels) { return std::max(pixels, 0.0f) / scale; };
    const bool isOnScreen = low.X < screen.X;
    _page->SetOffsetMin({isOnScreen ? inset(safe.X - low.X) : 0, inset(safe.Y - low.Y)});
    _page->SetOffsetMax({isOnScreen ? -inset(high.X - safe.Right()) : 0, -inset(high.Y - safe.Top())});
}

void ChatView::SetViewportWidthPercent(float percent) {
    const float width = ClampedWidth(), share = width * percent;
    Occupy({1 - share, 0}, {width + 1 - share, 1}, share);
}

void ChatView::OpenFullscreenViewport() { Occupy({0, 0}, {1, 1}, 0); }

void ChatView::OpenPortraitViewport() {
    const Engine::Vector2 screen = Engine::Screen::Size();
    const bool isNarrow = FloatExtensions::ApproximatelyLessThan(screen.X / (0.5f * screen.Y), WorldAspect);
    const float share = isNarrow ? 1 - screen.X / (WorldAspect * screen.Y) : 0.5f;
    Occupy({0, 1 - share}, {1, 1}, share);
}

void ChatView::UpdateOrientation() {
    const bool isUpright = ScreenChecker::GetScreenAspectRatioType() == ScreenAspectRatioType::Portrait;
    if (isUpright) View::Open();
    closeButton->Owner().SetActive(!isUpright);
    dragEdge->SetActive(!isUpright);
    if (IsOpen()) OpenProperViewport();
}

void ChatView::ToggleFullscreen() {
    if (!fullscreenButton->Owner().IsActiveInHierarchy()) return;
    _isFullscreen = !_isFullscreen;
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
        const float pointer = ::ControllerSupport::GameInput::MousePosition().X / Engine::Screen::Size().X;
        targetViewportWidth = 1 - std::clamp(pointer, 0.0f, 1.0f);
        const bool becomesFullscreen = FloatExtensions::ApproximatelyGreaterThan(targetViewportWidth, maximumTargetViewportWidth);
        previewRectTransform->SetAnchors({becomesFullscreen ? 0 : 1 - ClampedWidth(), 0}, {1, 1});
        previewRectTransform->SetAnchoredPosition({});
    }
}

void ChatView::OnStopAdjustingTargetChatWidth() {
    if (!_adjustWidthRoutine.IsRunning()) return;
    StopRoutine(_adjustWidthRoutine);
    previewRectTransform->Owner().SetActive(false);
    _isFullscreen = FloatExtensions::ApproximatelyGreaterThan(targetViewportWidth, maximumTargetViewportWidth);
    if (_isFullscreen) targetViewportWidth = minimumTargetViewportWidth.GetValueUnclamped();
    OpenProperViewport();
}

}
