/*
 * Plays the throw of a twenty-sided die for a result that the caller has fixed; chance decides
 * only the way across the board. OpenRoll stores the result and callback and shows the popup,
 * StartRoll takes the first tap or submit, and RollRoutine does the rest: it draws a path, moves
 * the die while its pictures change, shows the result, waits, calls back and hides. Paths come
 * from patterns of points that are turned around a ring by following neighbour links.
 */
#include "game/ui/framework/DiceRollPopup.h"

#include "engine/draw/ParticleSystem.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonLootOffer.h"
#include "game/input/GameInput.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/util/FloatExtensions.h"

REFLECT(UI::DiceRollPopupDie, Engine::Component)
    FIELD(_image)
    FIELD(_resultSprites)
    FIELD(_rollSprites)
END
REFLECT(UI::DiceRollPopupPathPoint, Engine::Component)
    FIELD(ClockwiseNeighbour)
    FIELD(CounterClockwiseNeighbour)
END
REFLECT(UI::DiceRollPattern)
    FIELD(PathType)
    FIELD(Points)
END
REFLECT(UI::DiceRollPopup, ControllerSupport::PriorityComponent)
    FIELD(_die)
    FIELD(_lootGradientRoot)
    FIELD(_resultArrow)
    FIELD(_resultText)
    FIELD(_arrowMinX)
    FIELD(_arrowMaxX)
    FIELD(_startPosition)
    FIELD(_patterns)
    FIELD(_rollDuration)
    FIELD(_holdDurationAfterRoll)
    FIELD(_tapToRollRoot)
    FIELD(_rollSound)
    FIELD(_impactSound)
    FIELD(_resultSounds)
    FIELD(_resultParticles)
    OPERATION(StartRoll)
END

namespace UI {

static constexpr int Faces = 20;
static constexpr int MinShiftSteps = 0, MaxShiftSteps = 20;  // around the ring

static bool IsFace(int result) { return result >= 1 && result <= Faces; }

// --- the die ---

Engine::RectTransform& DiceRollPopupDie::Rectangle() const { return _image->Rectangle(); }

void DiceRollPopupDie::SetResult(int result) {
    // Face 1 has its picture at index 0 and face 20 at 19. A result that is no face, or has no
    // picture, leaves the present one.
    if (IsFace(result) && static_cast<std::size_t>(result) <= _resultSprites.size())
        _image->SetPicture(_resultSprites[static_cast<std::size_t>(result - 1)]);
}

Engine::Routine DiceRollPopupDie::RollRoutine(int result, float duration) {
    if (!IsFace(result)) co_return;
    const double start = Engine::Time::Now();
    // A duration of 0 skips the loop and shows the result at once, so the division below never
    // meets a zero.
    while (Engine::Time::Now() < start + duration) {
        const float part = std::clamp(static_cast<float>((Engine::Time::Now() - start) / duration), 0.0f, 1.0f);
        // With 11 pictures, half of the time gives 0.5 * 10 = picture 5. Because of the rounding,
        // the first and the last are shown half as long as the others.
        const int frame = ::Util::ExtensionMethods::FloatExtensions::RoundToInt(part * static_cast<float>(_rollSprites.size() - 1));
        if (!_rollSprites.empty()) _image->SetPicture(_rollSprites[static_cast<std::size_t>(frame)]);
        co_await Engine::NextFrame();
    }
    // The tumbling ends on whatever picture came last; only this shows the face that was asked
    // for.
    SetResult(result);
}

// --- the board ---

static Engine::Ref<DiceRollPopupPathPoint> Walk(
    Engine::Ref<DiceRollPopupPathPoint> point, int steps, Engine::Ref<DiceRollPopupPathPoint> DiceRollPopupPathPoint::* neighbour) {
    for (; steps > 0 && point.Get()->*neighbour; --steps) point = point.Get()->*neighbour;
    // A missing link ends the walk early, at the last point reached. On a closed ring it just goes
    // round: 14 steps on 12 points end 2 further on.
    return point;
}

Engine::Ref<DiceRollPopupPathPoint> DiceRollPopupPathPoint::GetClockwiseNeighbour(int steps) {
    return Walk(this, steps, &DiceRollPopupPathPoint::ClockwiseNeighbour);
}
Engine::Ref<DiceRollPopupPathPoint> DiceRollPopupPathPoint::GetCounterClockwiseNeighbour(int steps) {
    return Walk(this, steps, &DiceRollPopupPathPoint::CounterClockwiseNeighbour);
}

Engine::Ref<DiceRollPopupPathPoint> DiceRollPattern::GetPathPoint(int index, int shiftSteps, bool clockwise, bool reverse) const {
    // Reversing comes before shifting: of 5 points, index 1 becomes 5 - 1 - 1 = 3. An index
    // outside the list makes at() throw.
    const auto place = static_cast<std::size_t>(reverse ? static_cast<int>(Points.size()) - 1 - index : index);
    const auto point = Points.at(place);
    return clockwise ? point->GetClockwiseNeighbour(shiftSteps) : point->GetCounterClockwiseNeighbour(shiftSteps);
}

std::vector<Engine::Vector3> DiceRollPattern::GetPath(int shiftSteps, bool clockwise, bool reverse) const {
    // All points get the same shift in the same direction, so the pattern is turned as a whole.
    std::vector<Engine::Vector3> path;
    for (int i = 0; i < static_cast<int>(Points.size()); ++i)
        path.push_back(GetPathPoint(i, shiftSteps, clockwise, reverse)->Owner().Position());
    return path;
}

bool DiceRollPattern::IsPathIndexNeighbourWithPreviousAndNextPoint(int index, bool reverse) const {
    // The first and last points lack one of the two neighbours that are asked about.
    if (index < 1 || index + 1 >= static_cast<int>(Points.size())) return false;
    // Looked up without a shift: on a closed ring, points that are neighbours stay so when all are
    // turned by the same number of steps.
    const auto point = GetPathPoint(index, 0, true, reverse);
    const auto isNeighbour = [&](int other) {
        const auto next = GetPathPoint(other, 0, true, reverse);
        return point->ClockwiseNeighbour == next || point->CounterClockwiseNeighbour == next;
    };
    return isNeighbour(index - 1) && isNeighbour(index + 1);
}

// --- the popup ---

void DiceRollPopup::OpenRoll(int result, bool isLootRoll, Engine::Callback<void()> onCompleteCallback) {
    if (!IsFace(result)) return onCompleteCallback();
    const auto popup = ::Services::Instance->UIManager()->DiceRollPopup;
    popup->_onCompleteCallback = std::move(onCompleteCallback);
    popup->_result = result;
    // The last throw left the die at the end of its path.
    popup->_die->Rectangle().Owner().SetPosition(popup->_startPosition->Owner().Position());
    popup->Owner().SetActive(true);
    // Also the record of which kind of roll this is: RollRoutine shows the arrow and the rarity
    // only while this object is active.
    popup->_lootGradientRoot->SetActive(isLootRoll);
    // Hidden until the die has settled, or the previous result would give this one away.
    if (popup->_resultArrow) popup->_resultArrow->Owner().SetActive(false);
    if (popup->_resultText) popup->_resultText->Owner().SetActive(false);
}

void DiceRollPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    // Makes each opening ready for one throw, since StartRoll does nothing without the prompt.
    _tapToRollRoot->SetActive(true);
}

void DiceRollPopup::OnFrame() {
    if (HasInput() && ControllerSupport::GameInput::WasSubmitted()) StartRoll();
}

void DiceRollPopup::StartRoll() {
    // The prompt serves as a lock: it goes with the first tap, so further taps or submits during
    // the roll start no second routine.
    if (!_tapToRollRoot->IsActive()) return;
    _tapToRollRoot->SetActive(false);
    StartRoutine(RollRoutine());
}

void DiceRollPopup::OnWaypointReached(
    const DiceRollPattern& pattern, int index, int shiftSteps, bool clockwise, bool reverse, int pathLength) {
    // Start and end are no impacts: of 6 waypoints, only 1 to 4 count.
    if (index <= 0 || index >= pathLength - 1) return;
    if (!pattern.IsPathIndexNeighbourWithPreviousAndNextPoint(index, reverse)) Engine::Sound::Play(_impactSound);
    // The sparks belong to the point where the die really is, so the shift counts here, unlike in
    // the test for neighbours. They play along the rim, too, where the sound doesn't.
    if (const auto sparks = pattern.GetPathPoint(index, shiftSteps, clockwise, reverse)->Owner().FindBelow<Engine::ParticleSystem>())
        sparks->Play();
}

Engine::Routine DiceRollPopup::RollRoutine() {
    Engine::Sound::Play(_rollSound);
    // The order of the draws is part of the rules: dungeons seed the generator.
    const int patternIndex = Engine::Random::Range(0, static_cast<int>(_patterns.size()));
    const int shiftSteps = Engine::Random::Range(MinShiftSteps, MaxShiftSteps);
    // Drawn even if the shift is 0 and the direction makes no difference, so that each throw makes
    // the same four calls to the generator.
    const bool clockwise = Engine::Random::Value() > 0.5f;
    const bool reverse = Engine::Random::Value() > 0.5f;
    // The waypoint callback keeps this reference as well, so _patterns must not change while the
    // die is moving.
    const DiceRollPattern& pattern = _patterns.at(static_cast<std::size_t>(patternIndex));
    const auto path = pattern.GetPath(shiftSteps, clockwise, reverse);
    const Engine::Ref<Engine::Object> die = &_die->Rectangle().Owner();
    Engine::FollowPath(
        this, [die] { return die->Position(); }, [die](Engine::Vector3 place) { die->SetPosition(place); }, path, _rollDuration,
        pattern.PathType,
        {this,
            [=, this, &pattern](
                int index) { OnWaypointReached(pattern, index, shiftSteps, clockwise, reverse, static_cast<int>(path.size())); }})
        .SetLink(die);
    // The movement above isn't awaited. Both are given the same duration, so the pictures change
    // while the die travels and the face settles as it arrives.
    co_await _die->RollRoutine(_result, _rollDuration);

    if (_resultParticles) _resultParticles->Play();
    if (_resultArrow && _lootGradientRoot->IsActive()) {
        // Result 1 gives 0 and 20 gives 1. For 11 it is 10 / 19, which with limits of -327.5 and
        // 347 puts the arrow at -327.5 + 355 = 27.5.
        const float part = std::clamp(static_cast<float>(_result - 1) / 19, 0.0f, 1.0f);
        _resultArrow->SetAnchoredPosition({_arrowMinX + part * (_arrowMaxX - _arrowMinX), _resultArrow->AnchoredPosition().Y});
        _resultArrow->Owner().SetActive(true);
    }
    if (_resultText && _lootGradientRoot->IsActive()) {
        const Rarity best = ::World::Dungeons::DungeonLootOffer::BestRarityOf(_result);
        _resultText->SetText(Engine::Format("{0}: {1}", _result, RarityExtensions::GetLocalizedName(best)));
        _resultText->SetColor(RarityExtensions::GetRarityColor(best));
        _resultText->Owner().SetActive(true);
    }
    // The sounds are listed by face, from 1 on; a face beyond the end of the list stays silent.
    if (static_cast<std::size_t>(_result) <= _resultSounds.size())
        Engine::Sound::Play(_resultSounds[static_cast<std::size_t>(_result - 1)]);
    co_await Engine::Seconds(_holdDurationAfterRoll);
    // Whatever the caller does with the result, the board must not stay.
    struct Hide {
        Engine::Object& Popup;
        ~Hide() { Popup.SetActive(false); }
    };
    // A copy, so that the callback which is running survives if the member is replaced during the
    // call.
    const auto callback = _onCompleteCallback;
    // Its destructor runs once the callback has returned or thrown, so the popup is still active
    // during the call.
    const Hide hide{Owner()};
    callback();
}

}
