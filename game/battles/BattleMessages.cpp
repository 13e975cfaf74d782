// What the battle screen says in words.
#include "engine/object/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/BattleView.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/framework/TimedLabel.h"
#include "game/util/FloatExtensions.h"

#include <cmath>

namespace Battles::UI {

using ::Util::CoroutineManager::CoroutineManager;

// The description label hides itself on its own clock, so nothing here has to take the text away
// again.
void BattleView::Explain(const std::string& text) { _description->ShowLabel(text); }

// --- the line at the top ---

static void ShakeText(const Engine::Ref<Engine::UiText>& label) {
    const auto place = label->Get<Engine::RectTransform>();
    Engine::ShakeAnchoredPosition(*place, {.Duration = 1, .Strength = {10, 10, 0}, .Vibrato = 20});
}

// The new text replaces the old one and sits at the bottom of its box. Without autoEnable a hidden
// label stays hidden and only its text changes. A duration above zero hides the label after that
// many seconds; with zero or less it stays until something else hides it.
void BattleView::SetTopLabel(const std::string& text, bool autoEnable, bool shake, float duration) {
    _topLabel->SetText(text);
    _topLabel->SetVerticalAlignment(Engine::VerticalTextAlignment::Bottom);
    if (autoEnable) ShowTopLabel(true, shake);
    else if (shake) ShakeText(_topLabel);
    // An earlier message's timer must go even when the new text has none. Otherwise a three-second
    // message, followed after one second by a lasting one, would take the lasting one down two
    // seconds later.
    _topLabelRoutine.Stop();
    // The timer runs on this component, so it is started only while the screen is active in the
    // hierarchy.
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(duration, 0) && Owner().IsActiveInHierarchy())
        _topLabelRoutine = StartRoutine(HideTopLabelLater(duration));
}

Engine::Routine BattleView::HideTopLabelLater(float seconds) {
    co_await Engine::Seconds(seconds);
    ShowTopLabel(false);
}

void BattleView::ShowTopLabel(bool isShown, bool shake) {
    _topLabel->Owner().SetActive(isShown);
    if (isShown && shake) ShakeText(_topLabel);
}

void BattleView::SetLastWord(const std::string& text) {
    ShowCharacterBars(false);
    ShowTurnIndicator(false);
    SetTopLabel("<size=200%>" + text + "</size>", true, true);
    // This has to follow SetTopLabel, which sets the alignment to the bottom each time it is
    // called.
    _topLabel->SetVerticalAlignment(Engine::VerticalTextAlignment::Top);
}

// --- a duel's countdown ---

void BattleView::SetupTimer(float seconds) {
    // Two countdowns would write to the same label in turn, so the running one ends first.
    _timerRoutine.Stop();
    _timerRoutine = CoroutineManager::StartRoutine(CountDown(seconds));
}

// The time left is worked out anew each frame from the start time, so uneven frames add no error.
// The unscaled clock keeps it going at the same pace when game time is slowed.
Engine::Routine BattleView::CountDown(float seconds) {
    static constexpr int Urgent = 9;
    const auto label = _timerLabel;  // the routine may outlive the screen
    const double start = Engine::Time::UnscaledNow();
    label->Owner().SetActive(true);
    // Past this point only locals are used, and the loop ends once the label is gone.
    while (label) {
        const double left = static_cast<double>(seconds) - (Engine::Time::UnscaledNow() - start);
        if (left <= 0) {
            label->SetText("??");
            co_return;
        }
        // Rounding up lets a count of 10 seconds begin with 10 and keeps 1 on screen until the
        // end: 0.2 seconds left still shows 1.
        const int shown = static_cast<int>(std::ceil(left));
        label->SetText(std::to_string(shown));
        // From nine down the colour changes every second, odd numbers red and even ones white: 9
        // red, 8 white, and so on to 1 in red. Above nine the colour isn't touched.
        if (shown <= Urgent) label->SetColor(shown % 2 == 1 ? Engine::Color{1, 0, 0, 1} : Engine::Color::White);
        co_await Engine::NextFrame();
    }
}

void BattleView::ClearTimer() {
    _timerRoutine.Stop();
    _timerLabel->Owner().SetActive(false);
    // The count may have stopped on a red number, and a new one above nine sets no colour, so it
    // would start out red.
    _timerLabel->SetColor(Engine::Color::White);
}

void BattleView::ShowOpponentsTurn(const std::string& text) {
    _opponentsTurnLabel->SetText(text);
    // An empty text serves to hide the label.
    _opponentsTurnLabel->Owner().SetActive(!text.empty());
}

// --- across the whole screen ---

void BattleView::Announce(const Engine::Ref<Engine::CanvasGroup>& group, float in, float stay, float out) {
    // An announcement still running on this group would fade against the new one, and its last
    // step would switch the group off too early.
    Engine::Tween::KillAll(&group->Owner());
    group->SetAlpha(0);
    group->Owner().SetActive(true);
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*group, 1, in).SetEase(Engine::Ease::InOutSine));
    sequence.AppendInterval(stay);
    sequence.Append(Engine::FadeTo(*group, 0, out).SetEase(Engine::Ease::InOutSine));
    // The reference is captured by value, since this step runs long after the call and its
    // parameter have ended.
    sequence.AppendCallback({group, [group] { group->Owner().SetActive(false); }});
    // The link ties the sequence to the group's object; the identity is what KillAll finds it by
    // next time.
    sequence.SetLink(&group->Owner()).SetIdentity(&group->Owner());
}

// The three numbers are the seconds for fading in, staying and fading out: this one takes 0.2 +
// 0.8 + 1 = 2 seconds in all.
void BattleView::ShowComboTurnNotification() { Announce(_comboTurnNotification, 0.2f, 0.8f, 1); }
void BattleView::ShowBrutalSlainNotification() { Announce(_brutalSlainNotification, 0.25f, 2, 0.5f); }
void BattleView::ShowGreatEnemySlainNotification() { Announce(_greatEnemySlainNotification, 0.25f, 4, 0.5f); }

// Both sides' names and ranks are filled in first, then everything is built into one sequence:
// canvas in, four labels sliding together, the punch of the picture, canvas out. The caller gets
// the sequence back and can wait for it or build on it.
Engine::Tween BattleView::DOVersusGraphic(
    const std::string& playerName, int playerLevel, int playerRank, const std::string& opponentName, int opponentLevel, int opponentRank) {
    const auto rank = [](int level, int rank) {
        return ::Localization::LocalizationHelper::GetLocalizedString("Battle/Versus/LevelAndRank", level, rank);
    };
    _versusPlayerNameLabel->SetText(playerName);
    _versusPlayerRankLabel->SetText(rank(playerLevel, playerRank));
    _versusOpponentNameLabel->SetText(opponentName);
    _versusOpponentRankLabel->SetText(rank(opponentLevel, opponentRank));

    const auto& times = _versusGraphicTimings;
    const auto canvas = _versusCanvasGroup;
    const float distance = canvas->Get<Engine::RectTransform>()->Height() / 2;
    canvas->SetAlpha(0);
    canvas->Owner().SetActive(true);
    _versusImage->SetAlpha(0);

    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*canvas, 1, times.FadeInCanvasGroupDuration));
    sequence.AppendInterval(times.DelayBeforePlayerTween);
    const std::pair<Engine::Ref<Engine::UiText>, Engine::Ref<Engine::Object>> labels[] = {
        {_versusPlayerNameLabel, _versusPlayerNameOriginTransform}, {_versusPlayerRankLabel, _versusPlayerRankOriginTransform},
        {_versusOpponentNameLabel, _versusOpponentNameOriginTransform}, {_versusOpponentRankLabel, _versusOpponentRankOriginTransform}};
    bool isFirst = true;
    for (const auto& [label, origin] : labels) {
        const auto place = label->Get<Engine::RectTransform>();
        // Only the direction to the origin counts, not how far off it is. A way of (30, 40)
        // becomes (0.6, 0.8), and with a distance of 500 the label starts (300, 400) from its
        // place.
        const Engine::Vector3 way = origin->Position() - label->Owner().Position();
        place->SetAnchoredPosition(place->AnchoredPosition() + Engine::Vector2{way.X, way.Y}.Normalized() * distance);
        label->SetAlpha(0);
        // The slide ends at anchored position zero, not where the label was found, so a label's
        // resting place in the layout has to be zero.
        const auto slide = Engine::AnchoredMoveTo(*place, {0, 0}, times.TweenPlayerDuration);
        // The first slide opens a new step and the others join it, so all four labels move at the
        // same time.
        if (std::exchange(isFirst, false)) sequence.Append(slide);
        else sequence.Join(slide);
        sequence.Join(Engine::FadeTo(*label, 1, times.TweenPlayerDuration));
    }
    sequence.AppendInterval(times.DelayBeforeVersusPunch);
    sequence.AppendCallback({this, [this] {
                                 if (_versusShiny) _versusShiny->Play();
                             }});
    sequence.Append(Engine::PunchScale(_versusImage->Owner(), {0.25f, 0.25f, 0.25f}, times.VersusPunchDuration, 1, 1));
    // The picture has been transparent until now and appears during its punch.
    sequence.Join(Engine::FadeTo(*_versusImage, 1, times.VersusPunchDuration));
    sequence.AppendInterval(times.DelayBeforeFadeCanvasGroupOut);
    sequence.Append(Engine::FadeTo(*canvas, 0, times.FadeOutCanvasGroupDuration));
    sequence.AppendCallback({canvas, [canvas] { canvas->Owner().SetActive(false); }});
    sequence.SetLink(&canvas->Owner());
    return sequence;
}

}
