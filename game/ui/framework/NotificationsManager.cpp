/*
 * Keeps a queue of notices and shows its head, one at a time. ShowNext starts the head when none
 * runs and nothing covers the place; ShowHead fills the matching entry and begins its fades, and
 * the end built by Leave takes the head off and calls ShowNext again. OnFrame pauses the fades
 * while covered and moves the notice clear of chat, fights, talks and windows. While
 * _runningNotifications is set, the head of the queue is the one on the screen and _shown is its
 * entry.
 */
#include "game/ui/framework/NotificationsManager.h"

#include "engine/draw/Screen.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/BattleController.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/BattleSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/input/GameInput.h"
#include "game/presentation/NotificationEntry.h"
#include "game/title/TutorialBase.h"
#include "game/util/ScreenChecker.h"

REFLECT_ENUM(UI::NotificationType, Normal, DiscoveredArea, Rewards, MainQuestStarted, SideQuestStarted, MainQuestCompleted,
    SideQuestCompleted, DiscoveredSafeArea, HiddenQuestCompleted, NormalMerriweather, DungeonSideQuestStarted, DungeonSideQuestCompleted,
    EventQuestStarted, EventQuestCompleted)
REFLECT(UI::NotificationEntryReference)
    FIELD(type)
    FIELD(notificationEntry)
END
REFLECT(UI::NotificationsManager, Engine::Component)
    FIELD(_notificationEntries)
    FIELD(_heightInTalks)
    FIELD(_heightInFights)
    FIELD(_heightOverChat)
    FIELD(_orderOverWindows)
    FIELD(_inputPriority)
END

namespace UI {

static constexpr float FadeTime = 0.4f, StayTime = 3;

static bool IsLesson() { return !::UI::Tutorials::TutorialBase::ShowingTutorials.empty(); }
static bool IsOverChat() {
    return ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait &&
        (::Battles::BattleController::IsAnyBattleActive() || ::GameDialogueRunner::IsDialogueScheduledOrRunning() || IsLesson());
}

void NotificationsManager::OnStarted() {
    Component::OnStarted();
    ::Core::Signals::Signals::Get<::Core::Signals::OnBattleInit>().AddListener(Engine::Bind<&NotificationsManager::MakeRoom>(this));
}

void NotificationsManager::OnFrame() {
    Component::OnFrame();
    if (_notifications.empty()) return;
    if (IsCovered()) _showing.Pause();
    else _showing.Play();
    // A notice that was added while the place was covered has not been started, and this is where
    // it gets its turn.
    ShowNext();
    const auto place = Get<Engine::RectTransform>();
    // HeightBeside reads _shown, so what follows needs a running notice.
    if (!_runningNotifications || !place) return;
    constexpr float Speed = 900;
    const bool isFight = ::Battles::BattleController::IsAnyBattleActive(), isTalk = ::GameDialogueRunner::IsDialogueScheduledOrRunning();
    const bool isOverChat = IsOverChat();
    const float wanted = isOverChat ? _heightOverChat : isFight ? _heightInFights : isTalk ? _heightInTalks : 0;
    const auto window = OpenWindow();
    if (const auto sheet = Get<Engine::Canvas>()) sheet->SetSortingOrder(window || isOverChat ? _orderOverWindows : 0);
    if (window) return place->SetAnchoredPosition({0, HeightBeside(*window)});  // at once: on its way it would cross the window
    // At most 900 units a second: with a frame of 0.02 seconds the step is 18, so from 0 towards
    // 100 it reaches 18 first, and a remainder below 18 is taken exactly.
    const float step = Speed * Engine::Time::Delta(), height = place->AnchoredPosition().Y;
    place->SetAnchoredPosition({0, height + std::clamp(wanted - height, -step, step)});
}

void NotificationsManager::StandBeside(const Engine::Ref<Engine::RectTransform>& frame) {
    const auto notices = ::Services::Instance ? ::Services::Instance->NotificationsManager : nullptr;
    // Each frame is listed once, however often its window asks for it.
    if (notices && std::ranges::find(notices->_windows, frame) == notices->_windows.end()) notices->_windows.push_back(frame);
}

// An equal priority doesn't cover. An open window from the list, or a place over the chat, lifts
// the cover even under a higher one.
bool NotificationsManager::IsCovered() const {
    const auto top = ::ControllerSupport::GameInput::GetCurrentPriorityController();
    return top && top->InputPriority() > _inputPriority && !OpenWindow() && !IsOverChat();
}

Engine::Ref<Engine::RectTransform> NotificationsManager::OpenWindow() const {
    const auto isOnTop = [](const auto& frame) {
        return frame && frame->Owner().IsActiveInHierarchy() && ::ControllerSupport::GameInput::Hears(*frame);
    };
    // If several qualify, the one registered first wins.
    const auto window = std::ranges::find_if(_windows, isOnTop);
    return window == _windows.end() ? nullptr : *window;
}

// Measures in world units and converts the shift back by the scale. With scale 2 the gap is 24:
// for a window from 300 to 900 and a notice from 1000 to 1100, up is 900 + 24 - 1000 = -76, so the
// anchored height changes by -38. On a screen 1000 high its top would be at 1024, so it goes below
// instead: down is 300 - 24 - 1100 = -824, a change of -412.
float NotificationsManager::HeightBeside(const Engine::RectTransform& frame) const {
    const float scale = Owner().WorldScale().Y, gap = 12 * scale;
    const Engine::Rect window = frame.WorldBounds(), notice = Engine::RectTransform::Of(_shown->Owner())->WorldBounds();
    const float up = window.Top() + gap - notice.Y, down = window.Y - gap - notice.Top();
    // Lack of room above sends it below in any case; a lesson does so only if the notice's lower
    // edge stays on the screen.
    const bool isBelow = notice.Top() + up > Engine::Screen::Size().Y || (IsLesson() && notice.Y + down >= 0);  // lessons stand above
    return Get<Engine::RectTransform>()->AnchoredPosition().Y + (isBelow ? down : up) / scale;
}

void NotificationsManager::AddNotification(
    const std::string& notification, NotificationType notificationType, bool spamProtection, Engine::Callback<void()> onShownCallback) {
    const auto isSame = [&](const NotificationData& data) { return data.type == notificationType && data.text == notification; };
    if (spamProtection && std::any_of(_notifications.begin(), _notifications.end(), isSame)) return;
    _notifications.push_back({notification, notificationType, std::move(onShownCallback)});
    ShowNext();
}

void NotificationsManager::ShowNext() {
    if (_runningNotifications || _notifications.empty() || IsCovered()) return;
    // Set before ShowHead, since its callback may add a notice: the nested ShowNext then returns
    // instead of starting the same head twice.
    _runningNotifications = true;
    try {
        ShowHead();
    } catch (...) {
        // One bad notice must not silence all that wait behind it.
        _notifications.pop_front();
        _runningNotifications = false;
        // Each failure has taken one notice off the queue, so this ends at the latest when the
        // queue is empty.
        Engine::Guard([this] { ShowNext(); }, [] { return std::string("the next notice"); });
        throw;
    }
}

void NotificationsManager::ShowHead() {
    // A copy, so that text and callback outlast changes to the queue.
    const NotificationData data = _notifications.front();
    const auto reference =
        std::find_if(_notificationEntries.begin(), _notificationEntries.end(), [&](const auto& entry) { return entry.type == data.type; });
    // ShowNext catches this, drops the notice and goes on to the next.
    if (reference == _notificationEntries.end()) throw Engine::OutOfRangeError("notificationType");
    const auto entry = _shown = reference->notificationEntry;
    entry->titleText->SetText(data.text);
    data.onShownCallback();
    if (data.type == NotificationType::Rewards) ::Audio::SoundEventReferences::PlaySound("Toast");
    const auto group = entry->canvasGroup;
    // Transparent before the entry is activated, so it can't flash up at full strength.
    group->SetAlpha(0);
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*group, 1, FadeTime));
    sequence.AppendInterval(StayTime);
    Leave(sequence);
    entry->Owner().SetActive(true);
}

// Adds the common end to a sequence: after fade-in and stay for ShowHead, at once for MakeRoom.
// _shown must be set already.
void NotificationsManager::Leave(Engine::Sequence& sequence) {
    sequence.Append(Engine::FadeTo(*_shown->canvasGroup, 0, FadeTime));
    // The order matters. ShowNext refuses while the head still counts as running, and it may set
    // _shown to a new entry or use the same one again, which hiding afterwards would take from the
    // screen.
    sequence.OnComplete({this, [this] {
                             FinishHead();
                             _shown->Owner().SetActive(false);
                             ShowNext();
                         }});
    // MakeRoom finds the running sequence by this identity.
    sequence.SetLink(&_shown->Owner()).SetIdentity(_shown.Get());
    _showing = sequence;
}

// The fight has words of its own for that place.
void NotificationsManager::MakeRoom(Engine::Ref<::Battles::BattleController>) {
    if (!_runningNotifications) return;
    // The old sequence must go first, or both would finish a head and the second would take off a
    // notice that nobody has seen. One second into its stay a notice now leaves in 0.4 seconds
    // instead of 2.4.
    Engine::Tween::KillAll(_shown.Get());
    Engine::Sequence sequence;
    Leave(sequence);
}

void NotificationsManager::FinishHead() {
    _notifications.pop_front();
    _runningNotifications = false;
}

}
