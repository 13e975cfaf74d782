/*
 * Shows how a duel has moved the player's season rating. ShowResults sets the teeth and the rank
 * labels to the old rating and starts Animate, which turns the teeth that differ and then slides
 * the panel to the new rank. The tweens are gathered in _movements, so that the next showing can
 * end them before it resets what they move. SetTitle does not open the popup; ShowResults does.
 */
#include "game/ui/online/PostMatchResultsPopup.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/online/PvpPanel.h"
#include "game/util/Formulas.h"
#include "game/util/InputExtensions.h"

REFLECT(UI::PostMatchResultsPopup, ControllerSupport::PriorityComponent)
    FIELD(_frame)
    FIELD(_titleLabel)
    FIELD(_rankPanel)
    FIELD(_rankUp)
    FIELD(_currentRank)
    FIELD(_rankDown)
    FIELD(_teeth)
    FIELD(_teethGainedSound)
    FIELD(_rankUpSound)
    FIELD(_rankLocalizedString)
    OPERATION(Close)
END

namespace UI {

using ::ControllerSupport::GameInput;
using ::Util::Formulas;
using ::Util::ExtensionMethods::InputExtensions;

void PostMatchResultsPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    NotificationsManager::StandBeside(_frame);  // the winner's pay is told meanwhile
}

void PostMatchResultsPopup::SetTitle(const std::string& title) { _titleLabel->SetText(title); }

void PostMatchResultsPopup::ShowResults(int previousRating, int newRating) {
    // Whoever closed it early finds nothing of the last time.
    for (Engine::Tween& movement : _movements) movement.Kill(true);
    _movements.clear();
    const std::string newRank = _rankLocalizedString.Get(Formulas::GetSeasonRank(newRating));
    _currentRank->SetText(_rankLocalizedString.Get(Formulas::GetSeasonRank(previousRating)));
    // Both neighbours of the old rank get the new one: the direction in which Animate slides the
    // panel decides which of them comes into view.
    _rankUp->SetText(newRank);
    _rankDown->SetText(newRank);
    _rankPanel->SetAnchoredPosition({_rankPanel->AnchoredPosition().X, 0});
    for (std::size_t i = 0; i < _teeth.size(); ++i)
        PvpPanel::ShowTooth(_teeth[i], static_cast<int>(i) < Formulas::GetSeasonTeeth(previousRating));
    Owner().SetActive(true);
    // An earlier Animate may still be waiting between two teeth; left alone, it would go on
    // changing the teeth that were just reset.
    StopAllRoutines();
    StartRoutine(Animate(previousRating, newRating));
}

void PostMatchResultsPopup::Close() { Owner().SetActive(false); }

Engine::Routine PostMatchResultsPopup::Animate(int previousRating, int newRating) {
    const int before = Formulas::GetSeasonTeeth(previousRating), after = Formulas::GetSeasonTeeth(newRating);
    const int count = static_cast<int>(_teeth.size());
    co_await Engine::Seconds(1);
    bool isFirst = true;
    for (int step = 0; step < count; ++step) {
        // Teeth fill from the first upwards and empty from the last downwards. With five teeth,
        // going from 2 to 4 changes teeth 2 and 3, and going from 4 to 1 changes 3, 2 and 1. The
        // next line skips those that look the same before and after.
        const int i = before < after ? step : count - 1 - step;
        if ((i < after) == (i < before)) continue;
        // The first change comes at once, later ones a quarter of a second apart; as each lasts a
        // second, they overlap.
        if (!std::exchange(isFirst, false)) co_await Engine::Seconds(0.25);
        ChangeTooth(_teeth[static_cast<std::size_t>(i)], i < after);
    }

    const int oldRank = Formulas::GetSeasonRank(previousRating), newRank = Formulas::GetSeasonRank(newRating);
    if (oldRank == newRank) co_return;
    // A third of the panel is one rank: at a height of 300 it moves by -100 for a better rank and
    // by 100 for a worse one.
    const float height = _rankPanel->Height() / 3;
    _movements.push_back(Engine::AnchoredMoveTo(*_rankPanel, {0, newRank < oldRank ? -height : height}, 1, Engine::Axes::Y)
            .SetEase(Engine::Ease::InOutExpo));
    if (newRank < oldRank) Engine::Sound::Play(_rankUpSound);
}

void PostMatchResultsPopup::ChangeTooth(const ImageAndEffect& tooth, bool isFilled) {
    constexpr float Duration = 1;
    constexpr auto Ease = Engine::Ease::InOutSine;
    if (isFilled) Engine::Sound::Play(_teethGainedSound);
    for (Engine::Tween movement : {Engine::PunchScale(tooth.Image->Owner(), {0.2f, 0.2f, 0.2f}, Duration, 0, 0),
             Engine::ColorTo(*tooth.Image, isFilled ? Engine::Color::White : PvpPanel::UnfilledTeethColor, Duration),
             Engine::EffectTo(*tooth.Effect, isFilled ? 0 : 1, Duration)})
        _movements.push_back(movement.SetEase(Ease).SetLink(&Owner()));
}

// It hears its keys whoever else does: it must never stand in somebody's way.
void PostMatchResultsPopup::OnFrame() {
    if (!GameInput::Instance) return;
    const bool isPadUsed = GameInput::IsUsingGamepad();
    if (!InputExtensions::Triggered(GameInput::Instance->UICancelAction()) &&
        !(isPadUsed && InputExtensions::Triggered(GameInput::Instance->SubmitAction())))
        return;
    Close();
}

}
