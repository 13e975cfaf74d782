#pragma once
#include "engine/object/Asset.h"
#include "game/ui/framework/View.h"

#include <limits>
#include <vector>

namespace ControllerSupport {
enum class InputDeviceType;
}
namespace Engine {
class Button;
class CanvasGroup;
class InputAction;
class UiText;
}
namespace World::Noticeboards {
class NoticeboardData;
}

namespace UI::Noticeboard {

class NoticeboardViewEntry;

// What a board of the world opens the view with.
class NoticeboardViewData : public Views::ViewData {
public:
    bool showTimer = false;  // until the next day
    bool markChallengesAsSeenOnOpen = false;
    std::vector<Engine::Asset<::World::Noticeboards::NoticeboardData>> noticesData;
};

// The papers on a noticeboard, some a page. Each has a look and a place of its own, which it keeps until the next day.
class NoticeboardView : public Views::View {
public:
    static constexpr int LastEntry = std::numeric_limits<int>::max();  // of the page, whichever that is

    void LoadData(const Views::ViewData* data) override;
    // Hangs them up anew; also after something happened to one of them.
    void LoadEntries();
    void PageLeft() { TurnPage(-1); }
    void PageRight() { TurnPage(1); }
    void SetSelectedEntry(int index, bool instant);  // -1: none

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    Engine::Routine LoadEntriesSoon();
    int PageCount() const;
    void TurnPage(int step);
    void UpdatePageControls();
    void UpdateTimer();
    void ApplySelection(bool instant);
    void HandleControllerInput();
    void OnDeviceChanged(ControllerSupport::InputDeviceType device);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    std::vector<Engine::Ref<NoticeboardViewEntry>> _entries;  // as many as a page has
    Engine::Ref<Engine::Object> _pageRoot;
    Engine::Ref<Engine::Button> _leftPageButton, _rightPageButton;
    Engine::Ref<Engine::UiText> _pageLabel;
    Engine::Ref<Engine::Object> _timerRoot;
    Engine::Ref<Engine::UiText> _timerLabel;

    int _currentPage = 0, _selectedEntry = -1;
    Engine::Ref<NoticeboardViewEntry> _currentSelectedEntry;
    NoticeboardViewData _noticeboardViewData;
    Engine::Shared<Engine::InputAction> _readAction;

    REFLECTED
};

}
