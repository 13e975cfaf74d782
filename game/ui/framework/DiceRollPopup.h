#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/routine/Path.h"
#include "engine/routine/Routine.h"
#include "engine/sound/SoundEvent.h"
#include "game/input/PriorityComponent.h"

#include <vector>

namespace Engine {
class Image;
class ParticleSystem;
class RectTransform;
class Sprite;
class UiText;
}

namespace UI {

// The die: twenty faces, and pictures of its tumbling.
class DiceRollPopupDie : public Engine::Component {
public:
    void SetResult(int result);
    Engine::Routine RollRoutine(int result, float duration);
    Engine::RectTransform& Rectangle() const;

private:
    Engine::Ref<Engine::Image> _image;
    std::vector<Engine::Asset<Engine::Sprite>> _resultSprites, _rollSprites;

    REFLECTED
};

// One point of the ring around the board.
class DiceRollPopupPathPoint : public Engine::Component {
public:
    Engine::Ref<DiceRollPopupPathPoint> ClockwiseNeighbour, CounterClockwiseNeighbour;

    Engine::Ref<DiceRollPopupPathPoint> GetClockwiseNeighbour(int steps);
    Engine::Ref<DiceRollPopupPathPoint> GetCounterClockwiseNeighbour(int steps);

    REFLECTED
};

// A way for the die across the board, which may be turned around the ring and run backwards.
struct DiceRollPattern {
    Engine::PathKind PathType = Engine::PathKind::Linear;
    std::vector<Engine::Ref<DiceRollPopupPathPoint>> Points;

    Engine::Ref<DiceRollPopupPathPoint> GetPathPoint(int index, int shiftSteps, bool clockwise, bool reverse) const;
    std::vector<Engine::Vector3> GetPath(int shiftSteps, bool clockwise, bool reverse) const;
    // The die runs along the rim there, and doesn't bounce.
    bool IsPathIndexNeighbourWithPreviousAndNextPoint(int index, bool reverse) const;
};

// Throws a twenty-sided die whose result is settled already.
class DiceRollPopup : public ControllerSupport::PriorityComponent {
public:
    // A result that no die has calls back at once.
    static void OpenRoll(int result, bool isLootRoll, Engine::Callback<void()> onCompleteCallback);
    void StartRoll();

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Engine::Routine RollRoutine();
    void OnWaypointReached(const DiceRollPattern& pattern, int index, int shiftSteps, bool clockwise, bool reverse, int pathLength);

    Engine::Ref<DiceRollPopupDie> _die;
    Engine::Ref<Engine::Object> _lootGradientRoot;
    Engine::Ref<Engine::RectTransform> _resultArrow;
    Engine::Ref<Engine::UiText> _resultText;  // how good the best thing is
    float _arrowMinX = -327.5f, _arrowMaxX = 347;
    Engine::Ref<Engine::RectTransform> _startPosition;
    std::vector<DiceRollPattern> _patterns;
    float _rollDuration = 1, _holdDurationAfterRoll = 2;
    Engine::Ref<Engine::Object> _tapToRollRoot;
    Engine::Asset<Engine::SoundEvent> _rollSound, _impactSound;
    std::vector<Engine::Asset<Engine::SoundEvent>> _resultSounds;
    Engine::Ref<Engine::ParticleSystem> _resultParticles;

    int _result = 0;
    Engine::Callback<void()> _onCompleteCallback;

    REFLECTED
};

}
